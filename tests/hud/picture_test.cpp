/*
 * Draws the whole HUD at two screen sizes, saves the pictures and checks single points of them.
 * `Save` draws all canvases in order, and `Seen` then reads a colour at a place given as a share
 * of an element. A change to the HUD is therefore visible to `Seen` only after another `Save`.
 */
#include "hud/minimap.h"
#include "hud/state/state_bar.h"
#include "hud/target/target_bar.h"
#include "hud/taskbar/taskbar.h"
#include "hud_rig.h"
#include "session/self/self.h"
#include "tests/engine/draw/screen.h"

namespace ZoMobile {

/// Pictures for eyes, of a desktop and a phone.
struct HudPictures : HudTest, testing::WithParamInterface<Vec2> {
    // A width above 2000 stands for a phone: 2400 gets a density of 420, while 1280 gets 0 and
    // stays a desktop.
    HudPictures()
        : HudTest(GetParam(), GetParam().x > 2000 ? 420 : 0), screen(int(GetParam().x), int(GetParam().y)) {
        // Index 0 puts this plain colour behind the HUD. The menu is later compared with the same
        // colour to prove that it was drawn.
        AddImage(*canvas, "World", Place::Fill(), {.color = Rgb(0x6E8560)}).Owner().SetSiblingIndex(0);
        HudParts::Current<WorldTaskbar>();
        HudParts::Current<ZoStateBar>();
        HudParts::Current<ZoTargetBar>();
    }
    void Save(const std::string& name) {
        Graphics::Clear();
        for (Canvas* part : Canvas::InOrder()) Graphics::Draw(part->Drawing());
        screen.Save("hud-" + name + "-" + std::to_string(int(GetParam().x)));
    }
    /// What was drawn at a place of an element, given in shares of it.
    Color Seen(std::string_view name, Vec2 share = Vec2(0.5f)) {
        const Rect area = UiRect::Of(Named(name))->ScreenArea();
        const Vec2 at = area.Min() + area.Size() * share;
        return screen.At(int(at.x), int(at.y));
    }
    // Red must be more than twice each other channel: 0.8 beside 0.3 passes, 0.5 beside 0.3 does
    // not.
    static bool IsRed(Color color) {
        return color.r > 0.4f && color.r > 2 * color.g && color.r > 2 * color.b;
    }

    TestScreen screen;
};

TEST_P(HudPictures, Fighting) {
    NetworkTarget& wolf = AddTarget(10007, "Wolf", true);
    wolf.Level = 72;
    wolf.DropProtoId = 7;
    stats->SetServerVitals(640, 1000, 410, 500);
    wolf.SetHP(1800, 2400);
    Select(&wolf.Owner());
    HudParts::Current<ZoMiniMapWindow>()->Toggle();
    ZoStateBar::ShowUnread(3);
    Frames(40);
    Save("fighting");
    // Life is 640 of 1000, so the bar is red at 0.2 and no longer at 0.9. The wolf's 1800 of 2400
    // fills 0.75, which leaves 0.92 empty.
    EXPECT_TRUE(IsRed(Seen("progress_HP", {0.2f, 0.5f})));
    EXPECT_FALSE(IsRed(Seen("progress_HP", {0.9f, 0.5f}))) << "a third of the life is lost";
    EXPECT_TRUE(IsRed(Seen("Text_Health", {0.1f, 0.5f})));
    EXPECT_FALSE(IsRed(Seen("Text_Health", {0.92f, 0.5f}))) << "and a quarter of the wolf's";
    EXPECT_TRUE(IsRed(Seen("PmBadge", {0.15f, 0.5f})));
    // Kept from before the menu opens, to show that the open menu does not cover or tint its own
    // button.
    const Color button = Seen("menu");
    Tap(Named("menu"));
    Frames(20);
    Save("menu");
    EXPECT_THAT(Seen("menu"), IsColor(button));
    EXPECT_THAT(Seen("ZoTaskbarSubMenu"), testing::Not(IsColor(Rgb(0x6E8560))));
}

TEST_P(HudPictures, Ranked) {
    NetworkTarget& rival = AddTarget(7, "Marisk");
    rival.MonthlyNpRank = 3;
    rival.SetHP(4200, 5000);
    Select(&rival.Owner());
    Frames(1);
    rig->Self().OnSelfExpChanged(5, 8, 70);
    Frames(60);
    Save("ranked");
    EXPECT_TRUE(Named("NpRankFrame").ActiveInHierarchy());
    const Color ranked = Seen("NpRankMark");
    // Hides the mark and draws again. If the colour stayed the same, the mark had never been seen.
    Named("NpRankMark").SetActive(false);
    Save("unranked");
    EXPECT_THAT(Seen("NpRankMark"), testing::Not(IsColor(ranked)));
}

// Every test above runs once for each size, and the width in the file name keeps the pictures
// apart.
INSTANTIATE_TEST_SUITE_P(, HudPictures, testing::Values(Vec2(1280, 720), Vec2(2400, 1080)));

}  // namespace ZoMobile
