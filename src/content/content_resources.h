#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/async/routine.h"
#include "content/client_profile.h"
#include "engine/assets/asset_store.h"

namespace ZoMobile {

/// Where everybody gets assets from, by resource path without ending: the built-in ones, and those of the
/// patched content bundles, which a catalog names path by path. Before the catalog is mounted there are only
/// the built-in ones. A bundle is an archive; it is opened when it is first needed and stays open.
class ZoContentResources {
public:
    /// Bundles are made for one version of the engine.
    static constexpr std::string_view EngineVersion = "vantor-1";

    /// Built-in first, then the catalog; inside a classic scope its path first. None when there is no such
    /// asset.
    template <class T>
    static Ref<T> Load(std::string_view path) {
        if (auto classic = ZoClientProfile::OverridePath(path))
            if (auto asset = AssetStore::Load<T>(*classic)) return asset;
        return AssetStore::Load<T>(path);
    }
    /// All at the path and below it, each once.
    template <class T>
    static std::vector<Ref<T>> LoadAll(std::string_view folder) {
        auto all = AssetStore::LoadAll<T>(folder);
        for (const std::string& place : CatalogBelow(folder))
            for (auto& asset : AssetStore::LoadAll<T>(place))
                if (std::find(all.begin(), all.end(), asset) == all.end()) all.push_back(std::move(asset));
        return all;
    }
    /// The catalog first, and only its first bundle that opens.
    template <class T>
    static AssetLoad<T> LoadAsync(std::string_view path) {
        return AssetStore::LoadAsync<T>(path);
    }

    /// Reads the catalog; afterwards Ready tells whether there is one, and Error why not.
    static Routine Mount();
    static bool Ready() { return ready; }
    static const std::string& Error() { return error; }

    static bool EnsureBundle(const std::string& bundle);
    /// The same without holding up the frame; a failure is told by Error.
    static Routine EnsureBundleAsync(std::string bundle, std::function<void(float)> progress = nullptr);
    /// The bundle that holds a scene, or nothing.
    static std::optional<std::string> FindSceneBundle(std::string_view scene);
    /// Loose files that come with the content.
    static std::filesystem::path StreamingRoot();
    /// For developers, who have them beside the program.
    static void UseStreamingRoot(std::filesystem::path folder);

    /// Forgets catalog and bundles; a new run of the client starts so.
    static void Reset();

private:
    /// Where the store has the n-th candidate of a path, among those whose bundles open. It is the store's
    /// resolver, so that paths inside scenes, templates and materials take the same way.
    static std::optional<std::string> CatalogPlace(std::string_view path, std::size_t n);
    static std::vector<std::string> CatalogBelow(std::string_view folder);

    static inline bool ready = false;
    static inline std::string error;
};

}  // namespace ZoMobile
