/*
 * Draws one half-transparent board through linear fog under several blend pairs, and reads back
 * one pixel with the board near and far. What remains far away depends on the blend: a board that
 * mixes with what is behind it fades to nothing, while an opaque one takes the fog's colour. Each
 * pair gets its own screen, camera and fog, and the frame loop is reset before the next.
 */
#include "effects/fx_drawing.h"

#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/renderers/board_renderer.h"
#include "engine/draw/surroundings.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/world.h"
#include "tests/engine/draw/screen.h"

namespace ZoMobile {

namespace {

TEST(FxDrawing, FogHidesEffectsWhateverTheirBlend) {
    const Color behind(0.2f, 0.4f, 0.6f, 1), fog(0.7f, 0.7f, 0.7f, 1);
    struct Case {
        Blend source, target;
        Color near, far;
    };
    using enum Blend;
    // The near colours follow from the picture, about (1, 0.5, 0) with alpha 0.5. SourceAlpha with
    // One gives 0.5 * 1 + 0.2 = 0.7 for red and 0.5 * 0.5 + 0.4 = 0.65 for green.
    for (const Case& c : std::vector<Case>{{SourceAlpha, One, {0.7f, 0.65f, 0.6f, 1}, behind},
                                           {SourceAlpha, OneMinusSourceAlpha, {0.6f, 0.45f, 0.3f, 1}, behind},
                                           {One, One, {1, 0.9f, 0.6f, 1}, behind},
                                           {Zero, OneMinusSourceColor, {0, 0.2f, 0.6f, 1}, behind},
                                           {Zero, SourceColor, {0.2f, 0.2f, 0, 1}, behind},
                                           {TargetColor, Zero, {0.2f, 0.2f, 0, 1}, behind},
                                           {One, Zero, {1, 0.5f, 0, 1}, fog}}) {
        TestScreen screen;
        auto& camera = SceneObject::Make("Camera").Add<Camera>();
        camera.clear = ClearTo::Color;
        camera.background = behind;
        Drawing::Start();
        auto& around = World::Current().Part<Surroundings>();
        around.fog = FogKind::Linear;
        around.fogColor = fog;
        around.fogStart = 20;
        around.fogEnd = 30;
        auto& board = BoardRenderer::Make(SceneObject::Make("Board"), FxMaterial({c.source, c.target}));
        board.picture = Texture::Make(1, 1, {255, 128, 0, 128});
        // 10 lies before fogStart and 40 beyond fogEnd, so the fog is either absent or complete.
        for (const auto& [away, expected] : {std::pair(10.0f, c.near), std::pair(40.0f, c.far)}) {
            board.Owner().SetPosition({0, 0, away});
            // Scaled by its distance, the board covers the same part of the screen both times, so
            // the pixel stays on it.
            board.Owner().SetLocalScale(Vec3(away));
            FrameLoop::Step();
            screen.Save("fog");
            EXPECT_THAT(screen.At(160, 120), IsColor(expected))
                << int(c.source) << " " << int(c.target) << " at " << away;
        }
        FrameLoop::Reset();
    }
}

}  // namespace

}  // namespace ZoMobile
