/*
 * Prints what the ground costs to draw. The first test covers square maps of growing size
 * completely with grass and checks that the number of draw calls stays the same. The second enters
 * the town and goes through four kinds of ground, giving for each the time of the switch, the draw
 * calls, the triangles and the time of a frame drawn in software.
 */
#include <chrono>
#include <cstdio>

#include "tests/engine/draw/screen.h"
#include "tests/world/terrain/terrain_rig.h"

using namespace ZoMobile;

namespace {

using TerrainCosts = TerrainTest;

template <class Work>
double Milliseconds(int rounds, Work work) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < rounds; ++i) work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() /
           rounds;
}

}  // namespace

TEST_F(TerrainCosts, GrassOnEverLargerMaps) {
    TestScreen screen(160, 90);
    Drawing::Start();
    std::printf("grass level 3 on every cell\n%8s %8s %10s %16s\n", "metres", "calls", "triangles",
                "main thread, ms");
    EnterEmpty();
    camera->clear = ClearTo::Color;
    Look({128, 4, 120}, 0, 15);
    std::vector<std::int64_t> calls;
    for (int cells : {64, 256, 1024}) {
        const std::string map = "meadow" + std::to_string(cells);
        // One byte for each cell, all at the highest value. It is delivered before Create, which
        // gets the same map name.
        Deliver("ZoTerrainHD/" + map + "_grass.bytes", Bytes(std::size_t(cells * cells), 255));
        // Heights belong to the corners, so there is one more a side than cells: 64 cells need 65
        // x 65 = 4225. All are zero, which makes flat ground.
        auto grid = std::make_shared<ZoTerrainGrid>(
            ZoTerrainGrid{cells, 4, {}, std::vector<float>(std::size_t((cells + 1) * (cells + 1)))});
        const auto grass = ZoTerrainGrass::Create(map, grid, 0, Texture::White(), nullptr);
        grass->Configure(3, true, false, false);
        Graphics::DrawsEmpty = true;
        auto frame = [&] {
            // Emptied at the start of each frame, so that after fifty rounds the counters hold the
            // last frame and not the sum.
            Graphics::Drawn = {};
            grass->Draw(*camera, {128, 0, 128}, nullptr);
            Drawing::DrawWorlds();
        };
        // The first frame goes unmeasured, since it may prepare what the others reuse.
        frame();
        const double time = Milliseconds(50, frame);
        Graphics::DrawsEmpty = false;
        std::printf("%8d %8ld %10ld %16.3f\n", cells * 4, long(Graphics::Drawn.calls),
                    long(Graphics::Drawn.triangles), time);
        calls.push_back(Graphics::Drawn.calls);
    }
    // Maps of 256, 1024 and 4096 metres a side must all need the same three calls.
    EXPECT_THAT(calls, testing::Each(3));
}

TEST_F(TerrainCosts, TheTownsFieldsAtEachTier) {
    TestScreen screen(1280, 720);
    Drawing::Start();
    Enter("World_Havelmere_Mobile");
    camera->farthest = 175;
    Look({800, 9, 384}, 330, 16);
    State()->TickTrees(camera->Owner().Position(), true);
    std::printf("%-10s %12s %8s %10s %16s\n", "ground", "switch, ms", "calls", "triangles",
                "in software, ms");
    // The first two share the level 0 and differ only in groundFast.
    for (const auto& [name, hd] :
         {std::pair<std::string, int>("classic", 0), {"fast", 0}, {"mobile", 1}, {"high", 2}}) {
        const double change = Milliseconds(1, [hd = hd, fast = name == "fast"] {
            Choose(hd, 3, [fast](auto& options) { options.groundFast = fast; });
        });
        // The frames after a switch run unwatched, so that the new ground can settle before
        // anything is counted.
        Graphics::Watched = false;
        for (int frame = 0; frame < 32; ++frame) Frame();
        Graphics::Watched = true;
        auto frame = [&] {
            Frame();
            // Reading the picture back brings its drawing into the measured time.
            Graphics::ReadScreen();
        };
        frame();
        const double time = Milliseconds(3, frame);
        std::printf("%-10s %12.1f %8ld %10ld %16.0f\n", name.c_str(), change, long(Graphics::Drawn.calls),
                    long(Graphics::Drawn.triangles), time);
    }
}
