/*
 * Plays both ends of the magic traffic: a test either calls a request and compares the bytes that
 * went out, or feeds server packets and looks at the tracked buffs and the events raised. The own
 * character has the id 321, so caster and target ids decide what concerns it. Which buffs are
 * kept, and which push each other out, follows from a small skill catalog that the fixture
 * installs for each test.
 */
#include "session/self/magic.h"

#include "catalogs/combat_skill_rules.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

constexpr u32 Haste = 101010, Rush = 101020, Armour = 101030, Heal = 101040, Fireball = 101050;
constexpr i16 Zero = 0;

struct MagicTest : CharacterTest {
    // Haste and Rush share buff type 6 and so displace each other, while Armour of type 2 stands
    // beside them. Fireball has a duration and a negative damage over time; Heal has no duration
    // at all.
    MagicTest() {
        ZoSkillCatalog::Use({
            {.Id = Haste, .PrimaryType = 4, .Moral = 1, .Type4Duration = 60, .Type4BuffType = 6},
            {.Id = Rush, .PrimaryType = 4, .Moral = 1, .Type4Duration = 30, .Type4BuffType = 6},
            {.Id = Armour, .PrimaryType = 4, .Moral = 1, .Type4Duration = 600, .Type4BuffType = 2},
            {.Id = Heal, .PrimaryType = 3, .Moral = 1},
            {.Id = Fireball, .PrimaryType = 3, .Moral = 7, .Type3Duration = 10, .Type3TimeDamage = -5},
        });
    }
    // The catalog is static, so these skills would otherwise still be there for the next test.
    ~MagicTest() override { ZoSkillCatalog::Use({}); }

    void Step(u8 step, u32 skill, i16 caster, i16 target, i16 y, i16 duration) {
        rig.Receive(WizMagicProcess, step, skill, caster, target, Zero, y, Zero, duration, Zero, Zero, Zero);
    }
    std::vector<u32> Buffs() {
        std::vector<u32> ids;
        for (const auto& buff : rig->Magic().ActiveMagicSnapshots()) ids.push_back(buff.Magic.SkillId);
        return ids;
    }
};

}  // namespace

TEST_F(MagicTest, RequestsCarryTheCharacterAndTheirStep) {
    MagicFamily& magic = rig->Magic();
    EXPECT_FALSE(magic.RequestSkill(Haste, 321, 0, 0, 0, 0));
    EXPECT_FALSE(magic.RequestSkill(Haste, 321, SkillStep::Failure, 0, 0, 0));
    EXPECT_FALSE(magic.RequestSkill(0, 321, SkillStep::Cast, 0, 0, 0));
    EXPECT_FALSE(magic.RequestExtendBuff(500000));
    EXPECT_FALSE(magic.RequestBasicAttack(0, 10, 20));
    EXPECT_THAT(rig.Sent(), IsEmpty());

    // The last argument, 2, goes into the fourth value after the target; a cancel puts its -100
    // there and moves the 2 to the fifth.
    EXPECT_TRUE(magic.RequestSkill(Haste, -1, SkillStep::Flight, 7, 8, 9, 2));
    EXPECT_TRUE(magic.RequestCancelSkill(Haste, -1, 7, 8, 9, -100, 2));
    EXPECT_TRUE(magic.RequestCancelBuff(Haste));
    EXPECT_TRUE(magic.RequestBasicAttack(1234, 10, 20));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizMagicProcess, u8(2), Haste, u16(321), i16(-1), i16(7),
                                               i16(8), i16(9), i16(2), Zero, Zero, Zero),
                                        Packet(WizMagicProcess, u8(4), Haste, u16(321), i16(-1), i16(7),
                                               i16(8), i16(9), i16(-100), i16(2), Zero, Zero),
                                        Packet(WizMagicProcess, u8(6), Haste, u16(321), u16(321), Zero, Zero,
                                               Zero, Zero, Zero, Zero, Zero),
                                        Packet(WizAttack, u8(1), u8(0), u16(1234), i16(10), i16(20), u8(0))));
}

TEST_F(MagicTest, AsksForTheSameTargetSevenTimesASecondAtMost) {
    rig->Magic().RequestTargetHP(7, false);
    // A seventh of a second is about 0.143: after 0.1 the repeat for 7 is dropped, yet 8 goes out
    // at once, and 0.2 later 8 may be asked for again.
    rig.clock.Frame(0.1);
    rig->Magic().RequestTargetHP(7, false);
    rig->Magic().RequestTargetHP(8, true);
    rig.clock.Frame(0.2);
    rig->Magic().RequestTargetHP(8, false);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizTargetHp, u16(7), false), Packet(WizTargetHp, u16(8), true),
                                        Packet(WizTargetHp, u16(8), false)));
}

