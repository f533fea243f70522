/*
 * Finds assets by catalogue key and opens the bundles that hold them on first use. Mount reads the
 * catalogue into entries, keysInOrder and bundleNames, then registers CatalogPlace with
 * AssetStore; from there a lookup goes through EnsureBundle, which mounts the archive and records
 * it in openBundles. All of this is shared state without a lock. A catalogue or bundle that fails
 * to read sets the local content version to 0, and Reset takes everything down again.
 */
#include "content/content_resources.h"

#include <fstream>
#include <map>

#include "base/async/background.h"
#include "base/files.h"
#include "base/record.h"
#include "base/text.h"
#include "content/patch_config.h"

namespace ZoMobile {

namespace {

// is_transparent lets the maps be searched with a string_view, without building a string.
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
// The map sorts its keys, so the catalogue's own order is kept here for CatalogBelow.
std::vector<std::string> keysInOrder;
std::vector<std::string> bundleNames;
std::map<std::string, std::filesystem::path, IgnoringCase> openBundles;

constexpr std::string_view SceneStart = "scene_", BundleFolder = "bundles/";
std::filesystem::path streamingRoot;

/// Scenes are looked for by name alone, so their bundles appear at the top; all others keep to themselves.
std::string MountPoint(std::string_view bundle) {
    const std::string name = LowerInvariant(bundle);
    // "Ui.bundle" gives "bundles/ui.bundle/", while "Scene_Town.bundle" gives an empty mount
    // point.
    return name.starts_with(SceneStart) ? "" : std::string(BundleFolder) + name + "/";
}

/// A model names its pictures from where it lies itself; they may be in another bundle all the same.
std::string_view WithoutMountPoint(std::string_view path) {
    if (!path.starts_with(BundleFolder)) return path;
    // "bundles/ui.bundle/pic/a.png" becomes "pic/a.png". With no further slash, npos + 1 wraps to
    // 0 and the path comes back whole.
    return path.substr(path.find('/', BundleFolder.size()) + 1);
}

/// Nothing for a name that would leave the content, and for a file that is not there.
std::optional<std::filesystem::path> ExistingFile(const std::string& bundle) try {
    auto file = ZoPatchLocalState::LocalPathFor("Android/" + bundle);
    return std::filesystem::is_regular_file(file) ? std::optional(file) : std::nullopt;
} catch (const std::exception&) {
    return std::nullopt;
}

/// What was right when it came and cannot be read now has been damaged since, and may still have its size.
/// The next start looks at all digests again.
void DistrustFiles() {
    if (ZoPatchLocalState::LocalContentVersion() != 0) ZoPatchLocalState::SetLocalContentVersion(0);
}

void ReadEndOf(const std::filesystem::path& file) {
    constexpr std::streamoff most = 1 << 20;
    std::ifstream in(file, std::ios::binary | std::ios::ate);
    // Opened at its end, the file tells its size: one of 300 KB is read whole, a larger one for
    // its last MiB.
    const std::streamoff length = std::min<std::streamoff>(most, in.tellg());
    in.seekg(-length, std::ios::end).ignore(length);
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
        // The lists are optional so that one absent from the file is refused, while an empty one
        // passes.
        if (index.format != 1 || !index.bundles || !index.resources || index.vantorVersion != EngineVersion ||
            !ZoPatchPlatform::Accepts(index.platform))
            throw DataError("İçerik platformu veya Vantor sürümü uygulamayla uyumsuz.");
        bundleNames = std::move(*index.bundles);
        entries.clear();
        keysInOrder.clear();
        for (auto& entry : *index.resources) {
            if (!entry || entry->key.empty()) continue;
            // A key may occur several times, once per bundle that has it. Its entries stay in
            // catalogue order as candidates, and keysInOrder takes the key once.
            auto [place, first] = entries.try_emplace(entry->key);
            if (first) keysInOrder.push_back(entry->key);
            place->second.push_back(std::move(*entry));
        }
        // Registered only when the index is filled, as lookups may come from then on.
        AssetStore::ResolveWith(CatalogPlace);
        ready = true;
    } catch (const std::exception& failure) {
        error = failure.what();
        DistrustFiles();
    }
    if (ready) co_await NextFrame();
}

std::optional<std::string> ZoContentResources::CatalogPlace(std::string_view path, std::size_t n) {
    if (AssetStore::FoundDamage()) DistrustFiles();
    auto found = entries.find(WithoutMountPoint(path));
    if (found == entries.end()) return std::nullopt;
    // n counts only candidates whose bundle opens, since && skips the decrement for the others. If
    // the first of three is missing, n = 1 gives the third.
    for (const ZoContentEntry& entry : found->second)
        if (EnsureBundle(entry.bundle) && n-- == 0) return MountPoint(entry.bundle) + entry.asset;
    return std::nullopt;
}

std::vector<std::string> ZoContentResources::CatalogBelow(std::string_view folder) {
    while (folder.ends_with('/')) folder.remove_suffix(1);
    auto below = [&](std::string_view key) {
        // The slash test keeps "UI/ZO" from matching "UI/ZO1098/Login".
        return folder.empty() || (StartsIgnoringCase(key, folder) &&
                                  (key.size() == folder.size() || key[folder.size()] == '/'));
    };
    std::vector<std::string> places;
    // Each key is asked with rising n until nothing comes back, so one key can add several places.
    // This mounts the bundles of all matching keys on the calling thread.
    for (const std::string& key : keysInOrder)
        if (below(key))
            for (std::size_t i = 0; auto place = CatalogPlace(key, i); ++i) places.push_back(*place);
    return places;
}

bool ZoContentResources::EnsureBundle(const std::string& bundle) {
    if (bundle.empty()) return false;
    if (openBundles.contains(bundle)) return true;
    const auto file = ExistingFile(bundle);
    if (!file) return false;
    try {
        AssetStore::MountBehind(*file, MountPoint(bundle));
    } catch (const std::exception&) {
        DistrustFiles();
        return false;  // asked again at the next load
    }
    // Recorded only once mounted, so Reset unmounts nothing that failed to open.
    openBundles.emplace(bundle, *file);
    return true;
}

// Progress goes 0, 0.5, 1, or straight to 1 for an open bundle or an empty name. A failure sets
// error and never reports 1. The name is taken by value because a coroutine outlives its caller's
// temporaries.
Routine ZoContentResources::EnsureBundleAsync(std::string bundle, std::function<void(float)> progress) {
    if (!bundle.empty() && !openBundles.contains(bundle)) {
        const auto file = ExistingFile(bundle);
        if (!file) {
            error = "Paket yok: " + bundle;
            co_return;
        }
        // Opening reads the archive's list of files, which is short for the main thread once it has been
        // read.
        auto reading = InBackground([file = *file] { ReadEndOf(file); });
        if (progress) progress(0);
        co_await Until([&] { return reading.Done(); });
        if (progress) progress(0.5f);
        // Mounts here, after the background read; if another load opened the bundle meanwhile,
        // this just answers true.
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
    // "Town" matches "scene_town.bundle" and "scene_town_2.bundle", but not "scene_town2.bundle".
    // The first in catalogue order wins.
    for (const std::string& bundle : bundleNames)
        if (SameIgnoringCase(bundle, start + ".bundle") || StartsIgnoringCase(bundle, start + "_"))
            return bundle;
    return std::nullopt;
}

std::filesystem::path ZoContentResources::StreamingRoot() {
    return streamingRoot.empty() ? ZoPatchLocalState::RootDir() / "Android" / "streaming" : streamingRoot;
}

void ZoContentResources::UseStreamingRoot(std::filesystem::path folder) { streamingRoot = std::move(folder); }

void ZoContentResources::Reset() {
    // Lookups stop first, so none can mount a bundle again during the teardown. The files are
    // unmounted before openBundles is cleared, as it holds their paths. streamingRoot is left
    // alone.
    AssetStore::ResolveWith(nullptr);
    for (const auto& [bundle, file] : openBundles) AssetStore::Unmount(file);
    openBundles.clear();
    entries.clear();
    keysInOrder.clear();
    bundleNames.clear();
    ready = false;
    error.clear();
}

}  // namespace ZoMobile
