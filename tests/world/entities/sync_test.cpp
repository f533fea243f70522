/*
 * Checks how NetworkWorldSync turns what the session reports into actors in the scene. The tests
 * feed the session, by direct calls or by packets through the rig, let frames pass and then look
 * at what stands in the world. New actors are built over several frames, so news can come before
 * there is a body to take it. Changes to a standing actor are often expected at once, and such
 * checks have no frame before them.
 */
#include "actors/network_target.h"
#include "base/log.h"
#include "effects/skills/skill_animation_player.h"
#include "engine/draw/animator/animator.h"
#include "quality/player_focus.h"
#include "session/events/siege.h"
#include "session/items/loot.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/self/genie.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "tests/world/entities/world_rig.h"
#include "world/entities/plates/nameplate.h"
#include "world/entities/remote_entity_mover.h"
#include "world/objects/anvil_object.h"
#include "world/objects/castle_gates.h"

namespace ZoMobile {

struct SyncTest : WorldTest {
    // Covers the ids in [from, to), so Shown(10, 20) asks for ten of them, players and NPCs alike.
    int Shown(int from, int to) const {
        int count = 0;
        for (int id = from; id < to; ++id) count += sync->FindActor(std::uint16_t(id)) != nullptr;
        return count;
    }
    // Renaming what it finds ends the loop and also keeps the object out of later counts: a second
    // call tells only what has appeared since the first.
    static int Named(std::string_view name) {
        int count = 0;
        while (SceneObject* one = World::Current().FindNamed(name)) one->SetName("Counted"), ++count;
        return count;
    }
    NetworkTarget& Target(std::uint16_t id) const { return *sync->FindActor(id)->Get<NetworkTarget>(); }
};

// The own character stands at x = 100, so player 1 is 2 m away, the monsters 5 m, player 2 20 m
// and player 3 300 m.
TEST_F(SyncTest, EverybodyAppearsTheNearestFirst) {
    Appear(Player(2, {120, 10, 100}));
    Appear(Player(1, {102, 10, 100}));
    Appear(Player(3, {400, 10, 100}));  // out of sight
    for (std::uint16_t id = 10; id < 20; ++id) Appear(Monster(id));
    Frames(3);
    EXPECT_LE(Shown(10, 20), 3) << "one a frame";
    // Stops at the first frame that shows either player; once both stand there, their order can no
    // longer be told.
    for (int frame = 0; frame < 40 && !sync->FindPlayer(1) && !sync->FindPlayer(2); ++frame) Frames(1);
    EXPECT_TRUE(sync->FindPlayer(1) && !sync->FindPlayer(2));
    Frames(20);
    EXPECT_EQ(Shown(10, 20), 10);
    EXPECT_TRUE(sync->FindPlayer(1) && sync->FindPlayer(2));
    EXPECT_FALSE(sync->FindPlayer(3));

    EXPECT_EQ(Target(1).DisplayName(), "Player1");
    EXPECT_FALSE(Target(1).IsHostile());
    EXPECT_TRUE(Target(10).IsHostile());
    // The ground is 10 m high, and actors are set 0.03 m above it.
    EXPECT_FLOAT_EQ(Target(1).Owner().Position().y, 10.03f);

    rig->Nearby().OnPlayerRemoved(1);
    rig->Nearby().OnNpcRemoved(10);
    EXPECT_FALSE(sync->FindPlayer(1) || sync->FindNpc(10));
}

TEST_F(SyncTest, ALateWorldKnowsWhatTheSessionKnows) {
    // The player is announced while nothing is bound, so Bind has to build from what the session
    // has kept. Binding the same session a second time must change nothing.
    sync->Unbind();
    rig.Receive(WizUserInout, u8(1), u8(0), u16(9), Realm::PlayerRecord(Player(9)).View());
    ASSERT_EQ(rig->Nearby().NearbyPlayers().size(), 1u);
    sync->Bind(*rig);
    sync->Bind(*rig);
    Frames(10);
    EXPECT_TRUE(sync->FindPlayer(9));
    PlayerSpawnInfo info = *rig->Nearby().FindPlayer(9);
    // A jump from z = 100 to 120. No frame passes before the check, so the actor must be put there
    // at once instead of walking.
    info.Position.z = 120;
    Appear(info);
    EXPECT_EQ(Target(9).Owner().Position().z, 120) << "farther than it could have walked";
}

TEST_F(SyncTest, WhatHappensDuringTheBuildIsMadeUpFor) {
    Appear(Player(4));
    // The move and the health both arrive before the first frame, when player 4 has no actor. They
    // have to be kept for it: it spawns at x = 105 and must end at 108 with 30 of 100 health.
    rig->Nearby().OnPlayerMoved({.UserId = 4, .Position = {108, 10, 100}, .Speed = 45, .Flag = 1});
    rig->Magic().OnTargetHP(4, 30, 100, false);
    Frames(60);
    EXPECT_NEAR(Target(4).Owner().Position().x, 108, 0.1f);
    EXPECT_EQ(Target(4).CurrentHP(), 30);
}

TEST_F(SyncTest, ARevivedPlayerWalksAgain) {
    Appear(Player(4));
    Frames(10);
    SceneObject* actor = sync->FindPlayer(4);
    rig->Nearby().OnPlayerDied(4);
    EXPECT_TRUE(actor->Get<RemoteEntityMover>()->Dead());
    EXPECT_FALSE(Target(4).IsAlive());
    // The repeated record is what revives the player. The pointer taken earlier shows that the
    // actor was kept and not built anew.
    Appear(Player(4));
    Frames(10);
    EXPECT_EQ(sync->FindPlayer(4), actor) << "the same actor";
    EXPECT_FALSE(actor->Get<RemoteEntityMover>()->Dead());
    EXPECT_TRUE(Target(4).IsAlive());
}

TEST_F(SyncTest, TheDeadTakeTheirLatestRecord) {
    PlayerSpawnInfo info = Player(4);
    info.GenieActive = true;
    Appear(info);
    Frames(20);
    ASSERT_TRUE(sync->FindPlayer(4)->Child("ZO_Genie_FootAnchor"));
    rig->Nearby().OnPlayerDied(4);
    info.Dead = true;
    info.GenieActive = false;
    Appear(info);
    Frames(20);
    EXPECT_FALSE(sync->FindPlayer(4)->Child("ZO_Genie_FootAnchor"));
}

TEST_F(SyncTest, TheDeadDoNotGetUpWhenTheyAreAnnouncedAgain) {
    Appear(Player(4));
    Frames(20);
    rig->Nearby().OnPlayerDied(4);
    // The new record and the second death fall between the same two frames. Every frame afterwards
    // is checked, because work left over from the record could raise the body for a moment only.
    Appear(Player(4));
    rig->Nearby().OnPlayerDied(4);
    for (int frame = 0; frame < 20; ++frame) {
        Frames(1);
        ASSERT_TRUE(sync->FindPlayer(4)->Get<RemoteEntityMover>()->Dead());
    }
}

TEST_F(SyncTest, WhoChangesClothesGoesOnFacingTheSameWay) {
    rig.Receive(WizUserInout, u8(1), u8(0), u16(9), Realm::PlayerRecord(Player(9)).View());
    Frames(20);
    // The angle travels in hundredths of a radian: 157 is 1.57 rad, or about 89.95 degrees, hence
    // the tolerance around 90 below.
    rig.Receive(WizRotate, u16(9), i16(157));
    Frames(20);
    rig.Receive(WizUserlookChange, u16(9), u8(6), u32(120010000));
    // Proves that the new item has reached the session's record; without that the unchanged angle
    // would show nothing.
    ASSERT_EQ(rig->Nearby().FindPlayer(9)->EquippedItemIds->at(6), 120010000u);
    Frames(20);
    EXPECT_NEAR(ToEuler(sync->FindPlayer(9)->Rotation()).y, 90, 0.5f);
}

TEST_F(SyncTest, DeadMonstersLieForAWhile) {
    Appear(Monster(10));
    Frames(3);
    Ref<SceneObject> actor = sync->FindNpc(10);
    rig->Magic().OnTargetHP(10, 0, 100, false);
    rig->Nearby().OnNpcRemoved(10);
    // Three seconds after its removal the body still lies there; 1.5 seconds later it is gone. The
    // Ref turns empty with the actor, so it can be asked when the id no longer finds anything.
    Frames(30, 0.1);
    EXPECT_TRUE(actor);
    EXPECT_GT(std::abs(ToEuler(actor->Child("UnmappedMonsterStub")->Rotation()).z), 80) << "it fell over";
    Frames(15, 0.1);
    EXPECT_FALSE(actor);
    // One with the same number is somebody new.
    Appear(Monster(10));
    Frames(3);
    EXPECT_TRUE(Target(10).IsAlive());
}

TEST_F(SyncTest, NearBotsTakeThePlacesOfFarOnes) {
    // Ids from 5000 up play the bots, of which 40 are shown. These 45 stand 40 m away and bot 6000
    // stands 60 m away, so bot 6000 has to be among those left out.
    for (std::uint16_t id = 5000; id < 5045; ++id) Appear(Player(id, {100, 10, 140}));
    Appear(Player(6000, {100, 10, 160}));
    Frames(400);
    EXPECT_EQ(Shown(5000, 6001), 40);
    EXPECT_FALSE(sync->FindPlayer(6000));

    Appear(Player(7000, {100, 10, 125}));  // not much nearer
    Appear(Player(50, {100, 10, 140}));    // a real player always has room
    Frames(30);
    EXPECT_FALSE(sync->FindPlayer(7000));
    EXPECT_TRUE(sync->FindPlayer(50));

    PlayerFocus::Of(World::Current()).target = sync->FindPlayer(5000);
    for (std::uint16_t id = 8000; id < 8045; ++id) Appear(Player(id, {100, 10, 105}));
    Frames(1500);
    // The 40 places go to 39 of the bots 5 m away and to the selected one, which keeps its place
    // at 40 m.
    EXPECT_EQ(Shown(8000, 8045), 39);
    EXPECT_TRUE(sync->FindPlayer(5000)) << "whom the user has selected stays";
}

TEST_F(SyncTest, SkillsMoveWhoCastsThem) {
    constexpr std::uint32_t Spell = 103001;
    ZoSkillCatalog::Use({{.Id = Spell, .CastTime = 10, .CastAnimation = 40, .PrimaryType = 3, .Moral = 7}});
    Appear(Player(4));
    Frames(10);
    sync->FindPlayer(4)->Add<Animator>();  // without content it has no rig
    rig->Magic().OnMagicProcess({.Stage = SkillStep::Cast, .SkillId = Spell, .CasterId = 4, .TargetId = -1});
    auto* body = sync->FindPlayer(4)->Get<ZoSkillAnimationPlayer>();
    ASSERT_TRUE(body);
    EXPECT_EQ(body->CurrentAnimationId(), 40);
    rig->Nearby().OnPlayerDied(4);
    EXPECT_EQ(body->CurrentAnimationId(), -1);
    ZoSkillCatalog::Reset();
}

TEST_F(SyncTest, WhoCastsAroundItselfStaysTurned) {
    constexpr std::uint32_t Quake = 101705;
    ZoSkillCatalog::Use({{.Id = Quake, .PrimaryType = 3, .Moral = 10}});
    Appear(Player(4, {105.5f, 10, 100}));
    Frames(10);
    // The place is told in whole metres: its own, and one ahead.
    for (const std::int16_t x : {106, 110}) {
        rig->Magic().OnMagicProcess(
            {.Stage = SkillStep::Effect, .SkillId = Quake, .CasterId = 4, .TargetId = -1, .X = x, .Z = 100});
        // 106 is only the caster's own 105.5 in whole metres, so it must not count as a direction,
        // although it lies half a metre along +x. 110 does count, and +x is 90 degrees.
        EXPECT_NEAR(ToEuler(sync->FindPlayer(4)->Rotation()).y, x == 106 ? 0 : 90, 0.5f);
    }
    ZoSkillCatalog::Reset();
}

TEST_F(SyncTest, APlayerWithoutARigStrikesAndDiesByItsAnimator) {
    Appear(Player(4));
    Frames(10);
    auto& animator = sync->FindPlayer(4)->Add<Animator>();
    // The controller has both triggers but no transition that could use them up, so a trigger once
    // set can be read back as a number.
    animator.SetController(MakeAsset<AnimatorController>(ParseJson(
        R"({"parameters": {"Attack": "trigger", "Death": "trigger"}, "states": [{"name": "Still"}]})")));
    rig->States().OnPlayerAttacked(4, 321);
    EXPECT_TRUE(animator.Number("Attack") != 0 && animator.Number("Death") == 0);
    rig->Nearby().OnPlayerDied(4);
    EXPECT_NE(animator.Number("Death"), 0);
}

TEST_F(SyncTest, FightersFaceEachOther) {
    Appear(Player(4, {110, 10, 100}));
    Frames(10);
    // The attacker at x = 110 has to look along -x to its target at x = 100, which is 270 degrees.
    // 321 is the own character's id, as the resolver below confirms, and -1 names nobody.
    rig->States().OnPlayerAttacked(4, 321);
    EXPECT_NEAR(ToEuler(sync->FindPlayer(4)->Rotation()).y, 270, 0.5f);
    EXPECT_EQ(NetworkWorldSync::ResolveSkillActor(*rig, 321), &player->Owner());
    EXPECT_EQ(NetworkWorldSync::ResolveSkillActor(*rig, -1), nullptr);
}

TEST_F(SyncTest, OnlyBlowsThatLandAreSeenOnTheirTarget) {
    const OneBoard hit(10002);
    Appear(Player(4));
    Appear(Monster(10));
    Frames(20);
    for (std::uint8_t result : {0, 1, 4}) rig->States().OnPlayerAttackResolved(4, 10, result);
    EXPECT_EQ(Named("ZO_FX_10002_2"), 1);
}

TEST_F(SyncTest, AnEffectWaitsForItsActorAndIsShownOnce) {
    const OneBoard effect(490001);
    Appear(Player(4));
    // No frame has passed since the spawn, so the effect has no actor yet and must be kept until
    // there is one.
    rig.Receive(WizEffect, u16(4), u32(490001));
    EXPECT_EQ(Named("ZO_FX_490001_2"), 0);
    while (!sync->FindPlayer(4)) Frames(1);
    EXPECT_GT(Named("ZO_FX_490001_2"), 0);

    // A record with another level touches the actor again, which must not replay the effect. Named
    // has renamed the boards it saw, so any count above 0 would be a new one.
    PlayerSpawnInfo changed = Player(4);
    changed.Level = 61;
    Appear(changed);
    for (int frame = 0; frame < 20; ++frame) {
        Frames(1);
        ASSERT_EQ(Named("ZO_FX_490001_2"), 0);
    }
}

TEST_F(SyncTest, OnlyEnemiesVanishWhenTheyHide) {
    // In zone 71 player 5 of nation 2 is an enemy, while player 4 keeps nation 1. Both get the
    // same hidden state, and only the enemy may disappear.
    rig->Zones().PlaceAt(71, {100, 10, 100});
    PlayerSpawnInfo enemy = Player(5);
    enemy.Nation = 2;
    Appear(Player(4));
    Appear(enemy);
    Frames(30);
    ASSERT_TRUE(Target(5).IsHostile());
    for (std::uint16_t id : {4, 5}) rig->States().OnPlayerVisualStateChanged(id, 7, 1);
    EXPECT_FALSE(Target(4).StealthHidden());
    EXPECT_TRUE(Target(5).StealthHidden());
    EXPECT_TRUE(sync->FindPlayer(5)->Get<ZoNameplate>()->StealthHidden);

    rig.Receive(WizStealthDetect, u8(1), u16(10));  // the user can see the hidden within ten metres
    Frames(20);
    EXPECT_FALSE(Target(5).StealthHidden());
}

TEST_F(SyncTest, TheNameOfAGiantStaysOverItsHead) {
    Appear(Player(4));
    Frames(20);
    SceneObject& actor = *sync->FindPlayer(4);
    const float size = actor.WorldScale().y, plate = actor.Get<ZoNameplate>()->WorldHeight();
    // State 3 with value 2 doubles the figure. The height of the plate has to follow, or the name
    // would sink into the body; 60 frames give the growth 1.2 seconds.
    rig->States().OnPlayerVisualStateChanged(4, 3, 2);
    Frames(60);
    EXPECT_FLOAT_EQ(actor.WorldScale().y, 2 * size);
    EXPECT_NEAR(actor.Get<ZoNameplate>()->WorldHeight(), 2 * plate, 0.5f);
}

TEST_F(SyncTest, WhoIsAnnouncedAgainShowsItsNewDutyAndSize) {
    PlayerSpawnInfo info = Player(4);
    info.ClanId = 7;
    info.ClanName = "Demir Kanat";
    auto leads = [] { return World::Current().FindNamed("ClanDuty", Among::All) != nullptr; };
    Appear(info);
    Frames(20);
    EXPECT_FALSE(leads());
    info.ClanFame = 1;
    Appear(info);
    Frames(20);
    EXPECT_TRUE(leads());
    info.Abnormal = 2;
    Appear(info);
    Frames(60);
    EXPECT_EQ(sync->FindPlayer(4)->WorldScale().y, 2);
    info.Abnormal = 0;
    Appear(info);
    Frames(60);
    EXPECT_EQ(sync->FindPlayer(4)->WorldScale().y, 1);
}

TEST_F(SyncTest, WhoIsAnnouncedNearbyComesOver) {
    Appear(Player(4));
    Frames(20);
    // The new place lies 5 m along +x. Turning into the way would leave the figure at 90 degrees,
    // but it has to end at 0.
    Appear(Player(4, {110, 10, 100}));
    Frames(60);
    EXPECT_NEAR(sync->FindPlayer(4)->Position().x, 110, 0.1f);
    EXPECT_NEAR(ToEuler(sync->FindPlayer(4)->Rotation()).y, 0, 0.5f) << "faces where it did";
}

TEST_F(SyncTest, TheOwnCharacterIsAGiantInTheNextWorldToo) {
    rig.Receive(WizStateChange, rig->Self().OwnUserId(), u8(3), u32(2));
    // The size was told to the figure that is destroyed here, so the next one can only get it from
    // what has been kept.
    player->Owner().Destroy();
    player = &SceneObject::Make("Player").Add<StandingPlayer>();
    Frames(100);
    EXPECT_EQ(player->Owner().LocalScale().y, 2);
    rig.Receive(WizStateChange, rig->Self().OwnUserId(), u8(3), u32(1));
    Frames(100);
    EXPECT_EQ(player->Owner().LocalScale().y, 1);
}

TEST_F(SyncTest, WhoHuntsByItselfGlowsForAsLong) {
    PlayerSpawnInfo info = Player(4);
    info.GenieActive = true;
    Appear(info);
    Frames(20);
    // 70 seconds in steps of 0.1. One child at the end means that the light neither ran out nor
    // piled up.
    Frames(700, 0.1);
    const SceneObject* feet = sync->FindPlayer(4)->Child("ZO_Genie_FootAnchor");
    ASSERT_TRUE(feet);
    EXPECT_EQ(feet->Children().size(), 1u) << "renewed, and the old light is gone";
    rig->Genie().OnPlayerGenieChanged(4, false);
    EXPECT_FALSE(sync->FindPlayer(4)->Child("ZO_Genie_FootAnchor"));
}

TEST_F(SyncTest, LootFallsWhereAMonsterWasEvenIfItIsGone) {
    std::vector<float> places;
    Subscription loot =
        sync->OnLootDropped.Subscribe([&](std::uint32_t, Vec3 at) { places.push_back(at.x); });
    Appear(Monster(10, {95, 10, 100}));
    Frames(3);
    // The monster leaves before its loot is told, so its last place has to be remembered. The
    // second drop names 11, which never appeared and so must report no place.
    rig->Nearby().OnNpcRemoved(10);
    rig->Loot().OnLootBundleDropped(10, 1, 1);
    rig->Loot().OnLootBundleDropped(11, 2, 1);
    loot.End();
    EXPECT_THAT(places, ElementsAre(95));
}

TEST_F(SyncTest, GatesKnowTheirStateAndAnvilsHaveNoName) {
    Appear(
        NpcSpawnInfo{.NpcId = 20, .ProtoId = 561, .NpcType = NetworkTarget::Gate, .Position = {95, 10, 100}});
    Appear(NpcSpawnInfo{.NpcId = 21, .ProtoId = 5001, .Position = {96, 10, 100}});
    rig->Siege().OnGateState(20, ZoCswGate::Broken);  // before it is built
    Frames(5);
    EXPECT_EQ(sync->FindNpc(20)->Get<NetworkTarget>()->GateState, ZoCswGate::Broken);
    EXPECT_TRUE(sync->FindNpc(21)->Get<ZoAnvilWorldObject>());
    EXPECT_FALSE(sync->FindNpc(21)->Get<ZoNameplate>());
}

TEST_F(SyncTest, AThingThatChangesHandsIsThereForItsNewEnemies) {
    rig->Zones().PlaceAt(71, {100, 10, 100});
    NpcSpawnInfo tower{.NpcId = 20, .ProtoId = 7, .Position = {95, 10, 100}, .Nation = 1};
    Appear(tower);
    Frames(5);
    const SceneObject* actor = sync->FindNpc(20);
    EXPECT_FALSE(Target(20).IsHostile());
    // Health 0 marks the tower dead. The record with the other nation then has to make it both
    // hostile and alive, on the same actor and without a frame in between.
    rig->Magic().OnTargetHP(20, 0, 100, false);
    EXPECT_FALSE(Target(20).IsAlive());

    tower.Nation = 2;
    Appear(tower);
    EXPECT_EQ(sync->FindNpc(20), actor) << "the same thing";
    EXPECT_TRUE(Target(20).IsHostile() && Target(20).IsAlive());
}

TEST_F(SyncTest, WhoLeavesAndIsBackAtOnceIsBuiltAfresh) {
    PlayerSpawnInfo info = Player(1);
    Appear(info);
    Frames(20);
    info.WingItemId = 5;
    Appear(info);
    Frames(8);
    const Log::Capture log;
    // The player leaves and returns between two frames, eight frames after a changed record. The
    // new actor must still be built, and nothing may log a failed build from here on.
    rig->Nearby().OnPlayerRemoved(1);
    Appear(info);
    Frames(20);
    EXPECT_TRUE(sync->FindPlayer(1));
    EXPECT_FALSE(log.Has("ZOMOBILE_VIS_BUILD"));
}

TEST_F(SyncTest, APlayerWhoseFigureWasLostIsBuiltAgain) {
    rig.Receive(WizUserInout, u8(1), u8(0), u16(9), Realm::PlayerRecord(Player(9)).View());
    Frames(20);
    ASSERT_TRUE(sync->FindPlayer(9));
    // Destroys the actor without telling the sync, while the session still has the player. 200
    // frames, four seconds, are given to notice the loss and build another.
    sync->FindPlayer(9)->Destroy();
    Frames(200);
    EXPECT_TRUE(sync->FindPlayer(9));
}

}  // namespace ZoMobile
