/*
 * Checks how a target is chosen, kept and attacked, and how resting and death hold the character.
 * Taps and keys go in through Input::Push or the selector is called directly, and the results are
 * read from the selector, the walker and the packets that the rig collects. Since rig.Sent and
 * Acts empty their lists when read, several tests call them just to discard what the preparation
 * sent. One frame is 0.02 seconds, so 50 frames make a second.
 */
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "control/targets/line_of_sight.h"
#include "control/walking/sit_controller.h"
#include "session/nearby/nearby.h"
#include "session/self/self.h"
#include "tests/control/fight_rig.h"
#include "world/entities/session_bridge.h"
#include "world/objects/castle_gates.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

struct TargetTest : FightTest {
    Vec2 On(const NetworkTarget& target) const {
        return Vec2(camera->ToScreen(target.Owner().Position() + Vec3(0, target.AimHeight(), 0)));
    }
    // The finger stays down for the given number of frames: 2 make a tap, 40 are too long for one,
    // and with 0 press and release fall into the same frame.
    void Tap(Vec2 pixel, int frames = 2) {
        Input::Push({.kind = InputEvent::Kind::PointerDown, .pointer = 0, .position = pixel});
        Frames(frames);
        Input::Push({.kind = InputEvent::Kind::PointerUp, .pointer = 0, .position = pixel});
        Frames(1);
    }
    // Changes the nation and lets the session handle a zone ability packet; before this the player
    // counts as a friend.
    void MakeEnemy(NetworkTarget& target) {
        target.Nation = 2;
        rig->Self().HandleZoneAbility(Packet(0, u8(1), u8(1), u8(1), u8(0), u16(0)).payload);
    }
    std::vector<std::string> Changes() {
        // Empties the list, so each call reports what changed since the one before.
        auto names = std::exchange(changes, {});
        return names;
    }
    // Declared before the subscription, so it exists before the callback can fill it and is
    // destroyed after it.
    std::vector<std::string> changes;
    Subscription changed = selector->OnTargetChanged.Subscribe(
        [this](IDamageable* target) { changes.push_back(target ? target->DisplayName() : "nobody"); });
};

TEST_F(TargetTest, ATapSelectsAndATapElsewhereLetsGo) {
    NetworkTarget& wolf = Add(Monster(10, {103, 10, 106}));
    int again = 0;
    selector->OnTargetRetapped.Subscribe([&](IDamageable*) { ++again; });
    Tap(On(wolf));
    EXPECT_EQ(selector->CurrentTarget(), &wolf);
    EXPECT_THAT(Changes(), ElementsAre("Wolf"));
    // A second tap on the same target is an event of its own and no change of target.
    Tap(On(wolf));
    EXPECT_EQ(again, 1);
    EXPECT_THAT(Changes(), IsEmpty());
    Tap(On(wolf) + Vec2(300, 0), 40);  // too long for a tap
    EXPECT_TRUE(selector->CurrentTarget());
    Tap(On(wolf) + Vec2(300, 0));
    EXPECT_THAT(Changes(), ElementsAre("nobody"));
    Tap(On(wolf) + Vec2(300, 0));
    EXPECT_THAT(Changes(), IsEmpty());

    AddImage(Canvas::Make("HUD", 0), "Window", Place::Fill(), {.touch = true});
    Tap(On(wolf));
    EXPECT_FALSE(selector->CurrentTarget()) << "a window lies over it";
}

TEST_F(TargetTest, AQuickTapOnAButtonIsNoneOnTheWorldThatItUncovers) {
    NetworkTarget& wolf = Add(Monster(10, {103, 10, 106}));
    Tap(On(wolf));
    for (bool destroys : {false, true}) {
        SceneObject& window = AddImage(Canvas::Make("HUD", 0), "Window", Place::Fill(), {}).Owner();
        AddButton(window, "Close", Place::Fill(), {.touch = true}, [&window, destroys] {
            if (destroys)
                window.Destroy();
            else
                window.SetActive(false);
        });
        // The button removes the window during this very tap, so by the end nothing covers the
        // pixel any more. If the world took the tap as well, it would hit empty ground and let the
        // wolf go.
        Tap({5, 5}, 0);
        EXPECT_FALSE(CanvasInput::Covers({5, 5}));
        EXPECT_EQ(selector->CurrentTarget(), &wolf);
    }
}

