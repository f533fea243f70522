/*
 * Presses skills against a simulated server and checks whether a press is accepted, what is sent
 * for it and how the answers change the local state. Every test starts with the small catalogue
 * that SkillTest installs, from which Row takes copies to alter. Use presses a skill, Acts hands
 * over and empties what was sent, Hear plays an answer, and Wait or Frames let time pass. The
 * steps of a cast are 1 begun, 2 released, 3 effect and 4 cancelled or refused; a skill without
 * cast time goes straight to 3.
 */
#include "base/numbers.h"
#include "catalogs/combat_skill_rules.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "control/skills/arrow_gate.h"
#include "control/skills/ground_skill_target.h"
#include "control/skills/skill_range.h"
#include "control/skills/skill_supplies.h"
#include "control/targets/line_of_sight.h"
#include "control/walking/sit_controller.h"
#include "effects/skills/fx_carriers.h"
#include "session/items/items.h"
#include "session/nearby/nearby.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "tests/control/fight_rig.h"
#include "world/terrain/ground.h"

namespace ZoMobile {

namespace {

constexpr u32 Blow = 101001, Shout = 101002, Bolt = 101003, Heal = 101004, Raise = 101005, Storm = 101006,
              Volley = 108515, Pouch = 101007, Stun = 101008;
constexpr u32 Bow = 170'101'000, Arrow = 391'010'000;

}  // namespace

struct SkillTest : FightTest {
    SkillTest() {
        // Cooldown and CastTime are in tenths of a second: Blow's 30 are 3 seconds, Bolt's 10 are
        // one. The rows differ in range, kind of target, item and cast time, so that a test can
        // pick the one that shows its rule.
        ZoSkillCatalog::Use({
            {.Id = Blow,
             .Name = "Blow",
             .Mana = 10,
             .Range = 3,
             .Cooldown = 30,
             .CastAnimation = 1,
             .PrimaryType = 1,
             .Moral = 7},
            {.Id = Shout,
             .Name = "Shout",
             .Mana = 20,
             .CastAnimation = 1,
             .PrimaryType = 4,
             .Moral = 1,
             .Type4Duration = 60,
             .Type4BuffType = 4},
            {.Id = Bolt,
             .Name = "Bolt",
             .Range = 14,
             .CastTime = 10,
             .Cooldown = 50,
             .CastAnimation = 1,
             .ProjectileFx = 5,
             .PrimaryType = 3,
             .Moral = 7},
            {.Id = Heal,
             .Name = "Heal",
             .Range = 14,
             .CastTime = 10,
             .CastAnimation = 1,
             .PrimaryType = 3,
             .Moral = 2},
            {.Id = Raise, .Name = "Raise", .Range = 10, .CastAnimation = 1, .PrimaryType = 5, .Moral = 25},
            {.Id = Storm,
             .Name = "Storm",
             .Range = 16,
             .CastAnimation = 1,
             .PrimaryType = 3,
             .Moral = 10,
             .AreaRadius = 5},
            {.Id = Volley,
             .Name = "Volley",
             .Range = 20,
             .UseItem = Arrow,
             .CastTime = 10,
             .CastAnimation = 1,
             .ProjectileFx = 5,
             .PrimaryType = 2,
             .Moral = 7,
             .ProjectileCount = 3},
            {.Id = Pouch,
             .Name = "Pouch",
             .UseItem = 379'059'000,
             .CastAnimation = 1,
             .PrimaryType = 4,
             .Moral = 1},
            {.Id = Stun, .Name = "Stun", .Range = 3, .CastAnimation = 1, .PrimaryType = 1, .Moral = 7},
        });
    }
    // The id must be in the catalogue in use at that moment, as the result of TryGet is
    // dereferenced at once. The copy is unlocked because a locked skill is refused.
    static Skill Row(u32 id) {
        Skill skill = *ZoSkillCatalog::TryGet(id);
        skill.Unlocked = true;
        return skill;
    }
    bool Use(u32 id) { return FightTest::Use(Row(id)); }
    /// Why it was refused.
    std::string Refusal(u32 id) {
        // Emptied first, so that an empty result means that nothing was said. Packets sent earlier
        // must have been taken before, or the check below counts them against this press.
        notices->last.clear();
        EXPECT_FALSE(Use(id));
        EXPECT_THAT(Acts(), IsEmpty());
        // Of a notice such as "Stun [114509]: Hedef menzil dışında" the part behind the first
        // colon and blank is the reason. Without a colon the whole text is returned.
        const auto colon = notices->last.find(": ");
        return colon == std::string::npos ? notices->last : notices->last.substr(colon + 2);
    }
    void TakeBow() {
        rig->Items().Inventory().Slot(ZoInventory::LeftHand).Id = Bow;
        Bag(0) = {.Id = Arrow, .Count = 100};
    }
    const ZoCleanCharacterRig& TakeBody() {
        std::string error;
        return *ZoCleanCharacterPrefabs::TryInstantiate(&walker->Owner(), 1, 101, error);
    }
};

// ---- The decision

TEST_F(SkillTest, ARefusalSaysWhy) {
    EXPECT_EQ(Refusal(Blow), "Önce uygun hedef seç");
    Target(2);
    // For a locked skill the name comes after the colon, so the raw notice is compared instead of
    // what Refusal cuts out.
    Skill locked = Row(Blow);
    locked.Unlocked = false;
    EXPECT_FALSE(FightTest::Use(locked));
    EXPECT_EQ(notices->last, "Skill kullanılamıyor: Blow [101001]");
    EXPECT_EQ(Refusal(Raise), "Bu hedef için skill kullanılamaz");
    EXPECT_EQ(Refusal(Pouch), "Envanterde eşya kalmadı");
    rig->Self().SelfInfo().MP = 9;
    EXPECT_EQ(Refusal(Blow), "Yetersiz MP");
    rig->Self().SelfInfo().MP = 500;
    EXPECT_EQ(Refusal(Volley), "") << "without a bow nobody expects it";
    ASSERT_TRUE(Use(Blow));
    Acts();
    EXPECT_EQ(Refusal(Stun), "Önceki skill bitmedi");
    // One second into the 3 seconds of cooldown the refusal is silent; after two, with one left,
    // it is explained.
    Wait(1);
    EXPECT_EQ(Refusal(Blow), "") << "the server has not answered";
    Wait(1);
    EXPECT_EQ(Refusal(Blow), "Skill bekleme süresinde");
    SceneObject& wall = SceneObject::Make("Collision_Wall");
    wall.SetPosition({95, 9, 101});
    // The triangle spans x 95 to 105 in the plane z = 101, halfway between the player at z 100 and
    // the target at z 102.
    wall.Add<MeshCollider>().SetMesh(CollisionMesh::Make({{0, 0, 0}, {10, 0, 0}, {5, 9, 0}}, {0, 1, 2}));
    EXPECT_EQ(Refusal(Stun), "Arada engel var");
    EXPECT_EQ(Refusal(Stun), "") << "once is enough";
    rig->Self().SelfInfo().HP = 0;
    EXPECT_EQ(Refusal(Shout), "");
}

TEST_F(SkillTest, EachKindTellsTheServerWhatItNeeds) {
    // The target has id 10 and the player 321, which is where those numbers in the packets come
    // from.
    Target(2);
    EXPECT_TRUE(Use(Blow));
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Blow, 10, 1, 1)));
    Wait(1);
    EXPECT_TRUE(Use(Shout));
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Shout, 321)));
    Wait(1);
    EXPECT_TRUE(Use(Bolt));
    EXPECT_THAT(Acts(), ElementsAre(Step(1, Bolt, 10, 0, 0, 0, 1)));
}

