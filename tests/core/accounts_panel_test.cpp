/*
 * Plays through the accounts panel as a user would: it finds widgets by name, touches their
 * centres and checks which client is in front, which ones remain and what is shown. Enter brings
 * in a first client, and EnterBeside adds another that takes the front. Opening the panel takes
 * input away from the world in front, and LiveView closes the panel and brings the chosen client
 * forward. Failed zone changes and covered HUDs offer further ways in.
 */
#include "core/accounts_panel.h"

#include "engine/canvas/elements.h"
#include "engine/draw/drawing.h"
#include "engine/draw/render_texture.h"
#include "engine/platform/input.h"
#include "tests/core/clients_rig.h"
#include "tests/engine/draw/screen.h"

using namespace ZoMobile;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

class AccountsPanelTest : public ClientsTest {
protected:
    ~AccountsPanelTest() override { Input::Reset(); }

    SceneObject* Named(const std::string& name) { return clients->Owner().FindBelow(name); }
    std::string TextOf(const std::string& name) { return Named(name)->GetBelow<Label>(Among::All)->Text(); }
    bool Shown(const std::string& name) { return Named(name)->ActiveInHierarchy(); }
    // Press and release get a frame each, so a tap lets time pass, which matters to the tests of
    // the closing question. A failed assertion leaves only this helper, not the calling test.
    void Tap(const std::string& name) {
        ASSERT_TRUE(Shown(name)) << name;
        Vec2 at = UiRect::Of(*Named(name))->ScreenArea().Center();
        Input::Push({.kind = InputEvent::Kind::PointerDown, .pointer = 0, .position = at});
        Frame();
        Input::Push({.kind = InputEvent::Kind::PointerUp, .pointer = 0, .position = at});
        Frame();
    }
};

TEST_F(AccountsPanelTest, ShowsTheClientsAndTakesTheirInputMeanwhile) {
    ZoMultiClient::ToggleAccounts();
    Frame();
    EXPECT_FALSE(Named("Multi Account Overlay")->Get<Canvas>()->Enabled());  // nobody there yet

    ClientSlot& first = Enter("Selvora");
    EnterBeside("Marisk");
    // This toggle has to open the panel, so the one made without clients must not have left it
    // open.
    ZoMultiClient::ToggleAccounts();
    Frame();
    EXPECT_FALSE(clients->Foreground()->InScene()->InWorld().TakesInput());
    EXPECT_EQ(TextOf("Account0"), "Selvora  HP 0/0\nÇevrimiçi");
    EXPECT_THAT(TextOf("Account1"), StartsWith("● Marisk"));
    EXPECT_FALSE(Shown("Account2"));
    EXPECT_TRUE(first.Preview.Picture());

    Tap("LiveView");  // that of the first card
    EXPECT_EQ(clients->Foreground(), &first);
    EXPECT_FALSE(Shown("AccountsOverview"));
    EXPECT_TRUE(first.InScene()->InWorld().TakesInput());
}

TEST_F(AccountsPanelTest, APreviewIsFilmedFiveTimesASecondAndOnlyWhileSomebodyLooks) {
    ClientSlot& slot = Enter("Selvora");
    int filmed = 0;
    auto count = [&](int frames) {
        filmed = 0;
        while (frames--) {
            Frame(0.05);
            for (Camera* camera : Camera::All()) filmed += camera->target == slot.Preview.Picture();
        }
        return filmed;
    };
    EXPECT_FALSE(slot.Preview.Picture());
    ZoMultiClient::ToggleAccounts();
    Frame();
    // Forty frames of 0.05 s are two seconds, which makes ten pictures at five a second. One more
    // or less depends on where in the interval the counting starts.
    EXPECT_NEAR(count(40), 10, 1);
    FrameLoop::LowMemory();
    EXPECT_FALSE(slot.Preview.Picture());
    // Low memory costs the client its picture but not its connection.
    EXPECT_TRUE(slot.Session->GameConnectionActive());
    Frame();
    EXPECT_EQ(Camera::All().size(), 1u);
}

TEST_F(AccountsPanelTest, TheLoginPageHasAWayBackToTheClients) {
    ClientSlot& first = Enter("Selvora");
    EXPECT_FALSE(Shown("Accounts"));
    clients->AddAccount();
    Frames(3);
    Tap("Accounts");
    Tap("LiveView");
    EXPECT_EQ(clients->Foreground(), &first);
    EXPECT_FALSE(Shown("Accounts"));
}

TEST_F(AccountsPanelTest, WhoWaitsForOneClientHasAWayToTheOthers) {
    ClientSlot& first = Enter("Selvora");
    first.HudCovered = true;
    Frame();
    EXPECT_FALSE(Shown("Accounts"));  // there are no others
    EnterBeside("Marisk").HudCovered = true;
    Frame();
    Tap("Accounts");
    // Uncovered again, the first client has no need of the button, so it must vanish once that
    // client is in front.
    first.HudCovered = false;
    Tap("LiveView");
    EXPECT_EQ(clients->Foreground(), &first);
    EXPECT_FALSE(Shown("Accounts"));
}

