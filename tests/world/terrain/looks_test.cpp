/*
 * Renders zones to a small test screen and judges them by averaged or sampled colors instead of
 * stored pictures. A test enters a zone, chooses a tier, places the camera, ticks the trees where
 * that is needed and draws a frame before it reads the screen. The color tests compare against
 * plain thresholds or against the classic tier drawn in the same run.
 */
#include "engine/draw/passes/pipeline.h"
#include "engine/draw/shapes.h"
#include "engine/draw/surroundings.h"
#include "tests/engine/draw/screen.h"
#include "tests/world/terrain/terrain_rig.h"
#include "world/terrain/ground.h"

using namespace ZoMobile;

namespace {

/// With ZO_PICTURES set to a folder, each tier of the town can be looked at there.
class TerrainLook : public TerrainTest {
protected:
    TerrainLook() { Drawing::Start(); }

    struct View {
        std::string name;
        Vec3 from;  ///< above the ground
        float yaw, pitch;
    };
    void Draw(const View& view, const std::string& tier) {
        float ground = 0;
        WorldGround::TryGetHeight(view.from.x, view.from.z, ground);
        Look(view.from + Vec3(0, ground, 0), view.yaw, view.pitch);
        State()->TickTrees(camera->Owner().Position(), true);
        Frame();
        screen.Save(view.name + "-" + tier);
    }
    /// Of the lower third of the screen.
    Vec3 GroundColor() {
        Vec3 sum(0);
        for (int y = 0; y < 30; ++y)
            for (int x = 0; x < 160; ++x) sum += Vec3(screen.At(x * scale, y * scale));
        return sum / (30.0f * 160);
    }

    bool Opaque() {
        for (int y = 0; y < 90; ++y)
            for (int x = 0; x < 160; ++x)
                if (screen.At(x * scale, y * scale).a < 1) return false;
        return true;
    }

    // Tests think in a picture of 160 by 90 and multiply by this, so that a larger one is read at
    // the same places. It must be declared before screen, which is built from it.
    const int scale = std::getenv("ZO_PICTURES") ? 8 : 1;
    TestScreen screen{160 * scale, 90 * scale};
};

}  // namespace

TEST_F(TerrainLook, EveryTierShowsTheSameLand) {
    std::vector<View> views = {{"field", {800, 3.2f, 384}, 300, 16},
                               {"square", {822, 3.6f, 500}, 335, 12},
                               {"shore", {914, 3.0f, 494}, 150, 12}};
    if (scale > 1)
        views.insert(views.end(), {{"street", {790, 2.4f, 505}, 215, 2},
                                   {"woods", {700, 2.5f, 508}, 330, 4},
                                   {"road", {818, 2.6f, 350}, 350, 6}});
    Enter("World_Havelmere_Mobile");
    camera->farthest = 175;
    Log::Capture log;
    std::map<std::string, Vec3> classic;
    // Classic must come first: its colors are what the later tiers are measured against.
    for (const auto& [tier, hd] :
         {std::pair<std::string, int>("classic", 0), {"fast", 0}, {"mobile", 1}, {"high", 2}}) {
        Choose(hd, 3, [fast = tier == "fast"](auto& options) { options.groundFast = fast; });
        RenderPipeline::Current().samples = hd == 2 ? 4 : 1;
        Graphics::Watched = false;
        // The bake is spread over frames, so the fast ground is given 32 of them before it is
        // judged.
        for (int frame = 0; tier == "fast" && frame < 32; ++frame) Frame();
        Graphics::Watched = true;
        for (const View& view : views) {
            Draw(view, tier);
            // Stores the color in the first tier and returns that same one in later tiers, as
            // try_emplace leaves an existing key alone.
            const Vec3 first = classic.try_emplace(view.name, GroundColor()).first->second;
            EXPECT_TRUE(Opaque()) << "the smooth borders of leaves leave no holes in the picture";
            EXPECT_GT(first.g, 0.2f) << view.name;
            EXPECT_LT(glm::distance(GroundColor(), first), tier == "fast" ? 0.01f : 0.18f)
                << view.name << " " << tier;
        }
    }
    EXPECT_THAT(log.Lines(), testing::IsEmpty()) << "every shader compiles";
    // A failed bake leaves the classic ground on show, which would pass the color checks above.
    EXPECT_EQ(ZoGroundFast::LastError(), "");
}