TEST_F(SkillTest, HelpGoesToFriendsAndElseToOneself) {
    NetworkTarget& friendly = Add(Player(9, {100, 10, 105}));
    selector->SetTarget(&friendly);
    EXPECT_EQ(Refusal(Raise), "Bu hedef için skill kullanılamaz") << "it lives";
    rig.Sent();
    EXPECT_TRUE(Use(Heal));
    EXPECT_THAT(Acts(), ElementsAre(Step(1, Heal, 9)));
    casting->CancelLocalCast();
    Wait(2);
    // Once the friend is dead it may be raised, while healing falls back on the player, although
    // the friend was the one selected.
    rig->Nearby().OnPlayerDied(9);
    rig.Sent();
    EXPECT_TRUE(Use(Raise));
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Raise, 9)));
    Wait(2);
    EXPECT_TRUE(Use(Heal));
    EXPECT_THAT(Acts(), ElementsAre(Step(1, Heal, 321))) << "the dead cannot be healed";
}

TEST_F(SkillTest, ItWalksIntoRangeAndCastsThere) {
    Target(14);
    // True means accepted: the skill is kept while the walker closes in, and nothing is sent
    // before it is in range.
    EXPECT_TRUE(Use(Blow));
    EXPECT_THAT(Acts(), IsEmpty());
    Frames(110);
    EXPECT_EQ(Acts().size(), 1u);
    EXPECT_FALSE(walker->FollowActive());

    walker->PlaceAt({100, 10.03f, 100});
    PlayerSitController::Toggle();
    Wait(3);
    EXPECT_TRUE(Use(Blow));
    EXPECT_FALSE(walker->MovementLocked) << "it gets up for that";
    casting->CancelApproach(true);

    Wait(1);
    walker->PlaceAt({100, 10.03f, 111});
    Skill snipe = Row(Stun);
    snipe.Id = 114509;  // only from 5 metres on
    EXPECT_FALSE(FightTest::Use(snipe));
    EXPECT_EQ(notices->last, "Stun [114509]: Hedef menzil dışında");
}