TEST_F(TargetTest, ATapOnAnNpcTalksToIt) {
    NpcSpawnInfo info = Monster(10, {100, 10, 104});
    info.Kind = 2;
    info.NpcType = 15;
    NetworkTarget& smith = Add(info);
    ASSERT_FALSE(smith.IsMonster);
    rig.Sent();
    Tap(On(smith));
    const auto sent = rig.Sent();
    EXPECT_TRUE(std::any_of(sent.begin(), sent.end(),
                            [](const WirePacket& packet) { return packet.opcode == WizNpcEvent; }));
}

TEST_F(TargetTest, ATapOnTheCastleAttacksItsGateAndPullsItsLever) {
    // The gate itself stands far off at z 60. What gets tapped is the part at (103, 11, 106),
    // which leads to it through Target.
    NpcSpawnInfo info = Monster(10, {100, 10, 60});
    info.Kind = 2;
    info.NpcType = NetworkTarget::Gate;
    NetworkTarget& gate = Add(info);
    SceneObject& seen = SceneObject::Make("CastleGate");
    seen.SetPosition({103, 11, 106});
    seen.Add<BoxCollider>().Set({0, 0, 0}, {2, 2, 2});
    auto& part = seen.Add<ZoCswMapObject>();
    part.EventId = 601;
    part.Target = &gate;
    const Vec2 pixel(camera->ToScreen(seen.Position()));
    auto asks = [&] {
        std::vector<WirePacket> sent = rig.Sent();
        // Selecting turns the character, so the turns are taken out to leave what was asked of the
        // server.
        std::erase_if(sent, [](const WirePacket& packet) { return packet.opcode == WizRotate; });
        return sent;
    };
    asks();
    Tap(pixel);
    EXPECT_EQ(selector->CurrentTarget(), &gate);
    EXPECT_THAT(asks(), IsEmpty()) << "it has nothing to say";
    selector->SetTarget(nullptr);
    // As a lever the same part selects nothing and sends its event 601 with the gate's id 10.
    part.IsLever = true;
    Tap(pixel);
    EXPECT_FALSE(selector->CurrentTarget());
    EXPECT_THAT(asks(), ElementsAre(Packet(WizObjectEvent, u16(601), u16(10))));
}

TEST_F(TargetTest, TheNearestEnemyIsAPlayerIfThereIsOne) {
    NetworkTarget& wolf = Add(Monster(10, {100, 10, 103}));
    NetworkTarget& rival = Add(Player(9, {100, 10, 125}));
    Add(Monster(11, {100, 10, 60}));  // 40 m away, behind the camera
    // The wolf is 3 metres away and the rival 25. An enemy player goes before the nearer monster,
    // while a friend or comrade does not count.
    selector->SelectNearestEnemy();
    EXPECT_EQ(selector->CurrentTarget(), &wolf) << "the player is a friend";
    MakeEnemy(rival);
    selector->SelectNearestEnemy();
    EXPECT_EQ(selector->CurrentTarget(), &rival);
    rig.Receive(WizParty, u8(3), u16(9), u8(1), GameText{"Rival"}, u16(1000), u16(900), u8(60), u16(101),
                u16(100), u16(100), u8(1));
    selector->SetTarget(nullptr);
    selector->SelectNearestEnemy();
    EXPECT_EQ(selector->CurrentTarget(), &wolf) << "now it is a comrade";
    wolf.Dead = true;
    // The search finds nobody, as the other monster is 40 metres away, and then leaves the old
    // selection alone, even a dead one.
    selector->SelectNearestEnemy(Foes::Monsters);
    EXPECT_EQ(selector->CurrentTarget(), &wolf) << "nobody else is near enough";
}

