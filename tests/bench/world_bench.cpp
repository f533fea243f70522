/*
 * Measures how long ground height lookups and the culling of a crowd take in the real town,
 * without a screen. The fixture loads the town anew for each test and keeps its world entered
 * until the test ends. Both tests run the measured code beforehand, then compare the allocation
 * counter before and after a timed loop. The times are only printed, while allocations, wrong
 * answers and too steep a growth between two crowds fail a test.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>

#include "engine/assets/asset_store.h"
#include "engine/draw/drawing.h"
#include "engine/physics/physics.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "tests/bench/allocations.h"
#include "tests/folders.h"
#include "world/register.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

static double Now() {
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

/// The town, without a screen.
class TownBench : public testing::Test {
protected:
    TownBench() {
        FrameLoop::Reset();
        Drawing::Register();
        RegisterPhysics();
        RegisterWorld();
        AssetStore::Mount(Tests::Assets());
        const double start = Now();
        Scene& town = Scenes::Load("World_Havelmere_Mobile");
        std::printf("the town is loaded in %.0f ms\n", (Now() - start) * 1e3);
        inside_.emplace(town.InWorld());
    }
    ~TownBench() override {
        inside_.reset();
        FrameLoop::Reset();
        AssetStore::Reset();
    }

private:
    // Optional, so that it can be opened once the town is loaded and closed before the frame loop
    // and the assets are reset.
    std::optional<World::Scope> inside_;
};

TEST_F(TownBench, GroundHeightsCostAFractionOfAMicrosecondAndNoMemory) {
    constexpr int count = 200'000;
    float height = 0, sum = 0;
    // A first lookup outside the count keeps anything allocated on first use out of the result.
    WorldGround::TryGetHeight(800, 500, height);
    const std::size_t before = Allocations();
    const double start = Now();
    for (int i = 0; i < count; ++i) {
        // Both coordinates stay within 5 to 1004 and repeat after 1000 steps, so the loop asks for
        // 1000 places 200 times.
        EXPECT_TRUE(WorldGround::TryGetHeight(float(i * 37 % 1000) + 5, float(i * 91 % 1000) + 5, height));
        sum += height;
    }
    std::printf("the height of the ground: %.2f us\n", (Now() - start) * 1e6 / count);
    EXPECT_EQ(Allocations(), before);
    EXPECT_GT(sum, 0);
}

TEST_F(TownBench, CullingACrowdGrowsWithItAndTakesNoMemory) {
    ZoPerformanceOptions options = ZoPerformanceSettings::Defaults();
    options.maxCharacters = 40;
    ZoPerformanceSettings::Set(options, true);
    SceneObject& keeper = SceneObject::Make("Keeper");
    ZoPerformanceManager::Ensure(keeper);
    auto& manager = *keeper.Get<ZoPerformanceManager>();
    FrameLoop::Step();
    // Tops the crowd up to the number asked for and removes nobody, so the smaller crowd has to be
    // measured first.
    auto measure = [&](int actors) {
        while (int(manager.RegisteredCount()) < actors) {
            const int i = int(manager.RegisteredCount());
            SceneObject& actor = SceneObject::Make("Actor");
            actor.SetPosition({770.0f + float(i * 7 % 97), 5, 440.0f + float(i * 13 % 131)});
            ZoPerformanceVisual::Attach(actor, i % 5 < 2 ? ZoVisualKind::Player : ZoVisualKind::Npc);
        }
        for (int i = 0; i < 3; ++i) manager.OnAfterAnimation();
        const std::size_t before = Allocations();
        // The shortest of the 200 rounds is the one least disturbed by other work of the machine.
        double shortest = 1;
        for (int round = 0; round < 200; ++round) {
            const double start = Now();
            manager.OnAfterAnimation();
            shortest = std::min(shortest, Now() - start);
        }
        EXPECT_EQ(Allocations(), before);
        return shortest;
    };
    const double few = measure(250), many = measure(1000);
    std::printf("culling: %.0f us for 250 actors, %.0f us for 1000\n", few * 1e6, many * 1e6);
    // Linear growth would give a factor of 4 and pass, quadratic growth would give 16 and fail.
    EXPECT_LT(many, few * 8);
}

}  // namespace ZoMobile
