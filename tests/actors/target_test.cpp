/*
 * Makes targets by hand and asks them who may be struck, tapped or found in the registry. The
 * answers depend on state outside the target: the active session with its zone, clan, party and
 * siege, and the place of the local player. The fixture therefore makes its session the active
 * one, and a test sets the zone with Enter before it asks about enemies.
 */
#include "actors/local_player.h"
#include "actors/network_target.h"
#include "core/game_session.h"
#include "engine/physics/physics.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"
#include "session/events/siege.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

struct TargetTest : CharacterTest {
    TargetTest() {
        FrameLoop::Reset();
        GameSession::Current().SetActiveSession(&*rig);
    }
    // The session is withdrawn here because the rig belongs to the base, which is destroyed after
    // this body; nothing may find it through GameSession by then.
    ~TargetTest() override {
        GameSession::Current().SetActiveSession(nullptr);
        FrameLoop::Reset();
    }
    // An own nation of 0 stands for one not yet known.
    static NetworkTarget& Make(std::uint8_t nation = 1, std::uint8_t ownNation = 1) {
        auto& target = SceneObject::Make("Somebody").Add<NetworkTarget>();
        target.Nation = nation;
        target.Init("Somebody", 1.8f, ownNation);
        return target;
    }
    static NetworkTarget& MakeNpc(std::uint8_t type, std::uint16_t prototype = 0) {
        auto& target = Make(0);
        target.IsNpc = true;
        target.NpcType = type;
        target.DropProtoId = prototype;
        return target;
    }
    // The place comes first, then the server's word on the zone; with ability 0 the tests below
    // expect peace between nations, but for zones with rules of their own.
    void Enter(std::uint8_t zone, std::uint8_t ability = 1) {
        rig->Zones().PlaceAt(zone, {});
        rig->Self().HandleZoneAbility(Packet(0, u8(1), u8(1), ability, u8(0), u16(0)).payload);
    }
};

// Stands still and ignores turning, so that a test alone decides where the player is.
struct Standing final : LocalPlayer {
    bool IsMoving() const override { return false; }
    void FaceImmediately(float) override {}
    void StopGenieMovement() override {}
    void PlaceAt(Vec3 position) override { Owner().SetPosition(position); }
};

TEST_F(TargetTest, RegistryKeepsOrderAndForgetsWhatHidesOrGoes) {
    NetworkTarget &a = Make(), &b = Make(), &c = Make();
    // Make has registered it already; the size of 3 shows that a second time adds nothing.
    Targetables::Register(a);
    ASSERT_EQ(Targetables::All().size(), 3u);
    b.SetStealthHidden(true);
    c.Owner().SetActive(false);
    ASSERT_EQ(Targetables::All().size(), 1u);
    EXPECT_EQ(Targetables::All()[0], &a);
    // It comes back without a new registration, while the inactive c stays out.
    b.SetStealthHidden(false);
    a.Owner().Destroy();
    ASSERT_EQ(Targetables::All().size(), 1u);
    EXPECT_EQ(Targetables::All()[0], &b);

    // The registry answers for the current world, so another one starts empty.
    World::Scope elsewhere(Scenes::Create("World_Elsewhere").InWorld());
    EXPECT_TRUE(Targetables::All().empty());
}

TEST_F(TargetTest, LifeFollowsTheServersReports) {
    NetworkTarget& target = Make();
    // Without a maximum there is no life to show, even with 50 reported.
    target.SetHP(50, 0);
    EXPECT_FALSE(target.HasHP());
    target.SetHP(150, 100);
    EXPECT_EQ(target.CurrentHP(), 100);
    target.Dead = true;
    // A dead target ignores a report of life and stays at 100, but takes the one below, where -5
    // is read as 0. Clearing the flag is then not enough to be alive.
    target.SetHP(10, 100);
    EXPECT_EQ(target.CurrentHP(), 100);
    target.SetHP(-5, 100);
    EXPECT_EQ(target.CurrentHP(), 0);
    target.Dead = false;
    EXPECT_FALSE(target.IsAlive());
}