TEST_F(AccountsPanelTest, ClosingTakesTwoTaps) {
    Enter("Selvora");
    EnterBeside("Marisk");
    ZoMultiClient::ToggleAccounts();
    Tap("CloseAccount");
    // Five seconds let the first question lapse, so the next tap asks again instead of closing.
    // The tap right after it comes too early and is ignored without withdrawing the question; 0.4
    // s later a tap closes the client.
    Frames(20, 0.25);
    Tap("CloseAccount");
    Tap("CloseAccount");  // too quick: nobody has read the question
    EXPECT_EQ(clients->Slots().size(), 2u);
    Frames(2, 0.2);
    Tap("CloseAccount");
    EXPECT_EQ(clients->Slots().size(), 1u);
    EXPECT_TRUE(Shown("AccountsOverview"));
    Frames(2, 0.2);
    Tap("CloseAccount");
    Frames(2, 0.2);
    Tap("CloseAccount");
    Frames(3);
    EXPECT_FALSE(Shown("AccountsOverview"));  // the next client starts without it
}

TEST_F(AccountsPanelTest, TheFirstTapCountsForTheClientThatWasInFront) {
    Enter("Selvora");
    EnterBeside("Marisk");
    ZoMultiClient::ToggleAccounts();
    Tap("CloseAccount");
    Tap("LiveView");
    ZoMultiClient::ToggleAccounts();
    // The client in front has changed since the first tap, so this one asks anew and both clients
    // stay.
    Tap("CloseAccount");
    EXPECT_EQ(clients->Slots().size(), 2u);
}

TEST_F(AccountsPanelTest, AFailedMoveOffersARetryAndALineForTheSupport) {
    ClientSlot& slot = Enter("Selvora");
    EXPECT_FALSE(Shown("ZoneTransitionStatus"));
    // No scene is registered under this name, which makes the move fail. The connection survives,
    // as the copied line shows with connected=True.
    ZoMultiClient::ChangeZone(*slot.Bridge, "World_Later");
    Frames(3);
    EXPECT_EQ(TextOf("ZoneTransitionStatus"), "Harita yüklenemedi");
    Tap("CopyZoneDiagnostics");
    EXPECT_THAT(device.Clipboard(),
                StartsWith("slot=1 name=Selvora scene=World_Later suspended=True busy=False queue=0 "
                           "connected=True reconnecting=False message=Harita hazırlanamadı"));
    // Now that the scene exists the retry can begin, and the text changes from "map could not be
    // loaded" to "map transition".
    Scenes::Register("World_Later", [] {});
    Tap("RetryZone");
    EXPECT_EQ(TextOf("ZoneTransitionStatus"), "Harita geçişi");
}

TEST_F(AccountsPanelTest, AClientInTheBackThatCannotMoveIsTheOneToClose) {
    ClientSlot& first = Enter("Selvora");
    ClientSlot& second = EnterBeside("Marisk");
    ZoMultiClient::ChangeZone(*first.Bridge, "World_Later");
    Frames(3);
    // The client in front is still playable, so only the failed one behind it is offered for
    // closing. Here a single tap is enough.
    EXPECT_FALSE(Shown("Accounts"));
    Tap("CloseZoneAccount");
    Frames(2);
    ASSERT_EQ(clients->Slots().size(), 1u);
    EXPECT_EQ(clients->Foreground(), &second);
    EXPECT_FALSE(Shown("ZoneTransitionStatus"));

    // With nothing to see in front, the panel has to be found elsewhere.
    ZoMultiClient::ChangeZone(*second.Bridge, "World_Later");
    Frames(3);
    EXPECT_TRUE(Shown("Accounts"));
}

TEST_F(AccountsPanelTest, TheCardsShowEachClientsOwnView) {
    TestScreen screen(1280, 720);
    Device::Use(&device);
    Drawing::Start();
    StartCanvases();  // over the worlds
    auto paint = [](ClientSlot& slot, const Color& color) {
        // Each world is cleared to one flat colour, so a single pixel tells whose view a card
        // shows.
        auto* camera = slot.InScene()->InWorld().Find<Camera>();
        camera->clear = ClearTo::Color;
        camera->background = color;
    };
    const Color red{0.8f, 0, 0, 1}, green{0, 0.8f, 0, 1};
    paint(Enter("Selvora"), red);
    paint(EnterBeside("Marisk"), green);
    ZoMultiClient::ToggleAccounts();
    Frames(3);
    screen.Save("accounts");
    EXPECT_THAT(screen.At(640 - 370, 360 + 27), IsColor(red));
    EXPECT_THAT(screen.At(640, 360 + 27), IsColor(green));
    // Beside the cards the client in front shines through dimmed: 0.8 * 0.55 = 0.44 of green.
    EXPECT_THAT(screen.At(5, 5), IsColor(green * Color(0.55f, 0.55f, 0.55f, 1)));
}

}  // namespace
