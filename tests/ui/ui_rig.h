/*
 * Gives each UI test a canvas with a HUD, the client's assets and a small archive of test assets,
 * then clears the shared stores again.
 */
#pragma once

#include "base/files.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/drawing.h"
#include "tests/engine/canvas/canvas_rig.h"
#include "tests/folders.h"
#include "tools/pack/pack.h"
#include "ui/hud_parts.h"
#include "ui/layout/uif_atlas.h"

namespace ZoMobile {

struct TestHud final : HudHost {};

/// A world's HUD on a canvas, with the client's own assets and some for tests.
class UiTest : public CanvasTest {
protected:
    // The atlas and the asset store outlive a test, so both are set up afresh before anything is
    // added to the canvas.
    UiTest() {
        Drawing::Register();
        ZoUifAtlas::Reset();
        AssetStore::Mount(Tests::Assets());
        AssetStore::Mount(TestAssets());
        AddElement(canvas, "HUD", Place::Fill()).Owner().Add<TestHud>();
    }
    ~UiTest() override {
        FrameLoop::Reset();
        AssetStore::Reset();
    }

private:
    // The archive is packed once and shared by all tests of the process. Its folder is static too,
    // since each later test mounts the same file.
    static std::filesystem::path TestAssets() {
        static Files::TemporaryFolder folder;
        static std::filesystem::path archive = [] {
            Tools::Pack pack;
            pack.AddFolder(Tests::SourceFolder() / "tests/ui/assets");
            pack.Write(folder.Path() / "assets.zip");
            return folder.Path() / "assets.zip";
        }();
        return archive;
    }
};

}  // namespace ZoMobile
