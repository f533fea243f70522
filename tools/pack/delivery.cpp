#include "tools/pack/delivery.h"

#include <set>

#include "base/files.h"
#include "base/json.h"
#include "base/text.h"

namespace ZoMobile::Tools {

namespace {

constexpr std::string_view BuiltIn[] = {"Fonts/",       "UI/FarholtZO/Fonts/", "UI/Patcher/",
                                        "UI/Login/",    "UI/ZO/co_login_us",   "UI/ZO/skin_UI_ZO_co_login_us",
                                        "UI/ZO/login_", "UI/ZO/moon"};
/// Stay files of their own: among the patches, and for developers beside the archive.
constexpr std::string_view Loose = "streaming/";
constexpr std::string_view SceneBundle = "scene_";

/// The name of an asset: up to the first dot of its file's name.
std::string KeyOf(const std::string& file) { return file.substr(0, file.find('.', file.rfind('/') + 1)); }

/// Empty for what is built in. A world has a bundle of its own; all else goes by its first folder, so that a
/// small change is a small download.
std::string BundleOf(const std::string& file) {
    if (std::ranges::any_of(BuiltIn, [&](auto start) { return file.starts_with(start); })) return "";
    const std::string key = KeyOf(file);
    const auto folders = Split(key, '/');
    if (folders.size() == 1) return "tables.bundle";
    const bool ofWorld =
        (folders[0] == "scenes" || folders[0] == "Zones") && folders[1].starts_with("World_");
    return (ofWorld ? std::string(SceneBundle) + LowerInvariant(folders[1]) : LowerInvariant(folders[0])) +
           ".bundle";
}

}  // namespace

void WriteDelivery(const std::filesystem::path& all, const std::filesystem::path& builtIn,
                   const std::filesystem::path& delivered) {
    std::map<std::string, std::set<std::string>> bundles;
    std::filesystem::remove_all(delivered);
    std::filesystem::remove_all(all.parent_path() / Loose);
    for (const std::string& file : ListArchive(all)) {
        if (!file.starts_with(Loose)) {
            bundles[BundleOf(file)].insert(file);
            continue;
        }
        const Bytes content = ReadFromArchive(all, file);
        Files::Replace(delivered / "Android" / file, content);
        Files::Replace(all.parent_path() / file, content);
    }

    JsonValue::Array names, resources;
    for (const auto& [bundle, files] : bundles) {
        JoinArchives({{all}}, bundle.empty() ? builtIn : delivered / "Android" / bundle,
                     [&files = files](const std::string& file) { return files.contains(file); });
        if (bundle.empty()) continue;
        names.emplace_back(bundle);
        // What lies in a scene's bundle is found once the scene has opened it.
        if (bundle.starts_with(SceneBundle)) continue;
        std::set<std::string> keys;
        for (const std::string& file : files) keys.insert(KeyOf(file));
        for (const std::string& key : keys)
            resources.emplace_back(JsonValue::Members{{"key", key}, {"asset", key}, {"bundle", bundle}});
    }
    Files::Replace(delivered / "catalog/content.json",
                   ToJsonText(JsonValue::Members{{"format", 1},
                                                 {"vantorVersion", "vantor-1"},
                                                 {"platform", "Android"},
                                                 {"bundles", std::move(names)},
                                                 {"resources", std::move(resources)}}));
}

}  // namespace ZoMobile::Tools
