/*
 * Measures two things a player meets in a fight: picking a target among 500 monsters by tapping or
 * searching, and a hotbar that redraws itself. FightBench adds the crowd to the rig it inherits,
 * and Milliseconds gives the median of 101 runs. The times for targets are only printed, while an
 * unchanged hotbar must stay far below a changed one.
 */
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "control/targets/target_search.h"
#include "control/targets/world_taps.h"
#include "tests/bench/allocations.h"
#include "tests/control/fight_rig.h"
#include "ui/hud_parts.h"
#include "windows/hotbar/hotbar.h"

namespace ZoMobile {

namespace {

constexpr int Crowd = 500;
constexpr double Frame = 1000.0 / 60;  // milliseconds

/// The middle one of many.
double Milliseconds(const std::function<void()>& work) {
    std::vector<double> times;
    for (int i = 0; i < 101; ++i) {
        const auto start = std::chrono::steady_clock::now();
        work();
        times.push_back(
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    std::nth_element(times.begin(), times.begin() + 50, times.end());
    return times[50];
}

struct TestHud final : HudHost {};

}  // namespace

struct FightBench : FightTest {
    void Gather() {
        AssetStore::Reset();  // plain bodies are built at once
        for (int i = 0; i < Crowd; ++i) {
            // The monsters stand on a spiral, each 2.4 radians on from the last and a little
            // further out, from 2 away to almost 32, so that they spread evenly around the centre.
            const float angle = float(i) * 2.4f, away = 2 + float(i) * 0.06f;
            Appear(Monster(u16(1000 + i), {100 + std::cos(angle) * away, 10, 100 + std::sin(angle) * away}));
        }
        // Very short frames let the bodies appear bit by bit, and the limit ends the wait if some
        // never do. A failed ASSERT below leaves only Gather, not the test that called it.
        for (int i = 0; i < 20'000 && Targetables::All().size() < Crowd; ++i) Frames(1, 0.001);
        ASSERT_GE(int(Targetables::All().size()), Crowd);
    }
};

TEST_F(FightBench, ACrowdCostsATapLittle) {
    Gather();
    WorldTaps& taps = *walker->Owner().Get<WorldTaps>();
    const Vec2 middle = device.screenSize / 2.0f;
    const double tap = Milliseconds([&] {
        // Without this the target of the round before would remain, and the check after the rounds
        // could not tell whether the last tap had found anything.
        selector->SetTarget(nullptr);
        // Press and release go into the same frame, which makes a complete tap.
        for (auto kind : {InputEvent::Kind::PointerDown, InputEvent::Kind::PointerUp})
            Input::Push({.kind = kind, .pointer = 0, .position = middle});
        Input::BeginFrame();
        taps.OnFrame();
    });
    EXPECT_TRUE(selector->CurrentTarget());
    const TargetSearch search(walker->Owner(), camera.Get());
    const double nearest = Milliseconds([&] { EXPECT_TRUE(search.NearestEnemy(Foes::All)); });
    // A point near the edge of the screen with nobody close, so the search has to come back with
    // nothing.
    const double miss = Milliseconds([&] { EXPECT_FALSE(search.NearPixel({5, 715})); });
    std::printf(
        "%d targets: a tap takes %.3f ms, one beside all %.3f ms, a search %.3f ms; a tenth of a frame is "
        "%.2f ms\n",
        Crowd, tap, miss, nearest, Frame / 10);
}

TEST_F(FightBench, AnUnchangedHotbarCostsNothing) {
    Canvas& canvas = Canvas::Make("HUD", 0, {.reference = {1920, 1080}, .match = 1});
    AddElement(canvas, "HUD", Place::Fill()).Owner().Add<TestHud>();
    ZoHotbar& hotbar = *HudParts::Current<ZoHotbar>();
    Frames(3);
    for (int slot = 0; slot < 6; ++slot)
        EXPECT_TRUE(hotbar.AssignSkill(casting->Skills()[std::size_t(slot % 2)].Id, slot));
    Frames(2);
    Canvas& bar = *canvas.Owner().FindBelow("ZoSkillHotbar")->Get<Canvas>();
    // Redraw forces the work that a real change would cause; the second measurement leaves it out
    // and is otherwise the same.
    const double anew = Milliseconds([&] {
        hotbar.Redraw();
        hotbar.OnFrame();
        bar.Drawing();
    });
    const std::size_t before = Allocations();
    const double same = Milliseconds([&] {
        hotbar.OnFrame();
        bar.Drawing();
    });
    // Includes the growth of the list of times, about eight allocations or 0.1 for each of the 101
    // rounds, so a hotbar that takes none still prints about that.
    const std::size_t made = Allocations() - before;
    std::printf("hotbar: %.3f ms when it has changed, %.4f ms when not, with %.1f allocations\n", anew, same,
                double(made) / 101);
    EXPECT_LT(same, anew / 20);
}

}  // namespace ZoMobile
