/*
 * Checks how the figures of other players and NPCs move and look when reports from the server
 * arrive in various orders. Build spawns a player and waits until its model has loaded; the test
 * then raises session events or feeds packets, steps frames and reads the current action, position
 * or scale. Many cases send the spawn record again for somebody already there, which must refresh
 * the figure without undoing what it is doing, except that it brings the dead back to their feet.
 */
#include <thread>

#include "actors/network_target.h"
#include "catalogs/character_models.h"
#include "catalogs/lazy_table.h"
#include "catalogs/npc_tables.h"
#include "catalogs/skill_catalog.h"
#include "character/rig/character_rig.h"
#include "character/rig/combat_motion.h"
#include "content/async_cache.h"
#include "engine/assets/asset_store.h"
#include "quality/visual_sizes.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/self/magic.h"
#include "tests/world/entities/figures_rig.h"
#include "world/entities/npcs/npc_animator_binder.h"
#include "world/entities/plates/rank_marks.h"
#include "world/entities/players/remote_players.h"

namespace ZoMobile {

TEST_F(Figures, TheRevivedDoNotKeepLying) {
    ZoCleanCharacterRig& rig4 = Build(Player(4));
    rig->Nearby().OnPlayerDied(4);
    Frames(100);
    EXPECT_EQ(rig4.CurrentActionName(), "dead2");
    Appear(Player(4));
    Frames(20);
    EXPECT_EQ(rig4.IdleActionName(), "breath");
    EXPECT_EQ(rig4.CurrentActionName(), "breath");
}

TEST_F(Figures, TheDeadGoOnLyingInOtherClothes) {
    rig.Receive(WizUserInout, u8(1), u8(0), u16(4), Realm::PlayerRecord(Player(4)).View());
    ZoCleanCharacterRig& rig4 = Build(Player(4));
    rig.Receive(WizDead, u16(4));
    Frames(100);
    const SceneObject& head = *rig4.Owner().FindBelow("Head");
    // Measured after the fall has ended, as the height to compare with.
    const float lying = head.Position().y;
    rig.Receive(WizUserlookChange, u16(4), u8(6), u32(120010000));
    // Looks at each frame, because a figure that stood up and fell again would be lying once more
    // at the end.
    for (int frame = 0; frame < 60; ++frame) {
        Frames(1);
        ASSERT_EQ(rig4.CurrentActionName(), "dead2");
        ASSERT_NEAR(head.Position().y, lying, 0.1f) << "and does not fall once more";
        ASSERT_FALSE(sync->FindPlayer(4)->Get<NetworkTarget>()->IsAlive());
    }
    rig.Receive(WizUserInout, u8(1), u8(0), u16(4), Realm::PlayerRecord(Player(4)).View());
    Frames(60);
    EXPECT_EQ(rig4.CurrentActionName(), "breath");
    EXPECT_TRUE(sync->FindPlayer(4)->Get<NetworkTarget>()->IsAlive());
}

/// Their clients say that they sit no more.
TEST_F(Figures, WhoDiesSittingIsNotSeenToGetUp) {
    ZoCleanCharacterRig& rig4 = Build(Player(4));
    rig->States().OnPlayerRestChanged(4, 2);
    Frames(10);
    rig->Nearby().OnPlayerDied(4);
    // The end of the rest arrives after the death and must not replace the action of dying.
    rig->States().OnPlayerRestChanged(4, 1);
    Frames(100);
    EXPECT_EQ(rig4.CurrentActionName(), "dead2");
    Appear(Player(4));
    Frames(20);
    EXPECT_EQ(rig4.CurrentActionName(), "breath");
}

TEST_F(Figures, ARunnerWhoLooksDifferentDoesNotStepBack) {
    PlayerSpawnInfo info = Player(4, {100, 10, 80});
    SceneObject& actor = Build(info).Owner();
    info.Position.x = 101;
    rig->Nearby().OnPlayerMoved({.UserId = 4, .Position = info.Position, .Speed = 45, .Flag = 1});
    // In these 0.3 s the figure runs on past 101, the last place reported.
    Frames(30, 0.01);
    info.Level = 61;
    // The record still says 101, which is behind the figure by now; taking it literally would pull
    // the runner back.
    Appear(info);
    for (float before = 101; before < 102; before = actor.Position().x) {
        Frames(1, 0.01);  // it goes on ahead of the next report
        ASSERT_GT(actor.Position().x, before);
    }
}

TEST_F(Figures, WhoRunsUpAndStrikesIsSeenToDoSo) {
    constexpr std::uint32_t Spell = 103001;
    // Replaces the whole static catalog with one spell, so it has to be reset at the end.
    ZoSkillCatalog::Use({{.Id = Spell, .CastTime = 10, .CastAnimation = 40, .PrimaryType = 3, .Moral = 7}});
    ZoCleanCharacterRig& rig4 = Build(Player(4, {100, 10, 70}));
    Appear(Monster(10, {104, 10, 90}));
    const Vec3 foe = Await(10).Position();
    Vec3 at{100, 10, 70};
    // Once with a blow and once with a spell. The second run goes on from where the first one
    // ended.
    for (const bool casts : {false, true}) {
        auto report = [&](std::int16_t speed) {
            rig->Nearby().OnPlayerMoved({.UserId = 4, .Position = at, .Speed = speed, .Flag = speed > 0});
        };
        // Twenty steps of 0.45 m make 9 m, so the runner stops at z 79 and then at 88.
        for (int step = 0; step < 20; ++step, at.z += 0.45f) {
            report(45);
            Frames(5);
        }
        report(0);
        if (casts)
            rig->Magic().OnMagicProcess(
                {.Stage = SkillStep::Cast, .SkillId = Spell, .CasterId = 4, .TargetId = 10});
        else
            rig->States().OnPlayerAttacked(4, 10);
        for (int frame = 0; frame < 20; ++frame) {
            Frames(1);
            // The stop was reported just before, and neither it nor the last bit of the way may
            // cut the strike short.
            ASSERT_TRUE(rig4.IsOneShotPlaying()) << casts << ", frame " << frame;
        }
        const Vec3 way = foe - rig4.Owner().Position();
        const float yaw = ToEuler(rig4.Owner().Rotation()).y;
        // The run goes along z, at 0 degrees. From z 79 the foe is at about 20 degrees and from 88
        // at about 63, so without turning the figure would miss the margin of 15 both times.
        EXPECT_NEAR(DeltaAngle(yaw, glm::degrees(std::atan2(way.x, way.z))), 0, 15);
    }
    ZoSkillCatalog::Reset();
}

TEST_F(Figures, PlayersSitDownAndStandUpAsTheyAreToldTo) {
    ZoCleanCharacterRig& rig4 = Build(Player(4));
    rig->States().OnPlayerRestChanged(4, 2);
    EXPECT_EQ(rig4.CurrentActionName(), "SitDown");
    Frames(200);
    EXPECT_EQ(rig4.CurrentActionName(), "SitDown_Breath");
    // Moving ends the sitting by itself; no message about the rest is sent.
    rig->Nearby().OnPlayerMoved({.UserId = 4, .Position = {108, 10, 100}, .Speed = 45, .Flag = 1});
    EXPECT_EQ(rig4.IdleActionName(), "breath");
    Frames(10);
    EXPECT_EQ(rig4.CurrentActionName(), "run");
}

TEST_F(Figures, WeaponsDecideTheBlow) {
    ZoCleanCharacterRig& rig4 = Build(Player(4));
    SceneObject* actor = sync->FindPlayer(4);
    EXPECT_TRUE(ZoCleanCombatMotion::TryPlayAttack(actor, false));
    EXPECT_EQ(rig4.CurrentActionName(), "attack_Punch0_A");
    EXPECT_TRUE(ZoCleanCombatMotion::TryPlayAttack(actor, false));
    EXPECT_EQ(rig4.CurrentActionName(), "attack_Punch0_B") << "each second blow is another take";
    EXPECT_TRUE(ZoCleanCombatMotion::TryPlayAttack(actor, true));
    EXPECT_TRUE(rig4.CurrentActionName().starts_with("magic0"));
    EXPECT_FALSE(ZoCleanCombatMotion::TryPlayAttack(&player->Owner(), false)) << "without a figure";

    const struct {
        std::uint32_t weapon;
        const char* blow;
    } cases[] = {{149111000, "attack_TwoHand0"},
                 {121101000, "attack_sword0"},
                 {111311000, "attack_Dagger0"},
                 {170101000, "Shoot_Arrow"},
                 {120510000, "attack_blunt0"}};
    // Each weapon gets a player of its own, counted from 5 because 4 is already there.
    std::uint16_t id = 5;
    for (const auto& [weapon, blow] : cases) {
        PlayerSpawnInfo armed = Player(id++);
        // The weapon is at index 6 of the worn items.
        armed.EquippedItemIds = AppearanceItems{0, 0, 0, 0, 0, 0, weapon, 0};
        ZoCleanCharacterRig& figure = Build(armed);
        EXPECT_TRUE(ZoCleanCombatMotion::TryPlayAttack(&figure.Owner(), false));
        // Only the beginning is compared, as one blow can have several takes.
        EXPECT_THAT(std::string(figure.CurrentActionName()), testing::StartsWith(blow)) << weapon;
    }
}

TEST_F(Figures, AGiantWhoChangesAnItemIsAimedAtAsBefore) {
    PlayerSpawnInfo info = Player(4);
    SceneObject& actor = Build(info).Owner();
    // Taken before the figure grows. The later refresh must not measure the grown body instead.
    const float height = actor.Get<NetworkTarget>()->AimHeight();
    RemotePlayers::ShowVisualState(actor, 3, 2);
    Frames(100);
    ASSERT_GT(actor.LocalScale().y, 1.5f);
    info.WingItemId = 5;
    info.Abnormal = 2;
    Appear(info);
    Frames(30);
    EXPECT_EQ(actor.Get<NetworkTarget>()->AimHeight(), height);
    ZoVisualSizeSettings::Nudge(VisualSize::Camera, 1);
    EXPECT_GT(actor.LocalScale().y, 1.5f) << "a setting does not shrink it";
    // The sizes are static and would reach into the next test.
    ZoVisualSizeSettings::Reset();
}

TEST_F(Figures, MarksOfRankAndRebirthAreThere) {
    // 200 is the last rank here that has a picture; the next one gives an empty sprite and does
    // not throw.
    EXPECT_TRUE(RankMarks::Resolve(0, 200).sprite);
    EXPECT_FALSE(RankMarks::Resolve(0, 201).sprite);
    EXPECT_TRUE(RankMarks::RebirthWing());
}

TEST_F(Figures, NpcsStandOnTheGroundInTheirOwnModelOrInAnybodys) {
    // The first picture has a model of its own; the second has none and gets the common humanoid.
    const struct {
        std::uint16_t picture;
        const char* model;
    } cases[] = {{1002, "ClientNpcModel"}, {4711, "UnconvertedNpcHumanoid"}};
    for (const auto& c : cases) {
        Appear(NpcSpawnInfo{
            .NpcId = c.picture, .ProtoId = 1, .PictureId = c.picture, .Kind = 2, .Position = {95, 10, 100}});
        SceneObject* model = Await(c.picture).Child(c.model);
        ASSERT_TRUE(model) << c.picture;
        Frames(5);
        // The ground is at 10, so the ankle has to be 4 to 20 cm above it, neither sunk in nor
        // floating.
        EXPECT_NEAR(model->FindBelow("LeftAnkle")->Position().y, 10.12f, 0.08f) << c.picture;
        EXPECT_TRUE(model->GetBelow<ZoNpcAnimatorBinder>()) << c.picture;
    }
}

}  // namespace ZoMobile