TEST_F(SkillTest, WhatIsUsedOnTheWayDoesNotEndIt) {
    Target(18);
    ASSERT_TRUE(Use(Blow));
    // Still on the way after half a second. Shout goes to the player itself and needs no range, so
    // the pending blow survives it.
    Wait(0.5);
    EXPECT_TRUE(Use(Shout));
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Shout, 321)));
    Wait(5);
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Blow, 10, 1, 1)));
    EXPECT_FALSE(walker->FollowActive());

    Wait(3);
    walker->PlaceAt({100, 10.03f, 100});
    ASSERT_TRUE(Use(Blow));
    ASSERT_TRUE(Use(Storm));
    EXPECT_FALSE(casting->Approaching()) << "the blow would end the aiming";
}

TEST_F(SkillTest, ShotsThatFollowEachOtherMakeWayForWhatThePlayerDoes) {
    constexpr u32 Shot = 102003;
    Skill shot = Row(Volley);
    shot.Id = Shot;
    shot.CastTime = 5;
    shot.ProjectileCount = 1;
    ZoSkillCatalog::Use({shot, Row(Heal), Row(Storm)});
    // In class 102 a basic attack fires skill 102003, which then repeats by itself.
    self.ClassId = 102;
    Enter();
    TakeBow();
    Target(20);
    combat->TryBasicAttack();
    EXPECT_THAT(Acts(), ElementsAre(Step(1, Shot, 10, 0, 0, 0, 1)));
    // Tries once a frame until the press is taken, for at most 100 frames, and confirms the shot
    // after each refusal. Afterwards the arrow in flight may land and its packets are thrown away,
    // so the next Acts shows what the pressed skill sent.
    auto press = [this](const Skill& skill) {
        for (int i = 0; i < 100 && !FightTest::Use(skill); ++i) {
            Hear(1, Shot, 10);
            Frames(1);
        }
        Wait(0.45);  // the last arrow lands
        Acts();
    };
    Skill curse = Row(Heal);
    // Moral 7 turns the heal into a spell on the enemy. Its range of 14 falls short of the 20
    // metres, so it begins with a walk.
    curse.Moral = 7;
    press(curse);
    ASSERT_TRUE(casting->Approaching());
    Wait(1);
    EXPECT_THAT(Acts(), ElementsAre(Step(1, Heal, 10)));
    Hear(1, Heal, 10);

    press(Row(Storm));
    auto& aim = *casting->Owner().Get<ZoGroundSkillTarget>();
    // As long as the finger holds the aim, the repeating shots must pause; they resume after the
    // release.
    aim.BeginDrag(3, {600, 300});
    Wait(2);
    EXPECT_THAT(Acts(), IsEmpty());
    ASSERT_TRUE(aim.IsAiming());
    aim.Release(3, {600, 300}, false);
    EXPECT_EQ(Acts().size(), 1u);
    Wait(1);
    EXPECT_EQ(Acts().size(), 1u) << "the shots go on by themselves";
}

