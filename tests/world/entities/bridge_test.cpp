/*
 * Checks the tie between a session and its world: where the server puts the character, and what
 * the server hears when the character moves, turns, stops or changes zone. The fixture registers a
 * small scene and loads it with the session already active, then clears the packets sent on entry.
 * Tests move the actor by hand, step frames and read the packets, and each reading empties the
 * list, so one check does not see the packets of the one before. Others cover effects, names and
 * the overlay.
 */
#include "actors/character_stats.h"
#include "core/multi_client.h"
#include "engine/canvas/elements.h"
#include "engine/platform/device.h"
#include "net/byte_buffer.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "tests/world/entities/world_rig.h"
#include "ui/hud_parts.h"
#include "ui/ui_canvas.h"
#include "world/entities/plates/plate_sources.h"
#include "world/entities/players/player_appearance.h"
#include "world/entities/session_bridge.h"

namespace ZoMobile {

/// A world that ties itself to the session, with a character that the test moves.
struct BridgeTest : CharacterTest {
    BridgeTest() {
        FrameLoop::Reset();
        StartCanvases();
        ZoMultiClient::Ensure();
        // A static hook, so the destructor has to clear it. It must be set before the scene loads,
        // as the character is furnished on the way in.
        PlayerAppearance::FurnishLocalPlayer = [](SceneObject& actor) { actor.GetOrAdd<StandingPlayer>(); };
        Scenes::Register("World_Havelmere_Mobile", [] {
            SceneObject& ground = SceneObject::Make("Ground");
            ground.Add<WorldTerrainMarker>();
            // Flat ground at height 4, from 0 to 1000 on both axes; characters placed on it end up
            // at 4.03.
            ground.Add<MeshCollider>().SetMesh(CollisionMesh::Make(
                {{0, 4, 0}, {0, 4, 1000}, {1000, 4, 1000}, {1000, 4, 0}}, {0, 1, 2, 0, 2, 3}));
            SceneObject& client = SceneObject::Make("Client");
            client.Add<NetworkWorldSync>();
            client.Add<OnlineSessionBridge>();
        });
        GameSession::Current().SetActiveSession(&*rig);
        world = &Scenes::Load("World_Havelmere_Mobile");
        Frames(2);
        // Drops what was sent while entering, so that a test finds only its own packets.
        rig.Sent();
    }
    ~BridgeTest() override {
        PlayerAppearance::FurnishLocalPlayer = nullptr;
        FrameLoop::Reset();
        GameSession::Current().SetActiveSession(nullptr);
    }
    // Ten frames of the usual length are half a second.
    void Frames(int count, double seconds = 0.05) {
        while (count--) {
            rig.clock.Pass(seconds);
            FrameLoop::Step();
        }
    }
    LocalPlayer& Player() const { return *world->InWorld().Find<LocalPlayer>(); }
    SceneObject& Actor() const { return Player().Owner(); }
    /// What the server heard of the character's steps: where from and to, in metres.
    std::vector<std::string> Steps() {
        std::vector<std::string> steps;
        // Takes all packets out, so those of other kinds are lost to later checks.
        for (const WirePacket& packet : rig.Sent()) {
            if (packet.opcode != WizMove) continue;
            auto at = [&](std::size_t place) {
                // The wire holds tenths of a metre: 1030 gives "103". Only the first coordinate is
                // read, so a way along z would not show.
                return std::to_string(ReadAt<u16>(packet.payload, place) / 10);
            };
            steps.push_back(at(9) + " " + at(0));
        }
        return steps;
    }
    Ref<Scene> world;
};

TEST_F(BridgeTest, TheCharacterStandsWhereTheServerPutIt) {
    EXPECT_EQ(Actor().Position(), Vec3(100, 4.03f, 200));
    EXPECT_EQ(Actor().Get<CharacterStats>()->CurrentHP(), 1000);
    EXPECT_EQ(Actor().Get<CharacterStats>()->DisplayName(), "Selvora");
    EXPECT_TRUE(GameSession::Current().IsOnlineConfirmed);
    EXPECT_TRUE(ZoMultiClient::For(&*rig)->Bridge->WorldReady());
}

TEST_F(BridgeTest, WhatWasPlayedOnTheCharacterWhileItsWorldLoadedIsSeen) {
    const OneBoard effect(490001);
    // Lies one above the notices and hangs on a persistent object, so it outlasts the change of
    // scene.
    Canvas& loading = Canvas::Make("Loading", ZoUiCanvas::Notices + 1);
    loading.Owner().SetParent(&Scenes::MakePersistent("Screen"));
    AddImage(loading, "Picture", Place::Fill());
    const auto framesSeen = [this] {
        int frames = 0;
        // Watches for 1.5 s and counts the frames in which the effect's object exists.
        for (int i = 0; i < 30; ++i) {
            Frames(1);
            frames += world->InWorld().FindNamed("ZO_FX_490001_2") != nullptr;
        }
        return frames;
    };
    // Comes before the new world is loaded, so it has to be kept for the character that will stand
    // there.
    rig.Receive(WizEffect, u16(321), u32(490001));
    world = &Scenes::Load("World_Havelmere_Mobile");
    EXPECT_EQ(framesSeen(), 0) << "the loading screen would hide it";
    rig.Receive(WizEffect, u16(321), u32(490001));
    EXPECT_EQ(framesSeen(), 0) << "nor is one seen that comes when the character stands there";
    // With the picture gone the kept effect may play; the last check shows that it does not start
    // over.
    loading.Owner().Destroy();
    EXPECT_GT(framesSeen(), 0);
    EXPECT_EQ(framesSeen(), 0) << "once is enough";
}

TEST_F(BridgeTest, TheServerLearnsOfEveryStepAndOfTheStop) {
    Actor().SetPosition({103, 4, 200});
    Frames(2);
    Actor().SetPosition({105, 4, 200});
    Frames(10);
    // Each report starts where the last one ended. The stop is a report of its own, with the same
    // place twice.
    EXPECT_THAT(Steps(), ElementsAre("100 103", "103 105", "105 105"));

    // 1.5 cm is too little to report. The next move is as small, but the distance counts from the
    // last reported place, and 3 cm is enough.
    Actor().SetPosition({105.015f, 4, 200});
    Frames(3);
    EXPECT_THAT(Steps(), IsEmpty());
    Actor().SetPosition({105.03f, 4, 200});
    Frames(3);
    EXPECT_EQ(Steps().size(), 1u) << "a creep adds up";
}

TEST_F(BridgeTest, WhoComesLaterSeesItLookWhereItDoes) {
    const auto told = [&] {
        std::vector<int> degrees;
        for (const WirePacket& packet : rig.Sent())
            if (packet.opcode == WizRotate)
                degrees.push_back(RoundToInt(DegreesFromWire(ReadAt<std::int16_t>(packet.payload, 0))));
        return degrees;
    };
    auto& bridge = *world->InWorld().Find<OnlineSessionBridge>();
    Actor().SetRotation(FromEuler({0, 90, 0}));
    // No frame runs between here and the check, so entering the world must itself send the
    // direction.
    rig->SetStage(SessionStage::Reconnecting);
    rig->SetStage(SessionStage::InWorld);
    EXPECT_THAT(told(), ElementsAre(90)) << "a world entered anew";

    Actor().SetPosition({103, 4, 200});
    Frames(3);
    EXPECT_THAT(told(), IsEmpty()) << "its steps tell";
    Actor().SetRotation(FromEuler({0, 45, 0}));
    Frames(10);
    EXPECT_THAT(told(), ElementsAre(45));

    Actor().SetPosition({105, 4, 200});
    // Called twice, but the direction is told once.
    bridge.StopMovementForAction();
    bridge.StopMovementForAction();
    Frames(10);
    EXPECT_THAT(told(), ElementsAre(45)) << "an action ends a walk too";
}

TEST_F(BridgeTest, PlacedByTheServerItReportsNoWay) {
    rig->Zones().Relocate({300, 4, 300});
    EXPECT_EQ(Actor().Position(), Vec3(300, 4.03f, 300));
    // The target is in the zone the character is already in. It is moved at once, and the server
    // gets only the confirmation.
    rig->Zones().PlaceAt(21, {500, 4, 500});
    rig->Zones().OnZoneTeleport(21);
    EXPECT_EQ(Actor().Position(), Vec3(500, 4.03f, 500));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizZoneChange, u8(1))));
    Frames(5);
    EXPECT_THAT(Steps(), IsEmpty());

    Actor().SetPosition({502, 4, 500});
    Frames(2);
    // Had the bridge kept its last place, the next report would run from 502 to 300, as if the
    // character had walked there.
    rig->Zones().Relocate({300, 4, 300});
    Frames(10);
    EXPECT_THAT(Steps(), ElementsAre("500 502", "300 300")) << "it stands where it was put";
}