TEST_F(TerrainLook, GrassIsGreenWithoutAMapOfItsColors) {
    Deliver("ZoTerrainHD/arena_macro.png", "no picture");
    Choose(2, 3);
    Enter();
    Draw({"meadow", {160, 3, 70}, 0, 20}, "plain");
    const Vec3 color = GroundColor();
    // A gray result, with equal channels, would fail here.
    EXPECT_GT(color.g, 1.3f * color.b);
}

TEST_F(TerrainLook, BelowTheWaterOneSeesItsSurfaceAndTheColorOfTheDeep) {
    Enter("World_Havelmere_Mobile");
    const auto bright = [&](float height, float pitch) {
        Look({990, height, 490}, 90, pitch);
        Frame();
        screen.Save("water-" + std::to_string(int(height)) + "-" + std::to_string(int(pitch)));
        // Rows count from the bottom, so 60 of 90 lies above the middle and looks up a little more
        // steeply than the pitch, whose negative values point upwards.
        const Color color = screen.At(80 * scale, 60 * scale);
        return (color.r + color.g + color.b) / 3;
    };
    for (const int hd : {0, 2}) {
        Choose(hd, 0);
        EXPECT_GT(bright(5, -10), 0.5f) << "the sky";
        const float deep = bright(-5, -10);
        EXPECT_LT(deep, 0.35f);
        EXPECT_GT(bright(-5, -89), deep + 0.1f) << "the light overhead";
    }
}

TEST_F(TerrainLook, LeavesMakeWayForWhoIsPlayed) {
    Enter("World_Havelmere_Mobile");
    const Vec3 behindAnOak(678.5f, 6.2f, 439.6f);
    const auto pink = Material::Make("Unlit");
    // Unlit, so that shade does not alter the color that is searched for below.
    pink->Set("_BaseColor", Vec4(1, 0, 1, 1));
    for (const float aside : {0, 5}) {
        auto& somebody = Thing("Somebody", pink);
        somebody.mesh = Shapes::Cube();
        somebody.Owner().SetPosition(behindAnOak + Vec3(aside, 0, 0));
    }
    // 12 m back along the view: 12 * sin 24 = 4.9 m above and 12 * cos 24 = 11 m behind the first
    // cube, which therefore lands in the middle of the picture, at x 80. The one 5 m aside lands
    // near 113.
    Look(behindAnOak - FromEuler({24, 0, 0}) * Vec3(0, 0, 12), 0, 24);
    for (const int hd : {0, 2}) {
        Choose(hd, 0);
        for (const float seen : {0.0f, 1.0f}) {
            World::Current().Part<Surroundings>().shaderValues.Set("_ZoInSight", Vec4(behindAnOak, seen));
            if (hd) State()->TickTrees(camera->Owner().Position(), true);
            Frame();
            screen.Save(fmt::format("leaves-{}-{}", hd, seen));
            for (const int x : {80, 113}) {
                // Leaves are thinned out by a pattern, so that a single pixel may still be one.
                int pink = 0;
                for (int pixel = 0; pixel < 25; ++pixel) {
                    const Color color = screen.At((x - 2 + pixel % 5) * scale, (43 + pixel / 5) * scale);
                    pink += color.r > 0.5f && color.g < 0.3f && color.b > 0.5f;
                }
                // At least 13 pixels of the 5 by 5 block must be pink when the last component of
                // _ZoInSight is 1, and at most 12 when it is 0.
                EXPECT_EQ(pink > 12, seen == 1) << hd << " " << x << ": " << pink;
            }
        }
    }
}