TEST_F(TargetTest, AfterAKillTheNextOfItsKindIsTheTarget) {
    NetworkTarget& wolf = Add(Monster(10, {100, 10, 103}));
    NetworkTarget& next = Add(Monster(11, {100, 10, 108}));
    // An enemy player stands nearer than the next wolf and must still be passed over after a wolf
    // was killed.
    MakeEnemy(Add(Player(9, {100, 10, 104})));
    selector->SetTarget(&wolf);
    rig->Nearby().OnPlayerDied(10);
    Frames(1);
    EXPECT_FALSE(selector->CurrentTarget());
    EXPECT_TRUE(selector->TryRetargetAfterKill());
    EXPECT_EQ(selector->CurrentTarget(), &next);
    rig->Nearby().OnPlayerDied(11);
    Wait(21);
    // A new wolf is there to choose, so the refusal below comes from the time since the kill, 42
    // seconds in the end.
    Add(Monster(12, {100, 10, 106}));
    Wait(21);
    EXPECT_FALSE(selector->TryRetargetAfterKill()) << "that was long ago";
}

TEST_F(TargetTest, FallenFriendsStaySelectable) {
    NetworkTarget& friendly = Add(Player(9, {100, 10, 104}));
    selector->SetTarget(&friendly);
    rig->Nearby().OnPlayerDied(9);
    Frames(2);
    EXPECT_EQ(selector->CurrentTarget(), &friendly);
    selector->SetTarget(nullptr);
    Tap(On(friendly));
    EXPECT_EQ(selector->CurrentTarget(), &friendly);
    // Being a friend is what keeps the dead player selected; as an enemy it is dropped within a
    // frame.
    MakeEnemy(friendly);
    Frames(1);
    EXPECT_FALSE(selector->CurrentTarget());
}

TEST_F(TargetTest, AnAttackPassesOverAFallenComrade) {
    // In zone 48 the rival can be attacked without MakeEnemy; the party packet is what makes the
    // other player a comrade.
    rig->Zones().PlaceAt(48, {});
    NetworkTarget& comrade = Add(Player(9, {100, 10, 104}));
    NetworkTarget& rival = Add(Player(8, {100, 10, 108}));
    rig.Receive(WizParty, u8(3), u16(9), u8(1), GameText{"Friend"}, u16(1000), u16(900), u8(60), u16(101),
                u16(100), u16(100), u8(1));
    selector->SetTarget(&comrade);
    rig->Nearby().OnPlayerDied(9);
    Frames(2);
    EXPECT_EQ(selector->CurrentTarget(), &comrade) << "to be raised";
    EXPECT_TRUE(selector->TryRetargetAfterKill());
    EXPECT_EQ(selector->CurrentTarget(), &rival);
}

TEST_F(TargetTest, TheCharacterTurnsToItsTargetAndTellsTheServer) {
    NetworkTarget& wolf = Add(Monster(10, {110, 10, 100}));
    rig.Sent();
    selector->SetTarget(&wolf);
    // 5 frames are 0.1 seconds, which makes 36 of the 90 degrees to go.
    Frames(5);
    EXPECT_NEAR(ToEuler(walker->Owner().Rotation()).y, 36, 1) << "360 degrees a second";
    Frames(20);
    EXPECT_NEAR(ToEuler(walker->Owner().Rotation()).y, 90, 0.6f);
    auto sent = rig.Sent();
    std::erase_if(sent, [](const WirePacket& packet) { return packet.opcode != WizRotate; });
    // Turning for 25 frames may send 2 to 5 packets, not one a frame, yet the last must hold the
    // final direction.
    ASSERT_TRUE(sent.size() >= 2 && sent.size() <= 5) << sent.size();
    EXPECT_NEAR(DegreesFromWire(ReadAt<i16>(sent.back().payload, 0)), 90, 1) << "where it looks in the end";
}