TEST_F(BridgeTest, AWorldThatMakesWayReportsNoPlaceInTheNext) {
    auto& bridge = *world->InWorld().Find<OnlineSessionBridge>();
    bridge.StopMovementForAction();
    // While the world is in use, a stop is reported even by a character that has not moved.
    EXPECT_THAT(Steps(), ElementsAre("100 100"));
    bridge.PrepareRetainedZoneUnload();
    bridge.StopMovementForAction();
    EXPECT_THAT(Steps(), IsEmpty());
}

TEST_F(BridgeTest, AZoneWithoutASceneKeepsTheWorld) {
    // Zone 5 has no scene registered here, so the warp fails with a message and the old world
    // stays loaded.
    Heard failures(rig->Zones().OnWarpFailed);
    rig->Zones().OnZoneTeleport(5);
    EXPECT_THAT(failures.Take(), ElementsAre("Zone 5 haritasi mobilde henuz yok."));
    Frames(3);
    EXPECT_TRUE(world && world->Loaded());
}

TEST_F(BridgeTest, TheScreenStaysOnUntilTheLastClientCloses) {
    EXPECT_TRUE(Device::Current().KeptAwake());
    ZoMultiClient::CloseForeground();
    Frames(3);
    // The Ref turns false because closing the last client unloads its world.
    EXPECT_FALSE(world);
    EXPECT_FALSE(Device::Current().KeptAwake());
}

