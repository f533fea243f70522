/*
 * Writes asset files into a temporary folder and mounts it as the asset store for as long as the
 * object lives.
 */
#pragma once

#include "base/files.h"
#include "engine/assets/asset_store.h"

namespace ZoMobile {

/// Assets of a test's own making.
class ContentForTests {
public:
    // Runs before folder_ is destroyed, so the store is reset while the folder still exists.
    ~ContentForTests() { AssetStore::Reset(); }
    template <class Content>
    void Write(const std::string& name, const Content& content) {
        Files::Replace(folder_.Path() / name, content);
        AssetStore::Mount(folder_.Path());
    }

private:
    Files::TemporaryFolder folder_;
};

}  // namespace ZoMobile