TEST_F(TargetTest, TapsFindItsBody) {
    Make().Owner().SetPosition({5, 0, 5});
    // The ray starts 5 before the body at half its height or so. The body is a trigger, which a
    // plain ray passes through.
    const Ray tap{{5, 1, 0}, {0, 0, 1}};
    EXPECT_FALSE(Physics::Here().Raycast(tap, 10));
    EXPECT_TRUE(Physics::Here().Raycast(tap, 10, {.triggers = Triggers::Include}));
}

TEST_F(TargetTest, NationsAndKindsDecideWhoIsAnEnemy) {
    Enter(1);
    EXPECT_FALSE(Make(1).IsHostile());
    EXPECT_TRUE(Make(2).IsHostile());
    EXPECT_FALSE(Make(2, 0).IsHostile()) << "before the own nation is known";
    // The type decides first: 15 is peaceful and 155 is not. With type 0 the prototype can make an
    // enemy too.
    EXPECT_FALSE(MakeNpc(15).IsHostile());
    EXPECT_TRUE(MakeNpc(155).IsHostile());
    EXPECT_TRUE(MakeNpc(0, 19070).IsHostile());
    NetworkTarget& monster = MakeNpc(0);
    monster.IsMonster = true;
    EXPECT_TRUE(monster.IsHostile());
    monster.Nation = 1;
    EXPECT_FALSE(monster.IsHostile()) << "a monster of the own nation";

    Enter(1, 0);
    EXPECT_FALSE(Make(2).IsHostile()) << "a peaceful zone";
    // In zone 48 even one of the own nation is an enemy, although the ability is 0.
    Enter(48, 0);
    NetworkTarget& other = Make(1);
    other.Id = 9;
    EXPECT_TRUE(other.IsHostile());
    EXPECT_FALSE(other.IsFriend());
    // The party packet names the id 9 given above, which makes a friend without ending the
    // hostility.
    rig.Receive(WizParty, u8(3), u16(9), u8(1), GameText{"Comrade"}, u16(1000), u16(900), u8(60), u16(101),
                u16(100), u16(100), u8(1));
    EXPECT_TRUE(other.IsHostile() && other.IsFriend()) << "it can be struck, and helped";
}

TEST_F(TargetTest, InTheTownsArenasEverybodyFights) {
    Enter(21, 0);
    auto& player = SceneObject::Make("Player").Add<Standing>();
    NetworkTarget& other = Make(1);
    // All lie in the same zone. Both have to be inside: with the player 50 further along z, or at
    // x 684, the other is no enemy, nor is it before there is a player.
    const Vec3 first{700, 0, 400}, second{700, 0, 450}, border{684, 0, 400};
    other.Owner().SetPosition(first);
    EXPECT_FALSE(other.IsHostile());
    player.PlaceAt(first);
    EXPECT_TRUE(other.IsHostile());
    player.PlaceAt(second);
    EXPECT_FALSE(other.IsHostile());
    player.PlaceAt(border);
    EXPECT_FALSE(other.IsHostile());
}

TEST_F(TargetTest, InTheSiegeClansFightForTheCastle) {
    Enter(CswProtocol::CastleZone);
    rig->Self().SelfInfo().ClanId = 7;
    auto& war = rig->Siege();
    NetworkTarget &player = Make(1), &door = MakeNpc(50, 561), &lever = MakeNpc(55), &tower = MakeNpc(60);
    player.ClanId = 8;
    // Joined with "or", a single enemy fails the line; joined with "and" below, a single friend
    // does.
    EXPECT_FALSE(player.IsHostile() || door.IsHostile() || tower.IsHostile());
    war.Phase = CswPhase::War;
    EXPECT_TRUE(player.IsHostile() && door.IsHostile() && tower.IsHostile());
    EXPECT_FALSE(lever.IsHostile());
    // Each change ends one reason to fight: the gate's state, the shared clan 7, and at last the
    // castle's owner being the own clan.
    door.GateState = 1;
    player.ClanId = 7;
    EXPECT_FALSE(player.IsHostile() || door.IsHostile());
    war.CswOwnerClanId = 7;
    EXPECT_FALSE(tower.IsHostile());
}

}  // namespace ZoMobile
