/*
 * Tests the loading screen by playing the scene loader's part: the tests call its reports by hand
 * and let frames pass. The bar follows the loader's steps, then waits for a bridge to say that the
 * world is ready, fills up and disappears. A failure or a world that is not ready in time ends the
 * screen too. The last test checks how a scene name becomes a place with zone, name and region.
 */
#include "login/loading/loading_screen.h"

#include "core/world_bridge.h"
#include "login/loading/loading_places.h"
#include "tests/engine/canvas/canvas_rig.h"

namespace ZoMobile {

struct LoadingScreen : CanvasTest {
    // Plays the world's side: the screen asks WorldReady, and the test decides when the answer
    // changes.
    struct Bridge final : WorldBridge {
        bool ready = false;
        bool WorldReady() const override { return ready; }
        void PrepareRetainedZoneUnload() override {}
    };
    LoadingScreen() { ZoLoadingScreen::Bootstrap(); }

    void Wait(double seconds) {
        // Stops at 0.05 and not at 0, because ten steps of 0.1 leave a tiny rest of 1.0 that would
        // add an eleventh frame.
        for (; seconds > 0.05; seconds -= 0.1) Frame(0.1);
    }
    // Ends each text with a bar, so an empty label still shows in the result.
    static std::string Texts(std::initializer_list<const char*> names) {
        std::string texts;
        for (const char* name : names)
            texts += World::Shared().FindNamed(name, Among::All)->Get<Label>()->Text() + "|";
        return texts;
    }
    static std::string Shown() { return Texts({"Destination", "Region", "Current operation", "Progress"}); }
    static void Report(ZoSceneLoader::Step step, float part) { ZoSceneLoader::OnProgress(step, part, ""); }
    using Step = ZoSceneLoader::Step;
};

TEST_F(LoadingScreen, FollowsTheWayIntoAWorldAndEndsWhenTheCharacterStandsThere) {
    ZoLoadingScreen::BeginEntering("Selvora");
    EXPECT_EQ(Shown(), "OYUNA GİRİLİYOR|Selvora|Karakter seçiliyor|0%|");
    const std::string tip = Texts({"Tip"});
    ZoSceneLoader::OnWorldLoading("World_Havelmere_Mobile");
    EXPECT_EQ(Shown(), "HAVELMERE|Tarafsız şehir|Harita hazırlanıyor|0%|");
    // The tip stays the same when the destination changes, so the player can read it to the end.
    EXPECT_EQ(Texts({"Tip"}), tip);
    // Half of this step is 10% of the bar. The next one ends at 70%, and its part of 1.4 is taken
    // as 1.
    Report(Step::OpeningBundle, 0.5f);
    Wait(1);
    EXPECT_EQ(Texts({"Progress"}), "10%|");
    Report(Step::ReadingScene, 1.4f);
    Report(Step::OpeningBundle, 0);  // it never goes back
    Wait(2);
    EXPECT_EQ(Texts({"Progress"}), "70%|");

    auto& bridge = SceneObject::Make("Bridge").Add<Bridge>();
    ZoSceneLoader::OnWorldActivated("World_Havelmere_Mobile");
    // The world is active but the bridge is not ready, so the bar stays at 70% however long it
    // takes.
    Wait(2);
    EXPECT_EQ(Shown(), "HAVELMERE|Tarafsız şehir|Karakter hazırlanıyor|70%|");
    bridge.ready = true;
    Wait(0.5);
    EXPECT_EQ(Shown(), "HAVELMERE|Tarafsız şehir|Çevre yükleniyor|85%|");
    EXPECT_TRUE(ZoLoadingScreen::Visible());
    Wait(1);
    EXPECT_EQ(Texts({"Progress"}), "100%|");
    EXPECT_FALSE(ZoLoadingScreen::Visible());
}

TEST_F(LoadingScreen, TellsWhyItFailedAndGoes) {
    // Without a visible screen Abort does not bring one up.
    ZoLoadingScreen::Abort("nothing is shown");
    EXPECT_FALSE(ZoLoadingScreen::Visible());
    ZoSceneLoader::OnWorldLoading("World_Zone84");
    Wait(0.5);
    ZoSceneLoader::OnFailed("Harita paketi hazır değil");
    // A report that is still on its way changes nothing.
    Report(Step::ReadingScene, 1);
    // The reason stays readable for a while: it is still there after 2.2 seconds and gone after
    // 3.2.
    Wait(2.2);
    EXPECT_EQ(Texts({"Destination", "Current operation"}), "BORDER WAR|Harita paketi hazır değil|");
    EXPECT_TRUE(ZoLoadingScreen::Visible());
    Wait(1);
    EXPECT_FALSE(ZoLoadingScreen::Visible());
}

TEST_F(LoadingScreen, GivesUpOnAWorldThatIsNeverReady) {
    ZoSceneLoader::OnWorldLoading("World_Zone84");
    ZoSceneLoader::OnWorldActivated("World_Zone84");
    // These 300 seconds pass outside the frames and must not count. The limit lies between 19.1
    // and 21.1 seconds of running frames.
    clock_.Pass(300);
    FrameLoop::Pause(false);  // nothing can load while the app rests
    Wait(19.1);
    EXPECT_TRUE(ZoLoadingScreen::Visible());
    Wait(2);
    EXPECT_FALSE(ZoLoadingScreen::Visible());
}

TEST(LoadingPlaces, KnowTheWorldsByTheirScenes) {
    struct Case {
        const char* scene;
        int zone;
        const char *name, *region;
    };
    // A known scene goes by its own entry and not by the number in its name: World_Ulvenor_Zone12
    // is zone 11. An unknown one with a number becomes "Harita 7". 99999999999 does not fit an
    // int, so that scene has zone 0 and its own name.
    const Case cases[] = {{"World_Havelmere_Mobile", 21, "Havelmere", "Tarafsız şehir"},
                          {"World_Ulvenor_Zone12", 11, "Ulvenor", "Dr Ulvenor"},
                          {"World_Zone7", 7, "Harita 7", ""},
                          {"World_Zone99999999999", 0, "World_Zone99999999999", ""},
                          {"World_Arena", 0, "World_Arena", ""}};
    for (const Case& c : cases) {
        LoadingPlace place = LoadingPlace::Of(c.scene);
        EXPECT_EQ(place.zone, c.zone) << c.scene;
        EXPECT_EQ(place.name + "|" + place.region, std::string(c.name) + "|" + c.region);
    }
}

}  // namespace ZoMobile
