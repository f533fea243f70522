/*
 * Builds 40 dressed figures, lets them run, and measures what a figure costs to build and to pose.
 * Its one firm demand on the running frames is that they allocate nothing at all; the times are
 * just printed.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <cstdio>

#include "base/clock.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "character/worn/weapon_mount.h"
#include "content/async_cache.h"
#include "engine/draw/drawing.h"
#include "engine/scene/frame_loop.h"
#include "tests/bench/allocations.h"
#include "tests/folders.h"

namespace ZoMobile {

TEST(FigureBench, PosingACrowdTakesNoMemory) {
    FrameLoop::Reset();
    Drawing::Register();
    AssetStore::Mount(Tests::Assets());
    constexpr int count = 40;
    const std::vector<std::uint32_t> worn = {216003011, 216001011, 0,         216002011,
                                             216004011, 216005011, 149111071, 0};
    const auto now = [] {
        return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
    };
    double start = now();
    std::string error;
    for (int i = 0; i < count; ++i) {
        SceneObject& actor = SceneObject::Make("Actor");
        auto* rig = ZoCleanCharacterPrefabs::TryInstantiate(&actor, 12, 201, error);
        ASSERT_TRUE(rig) << error;
        ASSERT_TRUE(ZoCleanArmorMount::TryApply(&actor, worn, error)) << error;
        ASSERT_TRUE(ZoCleanWeaponMount::TryApply(&actor, worn, error)) << error;
        // Sets the figures running, so that the frames below pose moving bodies and not resting
        // ones.
        rig->SetMovement(4.5f, false);
    }
    std::printf("a dressed figure is built in %.1f ms\n", (now() - start) * 1e3 / count);

    {
        Clock::Manual clock;
        // Five frames go first, so that what is made once on the first frames isn't counted.
        for (int i = 0; i < 5; ++i) {
            clock.Pass(1.0 / 60);
            FrameLoop::Step();
        }
        const std::size_t before = Allocations();
        // Starts at a whole second, far above any expected frame, so that the first real time
        // replaces it.
        double shortest = 1;
        for (int i = 0; i < 100; ++i) {
            clock.Pass(1.0 / 60);
            start = now();
            FrameLoop::Step();
            // The shortest of 100 frames, later divided by the 40 figures.
            shortest = std::min(shortest, now() - start);
        }
        std::printf("a running figure is posed in %.1f us\n", shortest * 1e6 / count);
        EXPECT_EQ(Allocations(), before);
    }
    // The scene, the cache and the store are shared by the whole program, so they are emptied for
    // the tests that follow.
    FrameLoop::Reset();
    ZoAsyncResourceCache::Reset();
    AssetStore::Reset();
}

}  // namespace ZoMobile