TEST_F(MagicTest, ABuffReplacesThoseOfItsTypeUntilItExpires) {
    Step(SkillStep::Effect, Haste, 321, 321, 1, 60);
    Step(SkillStep::Effect, Armour, 999, 321, 1, 600);
    EXPECT_THAT(Buffs(), ElementsAre(Haste, Armour));
    // Target -1 still reaches the caster. Rush throws out Haste, which is of type 6 too, and is
    // appended, so it is the last in the list.
    Step(SkillStep::Effect, Rush, 321, -1, 1, 30);
    EXPECT_THAT(Buffs(), ElementsAre(Armour, Rush));

    float endsAt = rig->Magic().ActiveMagicSnapshots().back().EndsAt;
    EXPECT_FLOAT_EQ(endsAt, Clock::Time() + 30);
    // The packet names just the skill, so the 30 seconds must come from what is already known of
    // Rush. They are added to the old end, which makes 60 from now.
    rig.Receive(WizMagicProcess, SkillStep::ExtendBuff, Rush);
    EXPECT_FLOAT_EQ(rig->Magic().ActiveMagicSnapshots().back().EndsAt, endsAt + 30);

    Heard expired(rig->Magic().OnBuffTypeExpired);
    Heard slowed(rig->Magic().OnMovementSpeedBuffExpired);
    // Step 5 names a buff type and not a skill: 6 ends Rush, and Armour of type 2 stays.
    rig.Receive(WizMagicProcess, u8(5), u8(6));
    EXPECT_THAT(Buffs(), ElementsAre(Armour));
    EXPECT_EQ(expired.Take().size(), 1u);
    EXPECT_EQ(slowed.Take().size(), 1u);
}

TEST_F(MagicTest, TracksOnlyWhatLastsOnTheOwnCharacter) {
    Step(SkillStep::Cast, Haste, 321, 321, 1, 60);      // not yet
    Step(SkillStep::Effect, Haste, 321, 999, 1, 60);    // somebody else
    Step(SkillStep::Effect, Haste, 321, 321, 0, 60);    // without effect
    Step(SkillStep::Effect, Heal, 321, 321, 1, 60);     // over at once
    Step(SkillStep::Effect, Fireball, 321, -1, 1, 10);  // an attack around oneself
    Step(SkillStep::Effect, 777777, 321, 321, 1, 60);   // unknown
    EXPECT_THAT(Buffs(), IsEmpty());
    Step(SkillStep::Effect, Fireball, 999, 321, 1, 10);
    EXPECT_THAT(Buffs(), ElementsAre(Fireball));
    rig.Receive(WizMagicProcess, u8(5), u8(ZoCombatSkillRules::RestoreOverTimeExpiry));
    EXPECT_THAT(Buffs(), ElementsAre(Fireball));
    rig.Receive(WizMagicProcess, u8(5), u8(ZoCombatSkillRules::DamageOverTimeExpiry));
    EXPECT_THAT(Buffs(), IsEmpty());
}

TEST_F(MagicTest, TheEchoOfAnOwnFailureIsNoNews) {
    int steps = 0;
    rig->Magic().OnMagicProcess.Subscribe([&](const MagicProcessInfo&) { ++steps; });
    // It takes both the own caster id and -101 in the duration field to be swallowed; another
    // caster, or -100, gets through, which makes two.
    Step(SkillStep::Failure, Haste, 321, 321, 0, -101);
    EXPECT_EQ(steps, 0);
    Step(SkillStep::Failure, Haste, 999, 321, 0, -101);
    Step(SkillStep::Failure, Haste, 321, 321, 0, -100);
    EXPECT_EQ(steps, 2);
}

TEST_F(MagicTest, DamageIsOursUnlessTheAnswerSaysWhose) {
    Heard hp(rig->Magic().OnTargetHP);
    Heard damage(rig->Magic().OnTargetDamage);
    auto answer = ZoByteBuffer::Of(u16(7), u8(1), u32(900), u32(350));
    rig.Receive(WizTargetHp, answer.View());
    EXPECT_THAT(hp.Take(), ElementsAre("7 350 900 1"));
    // One byte is too short for the id of who dealt the damage, so the own 321 is put in. The two
    // bytes of 44 further down are read as that id.
    rig.Receive(WizTargetHp, answer.View(), i16(-50), u8(9));
    EXPECT_THAT(damage.Take(), ElementsAre("7 -50 321 0"));
    rig.Receive(WizTargetHp, answer.View(), i16(-50), u16(44), u8(0));
    EXPECT_THAT(damage.Take(), ElementsAre("7 -50 44 0"));
}

}  // namespace ZoMobile