TEST_F(TargetTest, WhoHadToComeCloserStrikesFacingItsEnemy) {
    // The minus puts the enemy 2.4 metres behind the player, slightly too far for a blow.
    Target(-2.4f);
    combat->TryBasicAttack();
    Frames(30);
    EXPECT_EQ(Acts().size(), 1u);
    EXPECT_NEAR(std::abs(ToEuler(walker->Owner().Rotation()).y), 180, 1);
}

TEST_F(TargetTest, OnlyTheWallsOfAMapHideTheTarget) {
    auto wall = [](const char* name, bool mesh) {
        SceneObject& object = SceneObject::Make(name);
        object.SetPosition({100, 10, 105});
        if (mesh)
            object.Add<MeshCollider>().SetMesh(
                CollisionMesh::Make({{-5, 0, 0}, {5, 0, 0}, {0, 5, 0}}, {0, 1, 2}));
        else
            object.Add<BoxCollider>().Set({0, 0, 0}, {10, 10, 1});
        const bool blocked = ZoLineOfSight::Blocked({100, 10, 100}, {100, 10, 110});
        object.Destroy();
        return blocked;
    };
    // Both the name and the mesh count: a box with the name of a wall and a mesh called Bush let
    // the sight through.
    EXPECT_TRUE(wall("Collision_Wall", true));
    EXPECT_FALSE(wall("Collision_Wall", false));
    EXPECT_FALSE(wall("Bush", true));
    EXPECT_FALSE(ZoLineOfSight::Blocked({100, 10, 100}, {100, 10, 100.6f}));
}

TEST_F(TargetTest, ShotsEndInTheHillBetween) {
    const Vec3 from(100, 10, 100), to(100, 10, 110);
    EXPECT_FALSE(ZoLineOfSight::GroundHit(from, to, 1));
    auto& hill = SceneObject::Make("Hill").Add<MeshCollider>();
    hill.SetMesh(CollisionMesh::Make({{90, 13, 104}, {90, 13, 107}, {110, 13, 107}, {110, 13, 104}},
                                     {0, 1, 2, 0, 2, 3}));
    WorldGround::AddOverlay(hill);
    const auto end = ZoLineOfSight::GroundHit(from, to, 1);
    ASSERT_TRUE(end);
    EXPECT_NEAR(end->z, 104, 1.5f);
    EXPECT_FLOAT_EQ(end->y, 13.1f);
}

// ---- Blows

TEST_F(TargetTest, BlowsFollowEachOtherAsTheWeaponAllows) {
    Target(1.5f);
    combat->TryBasicAttack();
    EXPECT_THAT(Acts(), ElementsAre(Packet(WizAttack, u8(1), u8(0), u16(10), i16(100), i16(15), u8(0))));
    // 49 frames are 0.98 seconds and 3 more make 1.04, so the next blow comes after about one
    // second.
    Frames(49);
    EXPECT_THAT(Acts(), IsEmpty());
    Frames(3);
    EXPECT_EQ(Acts().size(), 1u);
    // Called during an attack, this switches it off.
    combat->TryBasicAttack();
    EXPECT_FALSE(combat->IsAutoAttacking());
    Frames(100);
    EXPECT_THAT(Acts(), IsEmpty());
}

TEST_F(TargetTest, TheAttackerWalksUpAndStopsByHand) {
    Target(8);
    combat->TryBasicAttack();
    EXPECT_TRUE(walker->AttackFollowActive());
    Frames(90);
    EXPECT_EQ(Acts().size(), 1u);
    // That is about 1.8 metres short of the target at z 108, near enough for a blow.
    EXPECT_NEAR(walker->Owner().Position().z, 106.2f, 0.2f);
    Input::Push({.kind = InputEvent::Kind::KeyDown, .key = Key::S});
    Frames(2);
    EXPECT_FALSE(combat->IsAutoAttacking());
}