TEST_F(SkillTest, AnArcherLearnsWhatIsMissing) {
    constexpr u32 Shot = 102003;
    Skill shot = Row(Volley);
    shot.Id = Shot;
    shot.Mana = 10;
    shot.ProjectileCount = 1;
    ZoSkillCatalog::Use({shot});
    rig->Self().SelfInfo().ClassId = 102;
    rig->Self().OnSelfStatsChanged(rig->Self().SelfInfo());
    TakeBow();
    Target(5);
    const auto attack = [this] {
        notices->last.clear();
        combat->TryBasicAttack();
        Frames(20);
        return notices->last;
    };
    rig->Self().SelfInfo().MP = 9;
    EXPECT_THAT(attack(), testing::EndsWith("Yetersiz MP"));
    notices->last.clear();
    // Lack of mana only pauses the attack: it says no more, lets the player sit, and stands up and
    // shoots once 10 points are there. Lack of arrows, tested last, ends it.
    Frames(50);
    EXPECT_THAT(notices->last, IsEmpty()) << "once is enough";
    PlayerSitController::Toggle();
    rig.Sent();
    Frames(50);
    EXPECT_TRUE(walker->MovementLocked) << "it may rest meanwhile";
    EXPECT_THAT(rig.Sent(), IsEmpty());
    rig->Self().SelfInfo().MP = 10;
    Frames(20);
    EXPECT_EQ(Acts().size(), 1u) << "it goes on by itself";
    EXPECT_FALSE(walker->MovementLocked);
    combat->StopOnlineAutoAttack();
    Wait(3);
    Acts();

    Bag(0) = {};
    EXPECT_THAT(attack(), testing::EndsWith("Envanterde eşya kalmadı"));
    EXPECT_FALSE(combat->IsAutoAttacking());
}

TEST_F(SkillTest, APressThatComesALittleEarlyWaits) {
    Target(2);
    ASSERT_TRUE(Use(Blow));
    Hear(3, Blow, 10);
    // 0.15 of the 3 seconds are left. Use still returns false, but the press is remembered and
    // goes out by itself within the next 10 frames, 0.2 seconds.
    Wait(2.85);
    EXPECT_FALSE(Use(Blow));
    Acts();
    Frames(10);
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Blow, 10, 1, 1)));
}

TEST_F(SkillTest, TheSpotOfAnEarlyPressIsChosenAtOnceAndWaitsWithIt) {
    Target(2);
    auto& aim = casting->Owner().GetOrAdd<ZoGroundSkillTarget>();
    // Strikes and stops the given number of seconds before the next skill is possible, taking 0.65
    // seconds as the time a stun blocks: strike(0.3) waits 0.35. That is too early for a press to
    // be remembered, while 0.1 is close enough.
    auto strike = [this](double left) {
        ASSERT_TRUE(Use(Stun));
        Wait(0.65 - left);
        Acts();
    };
    strike(0.3);
    EXPECT_EQ(Refusal(Storm), "Önceki skill bitmedi");
    EXPECT_FALSE(aim.IsAiming());
    Wait(2);

    strike(0.1);
    ASSERT_TRUE(Use(Storm)) << "the finger that pressed it is still there";
    aim.BeginDrag(3, {600, 300});
    // The release fixes the spot, but nothing is sent before the stun is over. The finger did not
    // move, so the spot is that of the target, (100, 10, 102).
    aim.Release(3, {600, 300}, false);
    EXPECT_THAT(Acts(), IsEmpty());
    Wait(0.2);
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Storm, 0xFFFF, 100, 10, 102)));
    EXPECT_FALSE(aim.IsAiming()) << "no later tap casts it";

    Wait(2);
    strike(0.1);
    EXPECT_FALSE(Use(Blow)) << "it waits";
    ASSERT_TRUE(Use(Storm));
    Wait(0.2);
    EXPECT_TRUE(aim.IsAiming()) << "the newer press counts";
    EXPECT_THAT(Acts(), IsEmpty());
}

// ---- Casts and flights

TEST_F(SkillTest, ACastIsReleasedWhenItIsOver) {
    Target(10);
    ASSERT_TRUE(Use(Bolt));
    Acts();
    // 10 and 38 frames of 0.02 seconds make 0.96, just short of the cast time of one second; 4
    // more pass it. The flight over 10 metres then ends within 15 frames.
    Frames(10);
    Hear(1, Bolt, 10);
    Frames(38);
    EXPECT_THAT(Acts(), IsEmpty());
    Frames(4);
    EXPECT_THAT(Acts(), ElementsAre(Step(2, Bolt, 10, 0, 0, 0, 1)));
    Frames(15);
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Bolt, 10, 0, 0, 0, 1))) << "it has hit";
    EXPECT_FALSE(casting->CastRunning());
}

