/*
 * Opens the world taskbar's menu with real taps and checks what its entries do: notices, a party
 * invitation, the way home, leaving and the minimap. `Choose` carries most of it, since it opens
 * the menu and scrolls until the entry can be touched. The last test counts the frames in which
 * the minimap's camera is enabled.
 */
#include "engine/draw/camera.h"
#include "hud/minimap.h"
#include "hud/player_actions.h"
#include "hud/taskbar/taskbar.h"
#include "hud_rig.h"

namespace ZoMobile {

struct Menus : HudTest {
    Menus() {
        HudParts::Add<ZoMiniMapWindow>("minimap");
        EnterPlayerActions();
        HudParts::Current<WorldTaskbar>();
        Frames(1);
    }
    // The menu must be closed beforehand, because a tap on "menu" also closes it. The list is
    // tried at its start, middle and end, and the entry is tapped only where it is the foremost
    // thing under the finger. If no position will do, the test fails with the entry's name.
    void Choose(const char* entry) {
        Tap(Named("menu"));
        SceneObject& button = Named(entry);
        auto& list = *Named("ZoTaskbarSubMenu").Get<ScrollView>();
        for (float position : {0.0f, 0.5f, 1.0f}) {
            list.SetPosition(position);
            const Vec2 at = UiRect::Of(button)->ScreenArea().Center();
            const auto hits = CanvasInput::At(at);
            if (!hits.empty() && hits.front() == &button) return Tap(button);
        }
        FAIL() << entry << " cannot be reached";
    }
};

TEST_F(Menus, EveryEntryCanBeReachedAndClosesTheMenu) {
    Choose("btn_mail");
    EXPECT_EQ(Text("Info"), "Bu menü henüz eklenmedi");
    EXPECT_FALSE(Named("ZoTaskbarSubMenu").Active());
    Choose("btn_minimap");
    EXPECT_TRUE(HudParts::Current<ZoMiniMapWindow>()->Visible());
    Choose("btn_minimap");
    EXPECT_FALSE(HudParts::Current<ZoMiniMapWindow>()->Visible());
    Tap(Named("menu"));
    Tap(Named("menu"));
    EXPECT_FALSE(Named("ZoTaskbarSubMenu").Active());
}

TEST_F(Menus, ThePartyIsForPlayers) {
    Choose("btn_party");
    EXPECT_EQ(Text("Info"), "Önce bir oyuncu seç");
    // A selected monster counts the same as no selection.
    Select(&AddTarget(10007, "Wolf", true).Owner());
    Choose("btn_party");
    EXPECT_EQ(Text("Info"), "Önce bir oyuncu seç");
    Select(&AddTarget(7, "Marisk").Owner());
    Choose("btn_party");
    EXPECT_EQ(Text("Info"), "Parti daveti gönderildi: Marisk");
}

TEST_F(Menus, TheWayHomeAndOut) {
    // Reading the sent packets also empties them, so the next reading holds just the way home.
    rig.Sent();
    Tap(Named("town"));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizHome)));
    EXPECT_EQ(Text("Info"), "Şehre dönüş… (HP ≥ yarı olmalı)");

    bool ended = false;
    HudActions::Set(HudAction::Exit, [&] { ended = true; });
    Choose("btn_exit");
    EXPECT_TRUE(ended);
}

TEST_F(Menus, TheMinimapFilmsFiveTimesASecondUnlessItIsFolded) {
    HudParts::Current<ZoMiniMapWindow>()->Toggle();
    Camera* camera = World::Current().FindNamed("ZoMiniMapCamera")->Get<Camera>();
    // Runs 50 frames and counts those with the camera on, one for each picture taken.
    auto pictures = [&] {
        int count = 0;
        for (int i = 0; i < 50; ++i) {
            Frames(1);
            count += camera->Enabled();
        }
        return count;
    };
    const int inASecond = pictures();
    EXPECT_GE(inASecond, 4);
    EXPECT_LE(inASecond, 6);
    // Each tap divides the height by 1.5: 40 becomes 26.667. The next would be 17.78, but the zoom
    // stops at 20.
    for (float half : {40.0f, 26.667f, 20.0f, 20.0f}) {
        Tap(Named("Btn_ZoomIn"));
        EXPECT_NEAR(camera->halfHeight, half, 0.01f);
    }
    EXPECT_EQ(Text("Text_Position"), "100 100");
    // Taken before folding, so the same place can be tried again once the map is gone.
    const Vec2 onTheMap = UiRect::Of(Named("MiniMapView"))->ScreenArea().Center();
    EXPECT_FALSE(CanvasInput::At(onTheMap).empty());
    Tap(Named("btn_StateBar"));
    EXPECT_TRUE(CanvasInput::At(onTheMap).empty()) << "the buttons below it can be reached";
    // The count right after folding is thrown away; only the one after it must be 0.
    pictures();
    EXPECT_EQ(pictures(), 0);
    Tap(Named("btn_StateBar"));
    EXPECT_GT(pictures(), 0);
    World::Current().SetShown(false);
    EXPECT_EQ(pictures(), 0) << "nobody sees the map of a client in the background";
}

}  // namespace ZoMobile