TEST_F(TargetTest, AWallBetweenIsWalkedRoundOrEndsTheAttack) {
    SceneObject& masonry = SceneObject::Make("Collision_Wall");
    // The wall parts the player from a target only 1.5 metres away. Reach alone is therefore not
    // enough to strike: the player sets out, and within about 3 seconds without a way the attack
    // ends.
    masonry.SetPosition({95, 9, 100.6f});
    masonry.Add<MeshCollider>().SetMesh(CollisionMesh::Make({{0, 0, 0}, {10, 0, 0}, {5, 9, 0}}, {0, 1, 2}));
    Target(1.5f);
    combat->TryBasicAttack();
    Frames(5);
    EXPECT_TRUE(walker->AttackFollowActive());
    Wait(3);
    EXPECT_THAT(Acts(), IsEmpty());
    EXPECT_FALSE(combat->IsAutoAttacking());
    EXPECT_EQ(notices->last, "Hedefe ulaşılamıyor");
}

// ---- Rest and death

TEST_F(TargetTest, SittingHoldsTheCharacterUntilItWantsToWalk) {
    std::string error;
    auto& body = *ZoCleanCharacterPrefabs::TryInstantiate(&walker->Owner(), 1, 101, error);
    PlayerSitController::Toggle();
    EXPECT_EQ(notices->last, "Oturuluyor");
    EXPECT_TRUE(walker->MovementLocked);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizStateChange, u8(1), u32(2))));
    // The key stays down. It is ignored for the first 10 frames and obeyed within the next 10,
    // without having to be pressed again.
    Input::Push({.kind = InputEvent::Kind::KeyDown, .key = Key::W});
    Frames(10);
    EXPECT_TRUE(walker->MovementLocked) << "it has only just sat down";
    Frames(10);
    EXPECT_FALSE(walker->MovementLocked);
    EXPECT_EQ(notices->last, "Kalkti");
    EXPECT_EQ(body.CurrentActionName(), "run") << "and does not slide while it gets up";
}

TEST_F(TargetTest, WhoeverComesIntoAZoneStandsThereAlsoInTheSameScene) {
    PlayerSitController::Toggle();
    rig.Sent();
    // No new scene replaces the walker here, so the teleport itself has to unlock it and report
    // state 1, standing; 2 is sitting.
    rig->Zones().OnZoneTeleport(21);
    EXPECT_FALSE(walker->MovementLocked);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizStateChange, u8(1), u32(1))));
}

/// Others would see it walk away from what it does.
TEST_F(TargetTest, TheLastStepIsToldBeforeWhatFollowsIt) {
    SceneObject::Make("Client").Add<OnlineSessionBridge>();
    Frames(3);
    selector->SetTarget(&Add(Monster(10, walker->Owner().Position() + Vec3(0, 0, 5))));
    Frames(50);
    rig.Sent();
    combat->TryBasicAttack();
    std::vector<u8> order;
    for (int frame = 0; frame < 100; ++frame) {
        Frames(1);
        for (const WirePacket& packet : rig.Sent())
            if (packet.opcode == WizMove || packet.opcode == WizAttack) order.push_back(packet.opcode);
    }
    EXPECT_EQ(order.front(), WizMove);
    // A single move sent after the first blow would break this partition.
    EXPECT_TRUE(std::ranges::is_partitioned(order, [](u8 opcode) { return opcode == WizMove; }));
    EXPECT_EQ(order.back(), WizAttack);
    combat->StopOnlineAutoAttack();
    Input::Push({.kind = InputEvent::Kind::KeyDown, .key = Key::W});
    // The walk ends one frame before the list is emptied, so its last piece is still untold when
    // the player sits down. It has to go out first, then the direction, then the new state.
    Frames(22);
    Input::Push({.kind = InputEvent::Kind::KeyUp, .key = Key::W});
    Frames(1);
    rig.Sent();
    PlayerSitController::Toggle();
    Frames(20);
    const auto sent = rig.Sent();
    ASSERT_EQ(sent.size(), 3u);
    EXPECT_EQ(sent[0].opcode, WizMove);
    EXPECT_EQ(sent[1].opcode, WizRotate);
    EXPECT_EQ(sent[2], Packet(WizStateChange, u8(1), u32(2)));
}