TEST_F(SkillTest, ACastEndsWithoutAnAnswerByWalkingAndWithItsTarget) {
    NetworkTarget& wolf = Target(10);
    const auto& body = TakeBody();
    const auto cancelled = Packet(WizMagicProcess, u8(4), Bolt, u16(321), u16(10), i16(0), i16(0), i16(0),
                                  i16(0), i16(0), i16(0), i16(0));
    ASSERT_TRUE(Use(Bolt));
    Acts();
    // The server stays silent. After 2 seconds the pose is still held; after 3.2 the cast has been
    // given up and leaves no cooldown.
    Frames(100);
    EXPECT_TRUE(body.IsOneShotPlaying());
    Frames(60);
    EXPECT_THAT(Acts(), ElementsAre(cancelled));
    EXPECT_FALSE(body.IsOneShotPlaying()) << "nor does it stand in the pose of the cast for good";
    EXPECT_EQ(casting->WaitFor(Bolt).left, 0);

    ASSERT_TRUE(Use(Bolt));
    Acts();
    Input::Push({.kind = InputEvent::Kind::KeyDown, .key = Key::D});
    Frames(3);
    EXPECT_THAT(Acts(), ElementsAre(cancelled));
    Input::Push({.kind = InputEvent::Kind::KeyUp, .key = Key::D});
    Frames(60);

    ASSERT_TRUE(Use(Bolt));
    Acts();
    wolf.Dead = true;
    Frames(2);
    EXPECT_THAT(Acts(), ElementsAre(cancelled));
}

TEST_F(SkillTest, ACastThatLosesItsTargetOrTheLineAtTheLastMomentCanBeRepeated) {
    NetworkTarget& wolf = Target(10);
    const auto cast = [this] {
        ASSERT_TRUE(Use(Bolt));
        Hear(1, Bolt, 10);
        // Stops 0.05 seconds before the end of the cast. The single frame of 0.1 seconds that
        // follows then holds both the loss and the moment of release, which is the case to be
        // tested.
        Wait(0.95);
        Acts();
    };
    cast();
    wolf.Dead = true;
    Frames(1, 0.1);
    EXPECT_THAT(Acts(), ElementsAre(Step(4, Bolt, 10)));
    EXPECT_EQ(casting->WaitFor(Bolt).left, 0);

    wolf.Dead = false;
    selector->SetTarget(&wolf);
    cast();
    rig.servers.back()->Drop("line");
    Frames(1, 0.1);
    EXPECT_FALSE(casting->CastRunning());
    EXPECT_EQ(casting->WaitFor(Bolt).left, 0);
}

TEST_F(SkillTest, OnASlowLineTheEndOfACastDoesNotEndTheNext) {
    Target(10);
    // Each cancelled cast still has an answer under way. With two outstanding, the first two step
    // 4 packets must be charged to them, although they name the same skill and target as the
    // running cast; the third is its own.
    for (int cancelled = 0; cancelled < 2; ++cancelled) {
        ASSERT_TRUE(Use(Bolt));
        casting->CancelLocalCast();
        Frames(5);
    }
    ASSERT_TRUE(Use(Bolt));
    for (int echo = 0; echo < 2; ++echo) {
        Hear(4, Bolt, 10);
        EXPECT_TRUE(casting->CastRunning());
    }
    Hear(4, Bolt, 10);
    EXPECT_FALSE(casting->CastRunning()) << "that one is meant";
}

TEST_F(SkillTest, OnASlowLineTheEndOfACastLeavesTheNextItsCooldown) {
    Target(10);
    ASSERT_TRUE(Use(Bolt));
    casting->CancelLocalCast();
    Frames(5);
    ASSERT_TRUE(Use(Bolt));
    Hear(1, Bolt, 10);
    // The second cast is over by then and its 5 seconds of cooldown are running. The late answer
    // belongs to the first cast and must not clear them, as a refusal of the second would.
    Wait(1.2);
    ASSERT_FALSE(casting->CastRunning());
    Hear(4, Bolt, 10);
    EXPECT_GT(casting->WaitFor(Bolt).left, 3);
}

TEST_F(SkillTest, OnASlowLineNobodyTakesThePoseOfACastThatIsOver) {
    Target(10);
    const auto& body = TakeBody();
    for (const u32 next : {0u, Heal, Bolt}) {
        ASSERT_TRUE(Use(Bolt));
        casting->CancelLocalCast();
        if (next) {
            ASSERT_TRUE(Use(next));
            Hear(1, next, 10);
            // The begin heard after the waits therefore belongs to the second cast, which is over
            // by then.
            if (next == Bolt) Hear(4, Bolt, 10);  // both were about the first one
            Wait(1.5);
            Hear(3, next, 10);
        }
        Wait(2);
        ASSERT_FALSE(body.IsOneShotPlaying());
        Hear(1, Bolt, 10);
        EXPECT_FALSE(body.IsOneShotPlaying()) << next;
        Hear(4, Bolt, 10);
    }
    Hear(1, Heal, 321);
    EXPECT_TRUE(body.IsOneShotPlaying()) << "the server casts that by itself";
}

