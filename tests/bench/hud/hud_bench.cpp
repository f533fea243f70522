/*
 * Measures what the HUD costs while kills arrive, buffs run down and panels are placed. Each test
 * builds its parts on the rig, and Milliseconds then runs frames and finishes the draw lists of
 * the canvases. The times are only printed, beside a share of a frame; the expectations check the
 * state that is left.
 */
#include <chrono>
#include <cstdio>

#include "hud/buffs/buff_bar.h"
#include "hud/kills/kill_banners.h"
#include "hud/kills/kill_feed.h"
#include "session/events/tournament.h"
#include "session/self/magic.h"
#include "session/social/chat.h"
#include "tests/hud/hud_rig.h"
#include "ui/hud_place.h"

namespace ZoMobile {

struct HudBench : HudTest {
    /// On average, with the frame that follows it.
    double Milliseconds(int times, const std::function<void()>& work) {
        const auto start = std::chrono::steady_clock::now();
        // The work, one frame of 1/60 s and the draw lists all count, so even empty work yields
        // the cost of a whole frame. The sum is divided by times, which must be above zero.
        for (int i = 0; i < times; ++i) {
            work();
            Frames(1, 1.0 / 60);
            for (Canvas* part : Canvas::InOrder()) part->Drawing();
        }
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() /
               times;
    }
};

TEST_F(HudBench, FiftyKillsInAFrame) {
    HudParts::Current<ZoKillFeed>();
    HudParts::Current<ZoKillStreakBanner>();
    Frames(1);
    auto kills = [this] {
        for (u16 i = 1; i <= 50; ++i) {
            rig->Tournament().OnWeaponKillNotice({100, i, "Selvora", "Marisk", 121'101'008, 1, 2, 8});
            rig->Chat().OnKillStreak(1, i, "Selvora", 1);
        }
    };
    const double first = Milliseconds(1, kills);
    std::printf("fifty kills: %.2f ms, the first time %.2f ms (two frames are 33.3)\n",
                Milliseconds(20, kills), first);
    // After 1 + 20 rounds of 50 kills, 1050 in all, the feed is still to hold just two children.
    EXPECT_EQ(Named("WeaponKillFeed").Children().size(), 2u);
}

TEST_F(HudBench, TwentyBuffsRunDown) {
    std::vector<ZoSkillCatalog::Skill> skills(20);
    for (int type = 0; auto& skill : skills) {
        skill.Id = u32(skill.Type4BuffType = ++type);
        skill.PrimaryType = 4;
        skill.Type4Duration = 300;
    }
    ZoSkillCatalog::Use(skills);
    HudParts::Current<ZoActiveBuffBar>();
    // The base with an empty bar, subtracted below. The single frame run after the buffs arrive
    // keeps their first frame out of the average.
    const double without = Milliseconds(600, [] {});
    for (const auto& skill : skills)
        rig->Magic().OnMagicProcess({.Stage = 3, .SkillId = skill.Id, .TargetId = 321, .Y = 1});
    Milliseconds(1, [] {});
    std::printf("twenty buffs: %.4f ms a frame (a fiftieth of one is 0.333)\n",
                Milliseconds(600, [] {}) - without);
    EXPECT_EQ(Named("ZoActiveBuffBar").Children().size(), 21u);
    ZoSkillCatalog::Reset();
}

TEST_F(HudBench, PanelsKeepClearOfEachOther) {
    std::vector<UiRect*> panels;
    for (int i = 0; i < 27; ++i) {
        // Six to a row: panel 26 starts at (2 * 210, 4 * 140) = (420, 560).
        const Vec2 at(i % 6 * 210, i / 6 * 140);
        UiRect& panel = AddImage(*canvas, "Panel", Place::At(Corner::BottomLeft, at, {200, 130})).Rectangle();
        StandOnHud(panel, HudPlace(i));
        panels.push_back(&panel);
    }
    Milliseconds(1, [] {});
    const double still = Milliseconds(600, [] {});
    float width = 200;
    // The width goes from 200 to 501 - 200 = 301 and back, so each frame has a changed panel to
    // lay out.
    const double moving = Milliseconds(600, [&] { panels[9]->SetWidth(width = 501 - width); });
    std::printf("27 panels: %.4f ms a frame, %.4f while one changes (a fiftieth is 0.333)\n", still, moving);
    for (const UiRect* panel : panels) EXPECT_GE(panel->ScreenArea().x, -1);
}

}  // namespace ZoMobile
