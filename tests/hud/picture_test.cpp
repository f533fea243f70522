#include "hud/minimap.h"
#include "hud/state_bar.h"
#include "hud/target_bar.h"
#include "hud/taskbar.h"
#include "hud_rig.h"
#include "session/self/self.h"
#include "tests/engine/draw/screen.h"

namespace ZoMobile {

/// Pictures for eyes, of a desktop and a phone.
struct HudPictures : HudTest, testing::WithParamInterface<Vec2> {
    HudPictures()
        : HudTest(GetParam(), GetParam().x > 2000 ? 420 : 0), screen(int(GetParam().x), int(GetParam().y)) {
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
    Tap(Named("menu"));
    Frames(2);
    Save("menu");
    EXPECT_NE(screen.At(40, 20), Rgb(0x6E8560));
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
}

INSTANTIATE_TEST_SUITE_P(, HudPictures, testing::Values(Vec2(1280, 720), Vec2(2400, 1080)));

}  // namespace ZoMobile