TEST_F(SkillTest, ArrowsFanOutToWhoStandsInTheirWay) {
    TakeBow();
    Target(20);
    Add(Monster(11, {100 - 3, 10, 100 + 11.2f}));  // 15 degrees to the left
    ASSERT_TRUE(Use(Volley));
    Hear(1, Volley, 10);
    Acts();
    Frames(30);
    EXPECT_THAT(Acts(), ElementsAre(Step(2, Volley, 10, 0, 0, 0, 1)));
    // Arrow 1 reaches the target and arrow 2 the monster beside the line. The third meets nobody,
    // so no third hit is sent.
    Frames(15);
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Volley, 10, 0, 0, 0, 1), Step(3, Volley, 11, 0, 0, 0, 2)));
}

TEST_F(SkillTest, ASlowLineDoesNotShowVolleysTwice) {
    auto flying = [] { return World::Current().FindAll<ZoArrowFallback>().size(); };
    TakeBow();
    Target(20);
    for (int shot = 0; shot < 2; ++shot) {
        ASSERT_TRUE(Use(Volley));
        Hear(1, Volley, 10);
        Frames(25);
        EXPECT_EQ(flying(), 3u);
        Frames(55);
    }
    // Both releases were shown when they were fired here, so their late echoes must add no arrows.
    // That uses up what was shown ahead, and a third release is drawn as new.
    for (int shot = 0; shot < 2; ++shot) {
        Hear(2, Volley, 10);
        EXPECT_EQ(flying(), 0u);
        Frames(10);
    }
    Hear(2, Volley, 10);
    EXPECT_EQ(flying(), 3u) << "that was not shown yet";
}

TEST_F(SkillTest, AStormIsAimedAtTheGround) {
    ASSERT_TRUE(Use(Storm));
    auto& aim = *casting->Owner().Get<ZoGroundSkillTarget>();
    ASSERT_TRUE(aim.IsAiming());
    EXPECT_THAT(Acts(), IsEmpty());
    // The spot is sent in whole metres: 102.4 and 108.2 become 102 and 108.
    EXPECT_TRUE(aim.Tap(Vec2(camera->ToScreen({102.4f, 10, 108.2f}))));
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Storm, 0xFFFF, 102, 10, 108)));
    EXPECT_FALSE(aim.IsAiming());

    Wait(2);
    ASSERT_TRUE(Use(Storm));
    aim.BeginDrag(3, {100, 100});
    aim.Drag(3, {100, 120});
    Frames(1);
    // The last argument calls the aiming off. Nothing is sent and nothing blocks afterwards, so
    // Storm can be used again without a wait.
    aim.Release(3, {100, 100}, true);
    EXPECT_FALSE(aim.IsAiming());
    EXPECT_THAT(Acts(), IsEmpty());

    ASSERT_TRUE(Use(Storm));
    // An automated skill may slip in while the player aims. The tap comes right behind Shout, so
    // Storm waits and goes out within the next 10 frames.
    ASSERT_TRUE(casting->Use({.skill = Row(Shout), .automated = true}));
    aim.Tap(Vec2(camera->ToScreen({102.4f, 10, 108.2f})));
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Shout, 321)));
    Frames(10);
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Storm, 0xFFFF, 102, 10, 108))) << "the place is kept meanwhile";
}

TEST_F(SkillTest, AStormHitsTheEnemyBehindTheCamera) {
    Target(-14);
    ASSERT_TRUE(Use(Storm));
    auto& aim = *casting->Owner().Get<ZoGroundSkillTarget>();
    // A finger that moves just a few pixels, here 3 and 1, counts as not having aimed, so the
    // storm falls on the selected enemy at z 86.
    aim.BeginDrag(3, {900, 100});
    Frames(3);
    aim.Release(3, {903, 101}, false);
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Storm, 0xFFFF, 100, 10, 86)));

    Wait(2);
    const Vec2 feet(camera->ToScreen(walker->Owner().Position())), ahead(camera->ToScreen({103, 10, 106}));
    ASSERT_TRUE(Use(Storm));
    aim.BeginDrag(3, {900, 100});
    Frames(3);
    // What counts is how far the finger has moved, not where it is: its shift on the screen is
    // added to the player's own feet, wherever the drag began.
    aim.Drag(3, Vec2(900, 100) + ahead - feet);
    Frames(1);
    aim.Release(3, Vec2(900, 100) + ahead - feet, false);
    EXPECT_THAT(Acts(), ElementsAre(Step(3, Storm, 0xFFFF, 103, 10, 106))) << "taken up at the own feet";
}

