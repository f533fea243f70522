/*
 * Runs the automatic hunter against a simulated server and checks whom it casts on, where it walks
 * and what it tells. The fixture owns the settings and the hunter that reads them; Hunt advances
 * both sides in small steps, collects the casts from the sent packets and answers them as
 * successes. Tests arrange wolves, walls, party members and switches, then compare the list of
 * casts, the position or the selected target. Time and state carry over between calls of Hunt, so
 * their order within a test matters.
 */
#include "autohunt/hunter.h"

#include "control/walking/sit_controller.h"
#include "quality/layers.h"
#include "session/nearby/states.h"
#include "tests/autohunt/hunt_rig.h"

namespace ZoMobile {
namespace {

using testing::Each;
using testing::Not;
using testing::Pair;

/// The hunter alone, without a canvas.
struct Hunter : HuntTest {
    using Cast = std::pair<u32, u16>;  ///< skill and target

    Hunter() {
        settings.LoadLocal("Selvora");
        settings.attackSkills[0] = Bolt;
        settings.Switch(GenieSwitch::AutoAttack);
        Grant(true);
    }

    /// What it cast meanwhile; the server lets everything work.
    std::vector<Cast> Hunt(double seconds) {
        std::vector<Cast> casts;
        // A step is 0.05 seconds, so Hunt(1) makes 20 ticks and Hunt(0.05) exactly one.
        for (int i = 0; i < int(seconds * 20); ++i) {
            hunter.TickCombat(&*rig);
            Frames(1, 0.05);
            for (const WirePacket& packet : rig.Sent()) {
                ByteReader in(packet.payload);
                if (packet.opcode != WizGenie || in.U16() != 0x0402) continue;
                const u8 stage = in.U8();
                const u32 skill = in.U32();
                in.Skip(2);
                // Stage 1 is passed over, so a skill that reports it before its later stage counts
                // once.
                if (stage == 1) continue;
                casts.emplace_back(skill, in.U16());
                // The reply repeats skill and target and carries the skill's own duration, 60 for
                // Shield. The tests of buffs rely on that.
                Hear(3, skill, i16(casts.back().second), 1,
                     i16(ZoSkillCatalog::TryGet(skill)->Type4Duration));
            }
        }
        return casts;
    }
    void Only(std::string_view mode) {
        // The constructor switched attacking on, so it has to go off before another mode can act
        // alone.
        settings.Switch("btn_auto_attack_off");
        settings.Switch(mode);
    }
    void Member(u16 id, u16 hp, bool leader = false) {
        // Life is given out of 1000, so Member(5, 300) reports a member at 30 percent.
        rig.Receive(WizParty, u8(3), id, u8(leader ? 100 : 1), GameText{"Member" + std::to_string(id)},
                    u16(1000), hp, u8(60), u16(101), u16(100), u16(100), u8(1));
    }
    static SceneObject& Wall(Vec3 center, Vec3 size) {
        SceneObject& wall = SceneObject::Make("Wall");
        wall.Add<BoxCollider>().Set(center, size);
        return wall;
    }
    /// Nobody sees through it.
    static void Masonry(float north) {
        SceneObject& wall = SceneObject::Make("Collision_Wall");
        wall.SetPosition({95, 9, 100 + north});
        // The triangle runs from x 95 to 105 at height 9 and peaks at (100, 18), right across the
        // line north of the start.
        wall.Add<MeshCollider>().SetMesh(CollisionMesh::Make({{0, 0, 0}, {10, 0, 0}, {5, 9, 0}}, {0, 1, 2}));
    }

    static constexpr u32 Shot = 107003, Arrow = 391'010'000;
    /// An archer's basic attack is a skill.
    void TakeBow(std::vector<Skill> others = {}) {
        self.ClassId = 107;
        Skill& shot = others.emplace_back(Make(Shot, 7, 0));
        shot.PrimaryType = 2;
        shot.UseItem = Arrow;
        Learn(others);
        rig->Items().Inventory().Slot(ZoInventory::LeftHand).Id = 170'101'000;
        Bag(0) = {.Id = Arrow, .Count = 1};
    }

