#pragma once

#include "engine/assets/asset_store.h"
#include "engine/draw/drawing.h"
#include "tests/engine/canvas/canvas_rig.h"
#include "ui/hud_parts.h"

namespace ZoMobile {

struct TestHud final : HudHost {};

/// A world's HUD on a canvas, and the client's own assets.
class UiTest : public CanvasTest {
protected:
    UiTest() {
        Drawing::Register();
        AssetStore::Mount(ZO_BUILD_DIR "/client/assets.zip");
        AddElement(canvas, "HUD", Place::Fill()).Owner().Add<TestHud>();
    }
    ~UiTest() override {
        FrameLoop::Reset();
        AssetStore::Reset();
    }
};

}  // namespace ZoMobile