// ---- What the server says

TEST_F(SkillTest, ABuffRunsUntilTheServerEndsIt) {
    ASSERT_TRUE(Use(Shout));
    // The 90 seconds come from the server and win over the 60 in the catalogue. One second later
    // 89 are left, and 30 more make 119.
    Hear(3, Shout, 321, 1, 90);
    EXPECT_EQ(casting->Effects().SecondsOfBuff(Shout), 90);
    Wait(1);
    Acts();
    EXPECT_EQ(Refusal(Shout), "Buff zaten aktif. Kaldırmak için üstteki simgeye çift dokun.");
    rig->Magic().OnBuffExtended(Shout, 30);
    EXPECT_EQ(casting->Effects().SecondsOfBuff(Shout), 119);
    // 4 is the Type4BuffType of Shout: the end is told by buff type, not by skill id.
    rig->Magic().OnBuffTypeExpired(4);
    EXPECT_FALSE(casting->Effects().Running(Shout));
    Hear(3, Shout, 321, 1, 90);
    rig->Zones().OnZoneTeleport(21);
    EXPECT_FALSE(casting->Effects().Running(Shout)) << "its icon has gone, too";
}

TEST_F(SkillTest, WhatTheServerRefusesCanBeUsedAtOnce) {
    Target(2);
    ASSERT_TRUE(Use(Blow));
    EXPECT_NEAR(casting->WaitFor(Blow).left, 3, 0.01f);
    Hear(4, Blow, 10);
    EXPECT_LT(casting->WaitFor(Blow).left, 1);
    EXPECT_EQ(casting->Message(), "Skill sunucu tarafından reddedildi.");
}

// ---- Rules

TEST_F(SkillTest, BodiesAndWeaponsWidenTheRange) {
    NetworkTarget& bear = Target(10);
    // Radius 2 times scale 1.5 makes a body of 3 metres, which adds 2.5 to the reach: 13 becomes
    // 15.5. Without a target skill 1 already gets 3 metres on top of its 10, skill 101016 only 2.
    bear.Owner().Get<CapsuleCollider>()->Set({0, 1, 0}, 2, 4);
    bear.Owner().SetLocalScale(Vec3(1.5f));
    auto range = [](const Skill& skill, const NetworkTarget* target) {
        return ZoSkillRange::Maximum(skill, target).value_or(0);
    };
    EXPECT_FLOAT_EQ(range({.Id = 1, .Range = 10}, nullptr), 13);
    EXPECT_FLOAT_EQ(range({.Id = 101016, .Range = 10}, nullptr), 12);
    EXPECT_FLOAT_EQ(range({.Id = 1, .Range = 10}, &bear), 15.5f);
    EXPECT_FLOAT_EQ(range({.Id = 1}, nullptr), 0);
    // Skill 114509 has a lower limit too, and exactly 5 metres are already allowed.
    const Vec3 from(0), near(0, 0, 4.9f), far(0, 0, 5);
    const Skill snipe{.Id = 114509, .Range = 20};
    EXPECT_FALSE(ZoSkillRange::Contains(snipe, nullptr, from, near));
    EXPECT_TRUE(ZoSkillRange::Contains(snipe, nullptr, from, far));
}

TEST_F(SkillTest, SomeItemsServeInPlaceOfOthers) {
    auto has = [this](const Skill& skill) { return SkillSupplies::HasSkillReagent(&*rig, skill); };
    // A volley needs one arrow for each projectile, and they may lie in different slots: 2 are too
    // few, 2 + 1 suffice.
    const Skill volley{.UseItem = Arrow, .ProjectileCount = 3};
    Bag(0) = {.Id = Arrow, .Count = 2};
    EXPECT_FALSE(has(volley));
    Bag(1) = {.Id = Arrow, .Count = 1};
    EXPECT_TRUE(has(volley));
    Bag(0) = {.Id = 479'059'000, .Count = 1};
    EXPECT_TRUE(has({.UseItem = 379'059'000}));
    rig->Self().SelfInfo().ClassId = 103;
    EXPECT_FALSE(has({.UseItem = 379'059'000}));
}

