#pragma once

#include <filesystem>
#include <functional>

#include "base/files.h"
#include "engine/assets/asset_store.h"
#include "tests/folders.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

/// Another author's layouts in place of ours: the same ones with changes.
struct TheirLayouts {
    TheirLayouts(std::initializer_list<std::string> paths,
                 const std::function<void(ZoUif::Node& layout)>& change) {
        for (const std::string& path : paths) {
            ZoUif::Node layout = ZoUif::Open(path);
            change(layout);
            ForgetTexts(layout);
            Files::Replace(folder_.Path() / (path + ".bytes"), ZoUif::Write(layout));
        }
        AssetStore::Reset();
        AssetStore::Mount(Tests::Assets());
        AssetStore::Mount(folder_.Path());
    }

private:
    /// The binary form does not have all of our letters.
    static void ForgetTexts(ZoUif::Node& node) {
        node.text.clear();
        for (ZoUif::Node& child : node.children) ForgetTexts(child);
    }

    Files::TemporaryFolder folder_;
};

}  // namespace ZoMobile