TEST_F(BridgeTest, WithoutAConnectionItStaysWhereItIs) {
    // Losing the connection locks the character at once, without a frame, and coming back unlocks
    // it.
    rig->SetStage(SessionStage::Reconnecting);
    EXPECT_TRUE(Player().MovementLocked);
    EXPECT_FALSE(GameSession::Current().IsOnlineConfirmed);
    rig->SetStage(SessionStage::InWorld);
    EXPECT_FALSE(Player().MovementLocked);
}

TEST_F(BridgeTest, NamesCarryWhatTheSessionOfTheirOwnClientKnows) {
    World::Scope scope(world->InWorld());
    rig.Receive(WizAchieve, u8(64), u8(2), u8(1), u16(1), u16(7), GameText{"Hero"}, ByteSpan(Bytes(18)));
    rig.Receive(Varlock, u8(0xD1), u8(15), u16(321), GameText{"Captain"});
    EXPECT_EQ(ResolveTitleName(7), "Hero");
    EXPECT_EQ(ResolveMilitaryRank(321), "Captain");
    rig->Zones().PlaceAt(31, {100, 4, 200});
    EXPECT_EQ(ResolveTitleName(7), "") << "no titles there";

    SessionRig other;
    GameSession::Current().SetActiveSession(&*other);
    // The lookup takes only the number, so the answer depends on which session is active.
    EXPECT_EQ(ResolveMilitaryRank(321), "") << "somebody else has that number on another server";
    // Must come before the other session dies at the end of the test, or the client would keep a
    // pointer to it.
    GameSession::Current().SetActiveSession(&*rig);
}

TEST_F(BridgeTest, TheOverlayTellsOfTheConnectionAndOfRealPlayers) {
    struct Hud final : HudHost {};
    World::Scope scope(world->InWorld());
    Canvas& canvas = Canvas::Make("HUD", 0);
    AddElement(canvas, "HUD", Place::Fill()).Owner().Add<Hud>();
    auto text = [&](const char* name) { return canvas.Owner().FindBelow(name)->Get<Label>()->Text(); };
    world->InWorld().Find<OnlineSessionBridge>()->CreateDiagnosticText();
    // Distances are flat and counted from here. Player 7 is 10 to the west and 1 to the north,
    // about 10 m. Player 8 is 3 east and 4 north, so 5 m and nearest to north, although it is 46 m
    // higher. The nearer one is listed last, so the list is not sorted by distance.
    Player().PlaceAt({100, 4, 100});
    Frames(1);
    EXPECT_EQ(text("NearbyPlayers"), "Yakindaki oyuncu yok");

    for (const auto& info :
         {WorldTest::Player(7, {90, 4, 101}), WorldTest::Player(8, {103, 50, 104}), WorldTest::Player(5000)})
        rig.Receive(WizUserInout, u8(1), u8(0), info.UserId, Realm::PlayerRecord(info).View());
    // More than half a second, in which the text is renewed. Number 5000 counts as a bot and is
    // left out of the list.
    Frames(11);
    EXPECT_EQ(text("NearbyPlayers"), "Yakindaki oyuncular (K/G/D/B)\nPlayer7  10m B\nPlayer8  5m K");
    EXPECT_THAT(text("OnlineDiagnostics"),
                testing::AllOf(testing::StartsWith("GameServer: bagli  InWorld\n"),
                               testing::EndsWith("\nGercek oyuncu: 2  Bot: 1  NPC: 0")));
}

}  // namespace ZoMobile
