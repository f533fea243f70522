#include "content/content_resources.h"

#include <map>
#include <set>

#include "base/background.h"
#include "base/files.h"
#include "base/record.h"
#include "base/text.h"
#include "content/patch_config.h"

namespace ZoMobile {

namespace {

struct IgnoringCase {
    using is_transparent = void;
    bool operator()(std::string_view a, std::string_view b) const { return CompareIgnoringCase(a, b) < 0; }
};

struct ZoContentEntry {
    std::string key, asset, bundle;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("key", key);
        field("asset", asset);
        field("bundle", bundle);
    }
};

struct ZoContentIndex {
    int format = 1;
    std::string vantorVersion, platform;
    std::optional<std::vector<std::string>> bundles;
    std::optional<std::vector<std::optional<ZoContentEntry>>> resources;
    template <class Visitor>
    void Fields(Visitor& field) {
        field("format", format);
        field("vantorVersion", vantorVersion);
        field("platform", platform);
        field("bundles", bundles);
        field("resources", resources);
    }
};

using Candidates = std::vector<ZoContentEntry>;
std::map<std::string, Candidates, IgnoringCase> entries;
std::vector<std::string> keysInOrder;
std::vector<std::string> bundleNames;
std::set<std::string, IgnoringCase> openBundles;

constexpr std::string_view SceneStart = "scene_";

/// Scenes are looked for by name alone, so their bundles appear at the top; all others keep to themselves.
std::string MountPoint(std::string_view bundle) {
    return bundle.starts_with(SceneStart) ? "" : "bundles/" + LowerInvariant(bundle) + "/";
}

std::filesystem::path FileOf(const std::string& bundle) {
    return ZoPatchLocalState::LocalPathFor("Android/" + bundle);
}

}  // namespace

Routine ZoContentResources::Mount() {
    if (ready && !entries.empty()) co_return;
    ready = false;
    error.clear();
    try {
        auto file = ZoPatchLocalState::LocalPathFor("catalog/content.json");
        auto text = Files::ReadText(file);
        if (!text) throw DataError("Okunamadı: " + file.filename().string());
        auto index = ReadJson<ZoContentIndex>(*text);
        if (index.format != 1 || !index.bundles || !index.resources || index.vantorVersion != EngineVersion ||
            !ZoPatchPlatform::Accepts(index.platform))
            throw DataError("İçerik platformu veya Vantor sürümü uygulamayla uyumsuz.");
        bundleNames = std::move(*index.bundles);
        entries.clear();
        keysInOrder.clear();
        for (auto& entry : *index.resources) {
            if (!entry || entry->key.empty()) continue;
            auto [place, first] = entries.try_emplace(entry->key);
            if (first) keysInOrder.push_back(entry->key);
            place->second.push_back(std::move(*entry));
        }
        ready = true;
    } catch (const std::exception& failure) {
        error = failure.what();
    }
    if (ready) co_await NextFrame();
}

std::optional<std::string> ZoContentResources::CatalogPlace(std::string_view path, std::size_t n) {
    auto found = entries.find(path);
    if (found == entries.end()) return std::nullopt;
    for (const ZoContentEntry& entry : found->second)
        if (EnsureBundle(entry.bundle) && n-- == 0) return MountPoint(entry.bundle) + entry.asset;
    return std::nullopt;
}

std::vector<std::string> ZoContentResources::CatalogBelow(std::string_view folder) {
    while (folder.ends_with('/')) folder.remove_suffix(1);
    auto below = [&](std::string_view key) {
        return folder.empty() || (SameIgnoringCase(key.substr(0, folder.size()), folder) &&
                                  (key.size() == folder.size() || key[folder.size()] == '/'));
    };
    std::vector<std::string> places;
    for (const std::string& key : keysInOrder)
        if (below(key))
            for (std::size_t i = 0; auto place = CatalogPlace(key, i); ++i) places.push_back(*place);
    return places;
}

bool ZoContentResources::EnsureBundle(const std::string& bundle) {
    if (bundle.empty()) return false;
    if (openBundles.contains(bundle)) return true;
    auto file = FileOf(bundle);
    if (!std::filesystem::is_regular_file(file)) return false;
    try {
        AssetStore::Mount(file, MountPoint(bundle));
    } catch (const std::exception&) {
        return false;  // asked again at the next load
    }
    openBundles.insert(bundle);
    return true;
}

Routine ZoContentResources::EnsureBundleAsync(std::string bundle, std::function<void(float)> progress) {
    if (!bundle.empty() && !openBundles.contains(bundle)) {
        auto file = FileOf(bundle);
        if (!std::filesystem::is_regular_file(file)) {
            error = "Paket yok: " + bundle;
            co_return;
        }
        // Reading it once brings the file into memory, so that the opening itself is short.
        auto reading = InBackground([file] { return Files::Read(file).has_value(); });
        if (progress) progress(0);
        co_await Until([&] { return reading.Done(); });
        if (!EnsureBundle(bundle)) {
            error = "Paket açılamadı: " + bundle;
            co_return;
        }
    }
    if (progress) progress(1);
}

std::optional<std::string> ZoContentResources::FindSceneBundle(std::string_view scene) {
    if (scene.empty()) return std::nullopt;
    std::string start = std::string(SceneStart) + LowerInvariant(scene);
    for (const std::string& bundle : bundleNames)
        if (SameIgnoringCase(bundle, start + ".bundle") ||
            SameIgnoringCase(std::string_view(bundle).substr(0, start.size() + 1), start + "_"))
            return bundle;
    return std::nullopt;
}

std::filesystem::path ZoContentResources::StreamingRoot() {
    return ZoPatchLocalState::RootDir() / "Android" / "streaming";
}

void ZoContentResources::Reset() {
    for (const std::string& bundle : openBundles) AssetStore::Unmount(FileOf(bundle));
    openBundles.clear();
    entries.clear();
    keysInOrder.clear();
    bundleNames.clear();
    ready = false;
    error.clear();
}

}  // namespace ZoMobile
