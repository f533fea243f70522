/*
 * Drives several clients through logging in, switching, closing and changing zones. ZoMultiClient
 * keeps a slot for each client, with one in front, and swaps GameSession::Current along with it. A
 * zone change is asked for through the client's bridge and carried out over the following frames,
 * so the tests step frames before they look. A client that moves is suspended until its new world
 * is ready, while its connection stays open. A Foreground of null means that the login page is in
 * front.
 */
#include "core/multi_client.h"
#include "session/self/zones.h"

#include "tests/core/clients_rig.h"

using namespace ZoMobile;
using testing::Contains;
using testing::ElementsAre;
using testing::Not;
using testing::UnorderedElementsAre;

namespace {

class MultiClientTest : public ClientsTest {};

TEST_F(MultiClientTest, AWorldWithItsSessionBecomesTheClientInFront) {
    ClientSlot& slot = Enter("Selvora");
    EXPECT_EQ(clients->Foreground(), &slot);
    EXPECT_EQ(slot.Number, 1);
    EXPECT_FALSE(clients->Busy());
    EXPECT_THAT(SceneNames(), ElementsAre("World_Other"));
    EXPECT_TRUE(slot.InScene()->InWorld().TakesInput());
    EXPECT_EQ(GameSession::Current().CharacterName, "Selvora");
    EXPECT_EQ(ZoMultiClient::For(*slot.Bridge), &slot);
    // Its first frame may register it again.
    ZoMultiClient::RegisterWorld(*slot.Bridge);
    // Registering a bridge that already has a slot adds no second one.
    EXPECT_EQ(clients->Slots().size(), 1u);
}

TEST_F(MultiClientTest, AnotherAccountJoinsWhileTheFirstStaysConnectedUnseen) {
    ClientSlot& first = Enter("Selvora");
    clients->AddAccount();
    // Busy as long as the login page is open for another account.
    EXPECT_TRUE(clients->Busy());
    Frames(3);
    EXPECT_THAT(SceneNames(), UnorderedElementsAre("World_Other", "Login"));
    EXPECT_FALSE(first.InScene()->InWorld().Shown());
    // The login page starts without a session, although the first client still has its own.
    EXPECT_FALSE(GameSession::Current().ActiveSession());
    EXPECT_EQ(clients->Foreground(), nullptr);

    ClientSlot& second = Enter("Marisk");  // the same zone, but a world of its own
    EXPECT_EQ(clients->Foreground(), &second);
    EXPECT_EQ(second.Number, 2);
    EXPECT_THAT(SceneNames(), ElementsAre("World_Other", "World_Other"));
    EXPECT_EQ(first.Name(), "Selvora");
    int pumped = BridgeOf(first).pumped;
    Frames(2);
    // One pump for each frame even out of sight; without it the hidden client's connection would
    // not be served.
    EXPECT_EQ(BridgeOf(first).pumped, pumped + 2);
    EXPECT_TRUE(first.Session->GameConnectionActive());

    // Switching hands over sight, sound, input and the current session together.
    clients->Select(&first);
    EXPECT_TRUE(first.InScene()->InWorld().Shown());
    EXPECT_TRUE(first.InScene()->InWorld().Heard());
    EXPECT_FALSE(second.InScene()->InWorld().Shown());
    EXPECT_FALSE(second.InScene()->InWorld().TakesInput());
    EXPECT_EQ(GameSession::Current().CharacterName, "Selvora");
}

TEST_F(MultiClientTest, NumbersAreReusedAndAFourthClientIsRefused) {
    ClientSlot& first = Enter("Selvora");
    EnterBeside("Marisk");
    ClientSlot& third = EnterBeside("Torven");
    EXPECT_EQ(third.Number, 3);
    clients->AddAccount();
    // With three clients open the request is dropped and no login page opens.
    EXPECT_FALSE(clients->Busy());

    // Accounts are compared without regard to case or outer spaces. The character's name alone is
    // not the account, which Enter makes by adding "-account".
    EXPECT_TRUE(ZoMultiClient::AccountAlreadyOpen("  SELVORA-account "));
    EXPECT_FALSE(ZoMultiClient::AccountAlreadyOpen("Selvora"));
    clients->Close(&first);
    Frame();
    EXPECT_FALSE(ZoMultiClient::AccountAlreadyOpen("Selvora-account"));
    EXPECT_EQ(clients->Foreground(), &third);
    // Closing the first client freed number 1, which is given out again before 4 would be.
    EXPECT_EQ(EnterBeside("Ilvane").Number, 1);
}

TEST_F(MultiClientTest, ClosingGoesToTheNextClientAndAtLastToTheLogin) {
    ClientSlot& first = Enter("Selvora");
    // The session is kept by itself, as its slot goes away when the client is closed.
    Ref<TarrowOnlineSession> session = EnterBeside("Marisk").Session;
    ZoMultiClient::CloseForeground();
    Frame();
    EXPECT_FALSE(session->GameConnectionActive());
    EXPECT_EQ(clients->Foreground(), &first);
    EXPECT_TRUE(first.InScene()->InWorld().Shown());
    EXPECT_THAT(SceneNames(), ElementsAre("World_Other"));

    ZoMultiClient::CloseForeground();
    // With no client left the login scene has to load, which takes more than the single frame of a
    // switch.
    Frames(3);
    EXPECT_TRUE(clients->Slots().empty());
    EXPECT_FALSE(clients->Busy());
    EXPECT_THAT(SceneNames(), ElementsAre("Login"));
    EXPECT_FALSE(GameSession::Current().ActiveSession());
}

// The client in the back must be ended as well as the one in front.
TEST_F(MultiClientTest, QuittingEndsEverySession) {
    Ref<TarrowOnlineSession> first = Enter("Selvora").Session, second = EnterBeside("Marisk").Session;
    FrameLoop::Quit();
    EXPECT_FALSE(first->GameConnectionActive());
    EXPECT_FALSE(second->GameConnectionActive());
}

// ---- Zone changes

TEST_F(MultiClientTest, AClientInTheBackMovesAndThePlayersOwnComesBack) {
    ClientSlot& first = Enter("Selvora");
    ClientSlot& second = EnterBeside("Marisk");
    // The reference turns empty once the scene is unloaded, which shows below that the old world
    // is gone.
    Ref<Scene> old = first.InScene();
    // Empties the list, so that what is counted next comes from the moves alone.
    Got("Selvora");
    EXPECT_TRUE(ZoMultiClient::ChangeZone(*first.Bridge, "World_First"));
    // Asking again for the same zone is accepted and answered to the server again, but one world
    // is left at the end.
    EXPECT_TRUE(ZoMultiClient::ChangeZone(*first.Bridge, "World_First"));
    EXPECT_THAT(Got("Selvora"), ElementsAre(WizZoneChange, WizZoneChange));
    Frame();
    // The moving client is brought to the front for the load, so that its world is created under
    // its own session. Played still names the client the player had chosen, and that one returns
    // to the front afterwards.
    EXPECT_EQ(clients->Foreground(), &first);
    EXPECT_EQ(clients->Played(), &second);
    EXPECT_TRUE(first.Suspended);
    Frames(4);
    EXPECT_FALSE(first.Suspended);
    EXPECT_FALSE(clients->Zones().Active());
    EXPECT_FALSE(old);
    EXPECT_EQ(first.WorldName(), "World_First");
    EXPECT_EQ(BridgeOf(first).bornAs, "Selvora");
    EXPECT_EQ(clients->Foreground(), &second);
    EXPECT_FALSE(first.InScene()->InWorld().Shown());
    EXPECT_TRUE(first.Session->GameConnectionActive());
}

// After one frame the old world still exists but must have let go of the session. Its listeners
// have to hear of the change before they stop running; otherwise the follower would still hold the
// session.
TEST_F(MultiClientTest, TheOldWorldStopsFollowingTheSessionAtOnce) {
    struct Follower final : Component {
        Ref<TarrowOnlineSession> session;
        void OnCreated() override {
            session = GameSession::Current().ActiveSession();
            Listen(GameSession::OnActiveSessionChanged,
                   [this] { session = GameSession::Current().ActiveSession(); });
        }
    };
    ClientSlot& slot = Enter("Selvora");
    Ref<Follower> follower;
    {
        // Objects are made in the world in scope, so this puts the follower into the client's own
        // world.
        World::Scope scope(slot.InScene()->InWorld());
        follower = &SceneObject::Make("Window").Add<Follower>();
    }
    EXPECT_TRUE(follower->session);
    ZoMultiClient::ChangeZone(*slot.Bridge, "World_First");
    Frame();
    ASSERT_TRUE(follower);
    EXPECT_FALSE(follower->session);
    EXPECT_FALSE(follower->Running());
}

TEST_F(MultiClientTest, AWorldThatIsNeverReadyFailsAndLeavesNothingBehindAfterTheRetry) {
    ClientSlot& slot = Enter("Selvora");
    TestBridge::ready = false;
    ZoMultiClient::ChangeZone(*slot.Bridge, "World_First");
    Frames(10);
    EXPECT_TRUE(clients->Zones().Active());
    FrameLoop::Pause(false);
    // The long frame after the return stands for the time away and must not count as waiting.
    // Without its 13 s the world has been awaited for at most 1 + 3 = 4 s, too short to fail; 12 s
    // more make at most 16 s, and then the move fails.
    Frames(1, 13);
    Frames(1, 3);
    EXPECT_FALSE(clients->Zones().CanRetry()) << "nothing can load while the app rests";
    Frames(1, 12);
    EXPECT_TRUE(clients->Zones().CanRetry());
    // A failed move keeps the client suspended and connected, so that Retry can go on from there.
    EXPECT_TRUE(slot.Suspended);
    EXPECT_THAT(clients->Message, testing::HasSubstr("World_First"));
    EXPECT_TRUE(slot.Session->GameConnectionActive());

    TestBridge::ready = true;
    clients->Zones().Retry();
    Frames(5);
    EXPECT_FALSE(slot.Suspended);
    // Neither the old world nor the one that was not ready in time may remain beside the new one.
    EXPECT_THAT(SceneNames(), ElementsAre("World_First"));
    EXPECT_EQ(clients->Foreground(), &slot);
}

TEST_F(MultiClientTest, ClosingAClientAfterAFailedMoveUnloadsAllItsWorlds) {
    ClientSlot& slot = Enter("Selvora");
    EnterBeside("Marisk", "World_Third");
    TestBridge::ready = false;
    ZoMultiClient::ChangeZone(*slot.Bridge, "World_First");
    Frames(10);
    // Two frames of 8 s, on top of the first second, take the wait past its limit. The old world
    // and the unready one are then both loaded, and closing must unload both.
    Frames(2, 8);
    clients->Close(&slot);
    Frame();
    EXPECT_THAT(SceneNames(), ElementsAre("World_Third"));
    EXPECT_EQ(clients->Message, "");
}

TEST_F(MultiClientTest, AMissingSceneIsToldAndCanBeRetried) {
    ClientSlot& slot = Enter("Selvora");
    std::vector<std::string> told;
    auto listening = ZoSceneLoader::OnFailed.Subscribe([&](const std::string& why) { told.push_back(why); });
    ZoMultiClient::ChangeZone(*slot.Bridge, "World_Nowhere");
    Frames(2);
    listening.End();
    // The loader names the missing scene first; the zone change then tells the player what to do.
    EXPECT_THAT(told, ElementsAre("Harita paketi hazır değil: World_Nowhere",
                                  "Harita hazırlanamadı. Hesaplar panelinden tekrar deneyin."));
    EXPECT_TRUE(clients->Zones().CanRetry());

    Scenes::Register("World_Arena_Zone48", [] { SceneObject::Make("Bridge").Add<TestBridge>(); });
    // The server moves the character between the failure and the retry. Retry takes the zone from
    // the session, not the scene that was asked for first.
    slot.Session->Zones().PlaceAt(48, {120, 5, 120});
    clients->Zones().Retry();
    Frames(3);
    EXPECT_EQ(slot.WorldName(), "World_Arena_Zone48") << "where the server has taken it since";
}

TEST_F(MultiClientTest, TheLoginKeepsItsScreenAndItsSessionWhileAnotherClientMoves) {
    ClientSlot& first = Enter("Selvora");
    clients->AddAccount();
    Frames(3);
    auto session = MakeAsset<TarrowOnlineSession>();
    GameSession::Current().SetActiveSession(session);
    bool announced = false;
    // This event would put a loading screen over the login page, so it must stay silent for a
    // client in the back.
    Subscription listening = ZoSceneLoader::OnWorldLoading.Subscribe([&](const auto&) { announced = true; });
    ZoMultiClient::ChangeZone(*first.Bridge, "World_First");
    Frames(5);
    listening.End();
    EXPECT_FALSE(announced);
    EXPECT_EQ(first.WorldName(), "World_First");
    EXPECT_FALSE(first.Suspended);
    EXPECT_EQ(BridgeOf(first).bornAs, "Selvora");
    EXPECT_EQ(clients->Foreground(), nullptr);
    // The move makes the first client's session current for a while; the one of the login page
    // must be put back.
    EXPECT_EQ(GameSession::Current().ActiveSession(), session);
}

// Two scenes of the same name load at the same time, so the name cannot tell whose world has
// arrived. Who was current when each bridge was created shows that they were not mixed up.
TEST_F(MultiClientTest, WorldsThatComeAtOnceKeepTheirClients) {
    ClientSlot& first = Enter("Selvora");
    clients->AddAccount();
    Frames(3);
    ZoMultiClient::ChangeZone(*first.Bridge, "World_First");
    Frame();
    ClientSlot& second = Enter("Marisk", "World_First");
    Frames(5);
    EXPECT_EQ(BridgeOf(first).bornAs, "Selvora");
    EXPECT_EQ(BridgeOf(second).bornAs, "Marisk");
    EXPECT_EQ(clients->Foreground(), &second);
}

TEST_F(MultiClientTest, AClientEndsWhereTheServerTookItLast) {
    ClientSlot& slot = Enter("Selvora");
    // Holds the moves back until EndLoginWorld, so that three of them pile up for one client. The
    // last one wins, even though it names the same scene as the first.
    ZoMultiClient::BeginLoginWorld();
    for (const char* scene : {"World_First", "World_Third", "World_First"})
        ZoMultiClient::ChangeZone(*slot.Bridge, scene);
    ZoMultiClient::EndLoginWorld();
    Frames(12);
    EXPECT_THAT(SceneNames(), ElementsAre("World_First"));

    // The new world hears of the next moves before its own is over.
    TestBridge::ready = false;
    ZoMultiClient::ChangeZone(*slot.Bridge, "World_Third");
    Frames(5);
    // World_Third is loading or waiting to be ready when the server sends the client away and back
    // again. One copy of it must remain, and the client must not stay suspended.
    ZoMultiClient::ChangeZone(*slot.Bridge, "World_Other");
    ZoMultiClient::ChangeZone(*slot.Bridge, "World_Third");
    TestBridge::ready = true;
    Frames(12);
    EXPECT_THAT(SceneNames(), ElementsAre("World_Third"));
    EXPECT_FALSE(slot.Suspended);
}

TEST_F(MultiClientTest, AMoveWaitsForTheLoginsWorldAndGoesWithItsClient) {
    ClientSlot& first = Enter("Selvora");
    ClientSlot& second = EnterBeside("Marisk");
    ZoMultiClient::BeginLoginWorld();
    ZoMultiClient::ChangeZone(*first.Bridge, "World_First");
    ZoMultiClient::ChangeZone(*second.Bridge, "World_Third");
    Frames(3);
    // Three frames have passed, but the login's world has the right of way.
    EXPECT_EQ(first.WorldName(), "World_Other");
    ZoMultiClient::EndLoginWorld();
    // Closing the client drops its waiting move; the other client's move still takes place.
    clients->Close(&first);
    Frames(6);
    EXPECT_THAT(SceneNames(), ElementsAre("World_Third"));
}

}  // namespace