    // The hunter is built from the settings, so they have to be declared first. It keeps looking
    // at them, which lets tests change them at any time.
    GenieSettings settings;
    GenieHunter hunter{settings};
};

// ---- Fighting

TEST_F(Hunter, WalksToTheNearestFightsAndComesBack) {
    Wolf(10, 0, 30);
    NetworkTarget& near = Wolf(11, 20, 0);
    // Only the wolf at 20 is within this range; the one at 30 stays out of it even after the first
    // has died.
    settings.actionRange = 25;
    const auto casts = Hunt(6);
    EXPECT_THAT(casts, Each(Pair(Bolt, 11)));
    EXPECT_THAT(casts.size(), testing::AllOf(testing::Ge(5u), testing::Le(9u)))
        << "as often as its cooldown allows";
    EXPECT_GT(At().x, 105);
    near.Dead = true;
    EXPECT_THAT(Hunt(4), IsEmpty());
    EXPECT_LT(glm::distance(At(), hunter.Origin()), 1.3f);
}

TEST_F(Hunter, GetsUpFromARestButNotFromItsStall) {
    Wolf(10, 0, 30);
    // A stall has to hold even with a wolf to fight, while an ordinary rest ends by itself.
    PlayerSitController::SetMerchantPose(true);
    EXPECT_THAT(Hunt(4), IsEmpty());
    PlayerSitController::SetMerchantPose(false);
    PlayerSitController::Toggle();
    // Makes sure that it really sits, or the hunt below would prove nothing.
    ASSERT_TRUE(walker->MovementLocked);
    EXPECT_THAT(Hunt(6), Not(IsEmpty()));
}

TEST_F(Hunter, TakesSlowSkillsBeforeThoseThatAreAlwaysReady) {
    settings.attackSkills[1] = Blast;
    Wolf(10, 0, 5);
    // Blast stands in the second slot and still goes first, so the longer cooldown decides and not
    // the slot.
    EXPECT_THAT(Hunt(0.5), ElementsAre(Pair(Blast, 10), Pair(Bolt, 10)));
}

TEST_F(Hunter, StandsWhereItCanDoNothing) {
    constexpr int most = std::numeric_limits<int>::max();
    Wolf(10, 0, 30);
    const std::function<void(GenieSettings&)> cases[] = {
        [](GenieSettings& s) { s.attackRange = 0; },
        [](GenieSettings& s) { s.attackRange = -most; },
        [](GenieSettings& s) { s.actionRange = -most; },
        [](GenieSettings& s) { s.attackSkills[0] = 999; },
        [](GenieSettings& s) { s.Switch(GenieSwitch::HoldPosition); },
        [](GenieSettings& s) { s.Switch("btn_auto_attack_off"); },
        [](GenieSettings& s) {
            // The wolf is of kind 7, so a filter for kind 8 leaves nothing to fight.
            s.monsters.targetFilters[0] = {8, "Boar", true};
        }};
    const GenieSettings usual = settings;
    for (const auto& change : cases) {
        // Each case starts from the usual settings, so the changes don't add up.
        change(settings = usual);
        EXPECT_THAT(Hunt(1), IsEmpty());
        // The difference of the two pointers is the index of the case, 0 for the first.
        EXPECT_EQ(At().z, 100) << "case " << &change - cases;
    }
    settings = usual;
    // The largest ranges still have to find the wolf, so computing with them must not overflow.
    settings.actionRange = settings.attackRange = most;
    EXPECT_THAT(Hunt(6), Not(IsEmpty()));
}

TEST_F(Hunter, SparesKindsThatTheServerForbids) {
    Wolf(10, 0, 3, 9);
    Wolf(11, 0, 6);
    // The last number is the kind of the nearer wolf, which would otherwise be the first choice.
    auto forbidden = ZoByteBuffer::Of(u16(0), u16(1), u16(9));
    rig->Genie().HandleBlockedNpcs(forbidden);
    EXPECT_THAT(Hunt(0.3), ElementsAre(Pair(Bolt, 11)));
}

TEST_F(Hunter, GetsPastTwoTargetsThatItCannotReach) {
    settings.attackRange = 2;
    // The wall spans x 90 to 110 between the start and the two nearer wolves. With a reach of 2
    // the hunter must walk, gets stuck twice and has to turn to the third.
    Wall({100, 11, 100.6f}, {20, 4, 0.3f});
    Wolf(10, 0, 5);
    Wolf(11, 0, 6);
    Wolf(12, 0, -7);
    const auto casts = Hunt(7);
    ASSERT_THAT(casts, Not(IsEmpty()));
    EXPECT_THAT(casts, Each(Pair(Bolt, 12)));
}

TEST_F(Hunter, EndsWithTheModeOrItsLifeAndBeginsAnewWhereItThenStands) {
    // At this distance it is still on its way after one second, so there is a walk to break off.
    Wolf(10, 0, 40);
    for (const bool dies : {false, true}) {
        Hunt(1);
        ASSERT_TRUE(walker->FollowActive());
        // The cast to void gives both branches the same type, as Grant returns nothing.
        dies ? void(Own().HP = 0) : Grant(false);
        Hunt(0.05);
        EXPECT_FALSE(hunter.Running() || walker->FollowActive());
        dies ? void(Own().HP = 1000) : Grant(true);
        // The first hunt moved it away from its old origin, so only a new one can match this
        // position.
        const Vec3 there = At();
        Hunt(0.05);
        EXPECT_EQ(hunter.Origin(), there);
    }
}

TEST_F(Hunter, PausesAfterARefusal) {
    settings.attackSkills[1] = Blast;
    Wolf(10, 0, 5);
    // One tick is enough to send Blast, which the server then refuses.
    Hunt(0.05);
    EXPECT_EQ(
        hunter.MagicResult(
            *rig, {.Stage = 4, .SkillId = Blast, .CasterId = Me, .TargetId = 10, .DurationSeconds = -103}),
        "Sunucu 101002 saldırısını reddetti (kod -103)");
    EXPECT_THAT(Hunt(0.7), IsEmpty());
    // The pause has to end between 0.7 and 0.9 seconds after the refusal.
    EXPECT_THAT(Hunt(0.2), ElementsAre(Pair(Bolt, 10)));
}

TEST_F(Hunter, ShootsFiveAndThreeArrowsInTurnFromNearBy) {
    constexpr u32 three = 107515, five = 107555;
    self.ClassId = 107;
    Learn({Make(three, 7, 0), Make(five, 7, 0), Make(107001, 7, 0)});
    settings.attackSkills[0] = 107001;
    settings.Switch(GenieSwitch::Combo);
    Wolf(10, 0, 8);
    auto casts = Hunt(3);
    // If there were fewer casts, this fills up with zeros, and the comparison fails instead of
    // reading past the end.
    casts.resize(3);
    EXPECT_THAT(casts, ElementsAre(Pair(five, 10), Pair(three, 10), Pair(five, 10)));
    // The wolf stands at 108, so it has to come within 2.6 of it before shooting.
    EXPECT_GT(At().z, 105.4f);
}

TEST_F(Hunter, WithoutArrowsFightsWithWhatNeedsNoneOrGoesHome) {
    constexpr u32 cut = 107001;
    TakeBow({Make(cut, 7, 5)});
    settings.attackSkills[0] = cut;
    settings.Switch(GenieSwitch::BasicAttack);
    Wolf(10, 0, 18);
    // Reading a notice also clears it, so each check sees only what was told since the last one.
    const auto notice = [this] { return std::exchange(notices->last, ""); };
    Hunt(3);
    // It must have left its origin, or the way home at the end would show nothing.
    ASSERT_GT(At().z, 102);
    notice();
    Bag(0) = {};
    Hunt(0.1);
    EXPECT_THAT(notice(), testing::EndsWith("Envanterde eşya kalmadı"));
    EXPECT_THAT(Hunt(3), testing::AllOf(Not(IsEmpty()), Each(Pair(cut, 10))));
    EXPECT_THAT(notice(), Not(testing::EndsWith("Envanterde eşya kalmadı"))) << "once is enough";
    // Now only the bow is left, and that can't be used without arrows.
    settings.attackSkills[0] = 0;
    EXPECT_THAT(Hunt(5), IsEmpty());
    EXPECT_THAT(notice(), testing::EndsWith("Envanterde eşya kalmadı")) << "now it ends the fight";
    EXPECT_LT(glm::distance(At(), hunter.Origin()), 1.3f);
}

TEST_F(Hunter, TellsOnceForEachTargetThatItWaitsForMana) {
    Skill costly = Make(Bolt, 7, 5);
    costly.Mana = 50;
    Learn({costly});
    NetworkTarget& first = Wolf(10, 0, 5);
    // The skill costs 50, so 20 is too little and 500 is enough.
    Own().MP = 20;
    const auto told = [this] { return std::exchange(notices->last, "").ends_with("Yetersiz MP"); };
    EXPECT_THAT(Hunt(1), IsEmpty());
    EXPECT_TRUE(told());
    EXPECT_THAT(Hunt(2), IsEmpty());
    EXPECT_FALSE(told());
    Own().MP = 500;
    EXPECT_THAT(Hunt(1), Not(IsEmpty()));
    Own().MP = 20;
    // Having had mana in between doesn't make it tell again; only a new target does.
    EXPECT_THAT(Hunt(1), IsEmpty());
    EXPECT_FALSE(told());
    first.Dead = true;
    Wolf(11, 0, 6);
    Hunt(1);
    EXPECT_TRUE(told());
    settings.Switch(GenieSwitch::BasicAttack);
    Wolf(12, 0, 4);
    Hunt(1);
    EXPECT_FALSE(told()) << "blows cost nothing";
}

TEST_F(Hunter, SparesAndHealsItsPartyWhereEverybodyFights) {
    rig->Zones().PlaceAt(48, {});
    Add(Player(5, {100, 10, 104}));
    Member(Me, 1000, true);
    Member(5, 1000);
    // The player stands 4 away and would be in reach, but belongs to the party.
    EXPECT_THAT(Hunt(0.5), IsEmpty());
    settings.Switch(GenieSwitch::PartySkill);
    settings.partySkills[0] = Heal;
    Member(5, 300);
    const auto casts = Hunt(1);
    ASSERT_THAT(casts, Not(IsEmpty()));
    EXPECT_THAT(casts, Each(Pair(Heal, 5)));
}

TEST_F(Hunter, TakesTheLeadersTarget) {
    Member(5, 1000, true);
    Member(Me, 1000);
    Wolf(10, 0, 3);
    Wolf(40'000, 0, 6);
    // As an i16 the id 40000 becomes -25536 and has to be read back as 40000.
    hunter.LeaderMagic(*rig, {.CasterId = 5, .TargetId = i16(40'000)});
    // Neither a cast without a target nor the blow of somebody who isn't the leader may replace
    // the leader's choice.
    hunter.LeaderMagic(*rig, {.CasterId = 5, .TargetId = -1});
    hunter.LeaderAttack(*rig, 6, 10);
    EXPECT_THAT(Hunt(0.3), ElementsAre(Pair(Bolt, 10)));
    settings.Switch(GenieSwitch::PartyLeader);
    EXPECT_THAT(Hunt(0.5), ElementsAre(Pair(Bolt, 40'000)));
}

TEST_F(Hunter, TurnsFromATargetThatAWallShields) {
    Only(GenieSwitch::BasicAttack);
    Wall({100, 11, 100.6f}, {20, 4, 0.3f});
    Masonry(0.6f);
    Wolf(10, 0, 1.5f);
    Wolf(11, 0, -7);
    Hunt(4);
    EXPECT_EQ(selector->CurrentNetworkTarget()->Id, 11);
    // It starts at 100 and the open wolf is at 93, so it has walked most of the way.
    EXPECT_LT(At().z, 96);
}

TEST_F(Hunter, ShootsAtATargetBehindAWall) {
    TakeBow();
    Only(GenieSwitch::BasicAttack);
    Masonry(2);
    Wolf(10, 0, 5);
    // The wall blocks a blow, but a bow's basic attack is a skill and gets past it.
    EXPECT_THAT(Hunt(3), testing::AllOf(Not(IsEmpty()), Each(Pair(Shot, 10))));
}

TEST_F(Hunter, AimsAtTheGroundOnlyWhereASpellFindsItsPlace) {
    constexpr u32 storm = 101007;
    // A cast on the ground carries 0xFFFF instead of a target's id.
    const Cast dropped(storm, 0xFFFF);
    Learn({Make(Bolt, 7, 5), Make(storm, 10, 20)});
    Wall({100, 11, 102}, {6, 4, 0.3f}).SetLayer(MapObjectLayer);
    Wolf(10, 0, 4);
    // Storm has the longer cooldown and would go first, so seeing only Bolt shows that it found no
    // place.
    settings.attackSkills = {storm, Bolt};
    EXPECT_THAT(Hunt(3), testing::AllOf(testing::SizeIs(testing::Ge(4u)), Each(Pair(Bolt, 10))));
    EXPECT_EQ(At().z, 100);

    NetworkTarget& open = Wolf(11, 0, -7);
    settings.attackSkills = {storm};
    settings.Switch(GenieSwitch::HoldPosition);
    EXPECT_THAT(Hunt(1), ElementsAre(dropped));
    // The wolf is still the selected target, though the cast itself names nobody.
    EXPECT_EQ(selector->CurrentNetworkTarget(), &open);
    EXPECT_EQ(At().z, 100);

    settings.Switch("btn_hold_position_off");
    // This lifts the wolf 3 above the ground, straight over where it stood.
    open.Owner().SetPosition({100, 13, 93});
    EXPECT_THAT(Hunt(1), IsEmpty());
    EXPECT_EQ(At().z, 100) << "no step helps against one on a bridge";
    open.Owner().SetPosition({100, 10, 93});
    // Only the wolf behind the wall is left, so the hunter has to go closer to look for a place.
    open.Dead = true;
    EXPECT_THAT(Hunt(5.5), IsEmpty());
    EXPECT_GT(At().z, 101) << "it looks from nearer";
    open.Dead = false;
    EXPECT_THAT(Hunt(4), testing::AllOf(Not(IsEmpty()), Each(dropped)));
}

TEST_F(Hunter, HoldingItsPositionStrikesWhoStandsInTheOpen) {
    Only(GenieSwitch::BasicAttack);
    settings.Switch(GenieSwitch::HoldPosition);
    Masonry(0.6f);
    // This wolf is nearer than the open one, but the wall at 0.6 stands before it.
    Wolf(10, 0, 1.2f);
    NetworkTarget& open = Wolf(11, 0, -1.5f);
    Hunt(0.3);
    EXPECT_EQ(selector->CurrentNetworkTarget(), &open);
    // Hunt reports no ordinary blows, so the running cooldown is the proof that it struck.
    EXPECT_GT(combat->AttackCooldownRemaining(), 0);
    open.Dead = true;
    settings.Switch(GenieSwitch::AutoAttack);
    EXPECT_THAT(Hunt(2), testing::AllOf(testing::SizeIs(testing::Ge(3u)), Each(Pair(Bolt, 10))))
        << "skills reach over the wall";
}

// ---- Looking after itself and others

TEST_F(Hunter, DrinksForLifeFirstAndOnlyWhatItHas) {
    Only(GenieSwitch::HpRecovery);
    settings.Switch(GenieSwitch::MpRecovery);
    settings.recoveryItems = {LifePotion, 0, ManaPotion};
    Bag(3) = {.Id = ManaPotion, .Count = 5};
    Own().MP = 10;
    Own().HP = 500;
    // Mana is low and its potion is in the bag, yet nothing is drunk while life is the more urgent
    // need.
    EXPECT_THAT(Hunt(1), IsEmpty());
    Bag(0) = {.Id = LifePotion, .Count = 5};
    EXPECT_THAT(Hunt(2), ElementsAre(Pair(DrinkLife, Me)));
    // At 500 it still drank for life; one point more and mana has its turn.
    Own().HP = 501;
    EXPECT_THAT(Hunt(2), ElementsAre(Pair(DrinkMana, Me)));
    // The largest rate must count as "always", not overflow into "never".
    settings.hpRate = std::numeric_limits<int>::max();
    EXPECT_THAT(Hunt(2), ElementsAre(Pair(DrinkLife, Me)));
}

TEST_F(Hunter, KeepsItsBuffUp) {
    Only(GenieSwitch::Assist);
    settings.assistSkills[2] = Shield;
    EXPECT_THAT(Hunt(55), ElementsAre(Pair(Shield, Me)));
    // The shield lasts 60 seconds, so its renewal falls between 55 and 65.
    EXPECT_THAT(Hunt(10), ElementsAre(Pair(Shield, Me)));
}

TEST_F(Hunter, CallsItsGuardAgainWhenThatFallsButWaitsWhenNoneCame) {
    Become(110);
    Only(GenieSwitch::Assist);
    settings.assistSkills[0] = Guard;
    EXPECT_EQ(Hunt(27).size(), 1u);
    // No guard appeared after the first call, so it tries again, but only between 27 and 31
    // seconds from the start.
    EXPECT_EQ(Hunt(4).size(), 1u);
    NetworkTarget& guard = Wolf(20, 2, 0, 8850);
    // As long as a guard stands near, no call is made, however long that takes.
    EXPECT_THAT(Hunt(40), IsEmpty());
    guard.Dead = true;
    EXPECT_THAT(Hunt(1.2), ElementsAre(Pair(Guard, Me)));
}

TEST_F(Hunter, HealsTheWeakestBeforeItFightsAndWalksToHimIfNeedBe) {
    settings.Switch(GenieSwitch::PartySkill);
    settings.partySkills[0] = Heal;
    Add(Player(5, {103, 10, 100}));
    // He is 25 away and the skill reaches 10, so healing him needs a walk, past the nearer member
    // who has more life.
    Add(Player(6, {75, 10, 100}));
    NetworkTarget& wolf = Wolf(10, 0, 3);
    selector->SetTarget(&wolf);
    Member(Me, 1000, true);
    Member(5, 400);
    Member(6, 300);
    const auto casts = Hunt(5);
    ASSERT_THAT(casts, Not(IsEmpty()));
    EXPECT_THAT(casts, Each(Pair(Heal, 6)));
    // Healing must not take away the target that was chosen before.
    EXPECT_EQ(selector->CurrentNetworkTarget(), &wolf);
}

TEST_F(Hunter, HealsWhomItCanWhenAWeakerOneIsOutOfReach) {
    Only(GenieSwitch::PartySkill);
    settings.partySkills[0] = Heal;
    Wall({106, 11, 100}, {0.3f, 4, 20});
    Add(Player(6, {98, 10, 100}));
    Add(Player(7, {125, 10, 100}));
    Member(Me, 1000, true);
    // He has the least life, but no such player stands nearby, so he must not hold up the others.
    Member(5, 100);  // in another zone
    Member(6, 400);
    EXPECT_THAT(Hunt(1), testing::AllOf(Not(IsEmpty()), Each(Pair(Heal, 6))));
    // With 300 against the other's 400 it is now the weakest itself.
    Own().HP = 300;
    EXPECT_THAT(Hunt(1), testing::AllOf(Not(IsEmpty()), Each(Pair(Heal, Me))));
    Member(7, 200);  // behind the wall
    EXPECT_THAT(Hunt(6), testing::AllOf(Not(IsEmpty()), Each(Pair(Heal, Me))));

    Learn({Make(Heal, 3, 0)});
    // With Moral 3 the skill can't be used on oneself, so the member with 400 gets it although
    // Selvora has less.
    EXPECT_THAT(Hunt(5), testing::AllOf(Not(IsEmpty()), Each(Pair(Heal, 6)))) << "it is for others only";
}

TEST_F(Hunter, BuffsEachMemberOnceButNobodyWhenAlone) {
    Only(GenieSwitch::PartySkill);
    settings.partySkills = {Blessing, Chant};
    // Alone it casts only Chant, which names no target; Blessing waits for a party.
    EXPECT_THAT(Hunt(2), ElementsAre(Pair(Chant, 0xFFFF)));
    settings.partySkills = {Blessing};
    Add(Player(5));
    Member(Me, 1000, true);
    Member(5, 1000);
    Member(6, 1000);  // out of sight
    EXPECT_THAT(Hunt(16), ElementsAre(Pair(Blessing, Me), Pair(Blessing, 5)));
    // The blessing lasts 20, and the other player's is renewed between 16 and 18 seconds, while
    // its own isn't due yet.
    EXPECT_THAT(Hunt(2), ElementsAre(Pair(Blessing, 5)));
}

}  // namespace
}  // namespace ZoMobile