TEST_F(SkillTest, ArrowsWaitForTheLastHitAndVolleysForEachOther) {
    constexpr u32 Plain = 108500, OtherVolley = 108555, Sequence = 108560;
    // The wait is counted from the shot, not from the hit. For Plain with a flight of 0.4 it is
    // 0.9, or 0.5 after landing; with hunts set that shrinks to 0.25, making 0.65. Firing the same
    // volley again takes longest, 1.25 seconds.
    const struct {
        u32 first, next;
        float flight;
        bool hunts;
        float wait;
    } cases[] = {{Plain, Plain, 0.4f, false, 0.9f},       {Plain, Plain, 0.4f, true, 0.65f},
                 {Volley, Volley, 0.1f, false, 1.25f},    {Volley, OtherVolley, 0.1f, true, 0.55f},
                 {Sequence, Sequence, 0.1f, false, 0.7f}, {Sequence, Sequence, 0.1f, true, 0.35f}};
    Wait(2);
    for (const auto& c : cases) {
        ArrowGate gate;
        const float start = Clock::Time(), landing = gate.MarkFlight({.Id = c.first}, c.flight);
        EXPECT_GT(gate.FlyingReadyAt({.Id = Plain}, c.hunts), landing) << "none leaves while one flies";
        Wait(c.flight + 0.001);
        gate.MarkHit();
        gate.EndFlight(landing);
        EXPECT_NEAR(gate.FlyingReadyAt({.Id = c.next}, c.hunts) - start, c.wait, 0.01f)
            << c.first << " " << c.next;
    }
}

TEST_F(SkillTest, AShotThatEndsInTheGroundIsReportedAsFallen) {
    TakeBow();
    Target(10);
    ASSERT_TRUE(Use(Volley));
    Hear(1, Volley, 10);
    auto& hill = SceneObject::Make("Hill").Add<MeshCollider>();
    hill.SetMesh(CollisionMesh::Make({{90, 13, 104}, {90, 13, 107}, {110, 13, 107}, {110, 13, 104}},
                                     {0, 1, 2, 0, 2, 3}));
    WorldGround::AddOverlay(hill);
    // The expected place comes from the same ray function and is rounded to whole metres like the
    // packet, so the test need not know where exactly the shot enters the hill.
    const auto z = i16(RoundToInt(ZoLineOfSight::GroundHit({100, 10, 100}, {100, 10, 110}, 1)->z));
    Acts();
    Frames(60);
    EXPECT_THAT(Acts(), ElementsAre(Step(2, Volley, 10, 0, 0, 0, 1), Step(3, Volley, 0xFFFF, 100, 13, z, 1),
                                    Packet(WizMagicProcess, u8(4), Volley, u16(321), u16(0xFFFF), i16(100),
                                           i16(13), z, i16(-101), i16(1), i16(0), i16(0))));
    EXPECT_EQ(notices->last, "Volley: mermi zemine çarptı");
}

TEST_F(SkillTest, ARepeatSlotGoesOnByItselfWhileItsClassAndManaAllow) {
    using Kind = RepeatedSkills::Kind;
    constexpr u32 Minor = 108705;
    ZoSkillCatalog::Use(
        {{.Id = Minor, .Name = "Minor", .Mana = 10, .CastAnimation = 1, .PrimaryType = 3, .Moral = 1}});
    RepeatedSkills& repeats = casting->Repeats();
    SelfPlayerInfo& self = rig->Self().SelfInfo();
    repeats.Toggle(Kind::Minor);
    EXPECT_EQ(notices->last, "Minör kullanılamıyor.");

    self.ClassId = 108;
    rig->Self().OnSelfStatsChanged(self);
    repeats.Toggle(Kind::Minor);
    // 50 frames are one second, so 9 or 10 casts mean about one every 0.1 seconds.
    Frames(50);
    EXPECT_THAT(Acts(), testing::AllOf(testing::SizeIs(testing::AllOf(testing::Ge(9u), testing::Le(10u))),
                                       testing::Each(Step(3, Minor, 321))));
    self.MP = 9;
    Frames(20);
    EXPECT_THAT(Acts(), IsEmpty());
    EXPECT_TRUE(repeats.Runs(Kind::Minor)) << "it waits for mana";
    // Mana is back before the slot is switched off, so the silence that follows is due to the
    // switch.
    self.MP = 500;
    repeats.Toggle(Kind::Minor);
    Frames(20);
    EXPECT_THAT(Acts(), IsEmpty());
}

}  // namespace ZoMobile