TEST_F(TargetTest, WhoStrikesOnTheRunIsNotToldToStand) {
    SceneObject::Make("Client").Add<OnlineSessionBridge>();
    Frames(3);
    selector->SetTarget(&Add(Monster(10, walker->Owner().Position() + Vec3(0, 0, 1))));
    Input::Push({.kind = InputEvent::Kind::KeyDown, .key = Key::D});
    Frames(10);
    rig.Sent();
    combat->TryBasicAttack();
    Frames(10);
    const auto sent = rig.Sent();
    EXPECT_EQ(std::ranges::count(sent, WizAttack, &WirePacket::opcode), 1);
    // The key is still held, so the blow must not put a move with a zero at byte 6 among the
    // packets of the run.
    for (const WirePacket& packet : sent)
        if (packet.opcode == WizMove) EXPECT_GT(ReadAt<i16>(packet.payload, 6), 0);
}

TEST_F(TargetTest, WhoGetsUpWhileTheConnectionIsLostIsSeenToStandAfterwards) {
    PlayerSitController::Toggle();
    rig.Sent();
    auto* connection = const_cast<ZoConnection*>(rig->GameConnection());
    // Nothing may leave while the connection is suspended; the standing up is kept and reported
    // once afterwards.
    connection->SetGameplaySuspended(true);
    PlayerSitController::Toggle();
    Frames(3);
    EXPECT_THAT(rig.Sent(), IsEmpty());
    connection->SetGameplaySuspended(false);
    Frames(3);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizStateChange, u8(1), u32(1))));
}

/// The server lets whoever comes back stand.
TEST_F(TargetTest, WhoSatWhenTheConnectionWasLostGoesOnResting) {
    PlayerSitController::Toggle();
    rig.servers.back()->Drop("read_failed");
    rig.Pump();
    Frames(3);
    rig.Pump(10.1);
    rig.Pump();
    rig.Say(Varlock, u8(0xF6), u8(1), u16(444));
    Frames(3);
    rig.Sent();
    rig.Pump(3.1);
    Frames(3);
    // The client has to report the sitting again after it is back, and exactly once.
    EXPECT_THAT(rig.Sent(), testing::Contains(Packet(WizStateChange, u8(1), u32(2))).Times(1));
    EXPECT_TRUE(walker->MovementLocked);
}

TEST_F(TargetTest, WhoIsTakenToAnotherZoneSittingStandsThere) {
    PlayerSitController::Toggle();
    rig.Sent();
    Scene& old = walker->Owner().InScene();
    // The scene belongs to another session while the walker is switched off; the report of
    // standing must still reach the one the player came with.
    GameSession::Enter(old, std::make_shared<GameSession>());
    walker->Owner().SetActive(false);
    GameSession::Enter(old, GameSession::InFront());
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizStateChange, u8(1), u32(1))));
}

TEST_F(TargetTest, TheDeadLieUntilTheServerRevivesThem) {
    Target(1.5f);
    combat->TryBasicAttack();
    PlayerSitController::Toggle();
    auto& stats = *walker->Owner().Get<CharacterStats>();
    stats.SetServerVitals(0, 1000, 0, 500);
    EXPECT_TRUE(walker->MovementLocked);
    EXPECT_FALSE(combat->IsAutoAttacking());
    Wait(10);
    EXPECT_TRUE(walker->MovementLocked);
    // Health above 0 from the server lifts the lock of death and that of the sitting before it.
    stats.SetServerVitals(500, 1000, 0, 500);
    EXPECT_FALSE(walker->MovementLocked);
}

}  // namespace ZoMobile
