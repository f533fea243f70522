/*
 * Drives the animator through what depends on it: movement, death, sitting, fighting, worn items
 * and skill motions. A test changes something in the game, lets time pass, and then reads the
 * animator's state and the bones' positions. Skills come from a small catalog set up in the
 * fixture, and their clips are laid over the animator's controller and taken off again afterwards.
 */
#include "actors/character_stats.h"
#include "catalogs/skill_catalog.h"
#include "character/worn/clan/armband_appearance.h"
#include "character/worn/clan/cape_appearance.h"
#include "character/worn/pathos_appearance.h"
#include "control/offline/npc_ai.h"
#include "control/respawn.h"
#include "control/targets/combat_controller.h"
#include "control/targets/target_selector.h"
#include "control/walking/player_controller.h"
#include "control/walking/sit_controller.h"
#include "effects/skills/native_animations.h"
#include "effects/skills/pose_corrections.h"
#include "effects/skills/skill_animation_player.h"
#include "engine/draw/models/clip_player.h"
#include "engine/draw/renderers/particle_system.h"
#include "session/self/magic_process.h"
#include "tests/character/legacy/older_rig.h"
#include "world/entities/npcs/npc_animator_binder.h"
#include "world/entities/npcs/npc_death_visual.h"
#include "world/entities/npcs/npc_model.h"
#include "world/entities/plates/nameplate.h"

// The animator, and all that falls back on it for a figure without a rig of today's kind.

namespace ZoMobile {
namespace {

constexpr std::uint32_t Prayer = 204001, Stab = 202001, Shot = 202002, Unknown = 201001;

// Each skill has an animation number that selects a different path: 41 a spell, 73 a stab, 26 a
// bow shot, and 25 one that has no clip. The catalogs are static and are reset for the next test.
class OlderAnimator : public OlderRig {
protected:
    OlderAnimator() {
        ZoSkillCatalog::Use(
            {{.Id = Prayer, .CastTime = 10, .CastAnimation = 41, .PrimaryType = 3, .Moral = 2},
             {.Id = Stab, .CastAnimation = 73, .PrimaryType = 1, .Moral = 7},
             {.Id = Shot, .CastAnimation = 26, .PrimaryType = 2, .Moral = 7},
             {.Id = Unknown, .CastAnimation = 25, .PrimaryType = 1, .Moral = 7}});
    }
    ~OlderAnimator() override {
        ZoSkillCatalog::Reset();
        ZoNative2383AnimationCatalog::Reset();
    }
    // The 12 is the race by which the clip is chosen, so Stab leads to ZO2383_12_73.
    void Use(std::uint32_t skill, std::uint8_t stage) {
        ZoSkillAnimationPlayer::Play(actor, skill, stage, 12, false);
    }
    /// Its model's object is the player's then, as in a scene that brings its own.
    SceneObject& BecomePlayer() {
        // The object leaves its parent, so from here on tests work with the returned player and
        // not with actor.
        SceneObject& player = animator->Owner();
        player.SetParent(nullptr);
        player.SetTag("Player");
        player.Add<CharacterStats>();
        player.Add<PlayerController>();
        return player;
    }
    // World height of the hips, the simplest sign of standing, sitting or lying.
    float Hips() const { return Bone("Hips").Position().y; }
};

TEST_F(OlderAnimator, GoesThroughItsStates) {
    animator->SetTrigger("Attack");
    Pass(2 * Step);
    // During a transition the animator is still in the old state while GoesTo names the next one.
    // A state is found with or without its layer's name.
    EXPECT_TRUE(animator->IsIn("Locomotion") && animator->GoesTo("Base Layer.Attack"));
    Pass(0.3);
    EXPECT_TRUE(animator->IsIn("Attack") && !animator->InTransition());
    {
        const Quat striking = Bone("RightShoulder").LocalRotation();
        // The pose is neutral as long as this object lives. The optional lets the test end it at a
        // chosen point and check that the former rotation returns exactly; w of 1 is no rotation.
        std::optional<Animator::NeutralPose> neutral(std::in_place, *animator);
        EXPECT_EQ(Bone("RightShoulder").LocalRotation().w, 1);
        neutral.reset();
        EXPECT_EQ(Bone("RightShoulder").LocalRotation(), striking);
    }
    Pass(1.5);
    EXPECT_TRUE(animator->IsIn("Locomotion")) << "the trigger was used up";

    animator->Set("Sitdown", true);
    Pass(0.2);
    // Read in the middle of sitting down: already below 0.8, and at least 0.2 above where the hips
    // end.
    const float halfway = Hips();
    Pass(0.5);
    EXPECT_LT(Hips(), halfway - 0.2f);
    EXPECT_LT(halfway, 0.8f);
    // Rebinding brings back the standing pose at once, without time passing.
    animator->Rebind();
    EXPECT_GT(Hips(), 0.9f);

    // No states at all, a clip named none, and a transition to a state B that is not declared:
    // each must fail on construction and not later while playing.
    for (const char* broken : {R"({"states": []})", R"({"states": [{"name": "A", "clips": {"none": 0}}]})",
                               R"({"states": [{"name": "A"}], "transitions": [{"to": "B"}]})"})
        EXPECT_THROW(AnimatorController{ParseJson(broken)}, DataError) << broken;
}

TEST_F(OlderAnimator, TheMoverFeedsItTheSpeed) {
    auto& mover = *actor->Get<RemoteEntityMover>();
    // Starting from the origin, 4 units at a speed of 4 take about a second, so 0.6 s is on the
    // way and 2.5 s more is well after the arrival. The animator gets 1 for this speed, not 4.
    mover.MoveTo({0, 0, 4}, 4, true);
    Pass(0.6);
    EXPECT_NEAR(animator->Number("Speed"), 1, 0.02f);
    Pass(2.5);
    EXPECT_NEAR(animator->Number("Speed"), 0, 0.001f);
}

TEST_F(OlderAnimator, ShowsDeathAndRevivalAndWhereTheHeadIs) {
    // An object without a figure gives the height that is added for everyone; subtracting it
    // leaves the head bone plus 0.12.
    EXPECT_NEAR(ZoNameplate::HeadHeight(*actor, 0) - ZoNameplate::HeadHeight(SceneObject::Make("Nobody"), 0),
                Bone("Head").Position().y + 0.12f, 0.001f);
    actor->Add<PlayerRespawn>();
    auto& stats = *actor->Get<CharacterStats>();
    // More damage than any health the character has, so one blow kills it.
    stats.ApplyDamage(1'000'000, nullptr);
    Pass(2);
    EXPECT_LT(Hips(), 0.4f);
    stats.OnRevived();
    // Revival takes effect at once: no time passes between the call and this check.
    EXPECT_TRUE(animator->IsIn("Locomotion"));
    actor->Add<ZoNpcDeathVisual>().Play();
    EXPECT_TRUE(animator->GoesTo("Death"));
}

TEST_F(OlderAnimator, TheOwnCharacterSitsDownAndGetsUp) {
    actor->SetTag("Player");
    // The remote mover is removed first, so that the controller alone moves the figure.
    actor->Get<RemoteEntityMover>()->Destroy();
    actor->Add<PlayerController>();
    // Toggle is given no character, so the actor is tagged and has its controller before the call.
    PlayerSitController::Toggle();
    Pass(0.6);
    EXPECT_TRUE(animator->IsIn("Sit"));
    PlayerSitController::Toggle();
    Pass(0.3);
    EXPECT_TRUE(animator->IsIn("StandUp"));
}

TEST_F(OlderAnimator, TheOwnCharacterFeedsItTheSpeedAndStopsAtOnceWhenItDies) {
    SceneObject &player = BecomePlayer(), &goal = SceneObject::Make("Goal");
    goal.SetPosition({0, 0, 20});
    player.Get<PlayerController>()->FollowAttackTarget(&goal, 1);
    Pass(3 * Step);
    // The speed is eased in: after three steps it has begun to rise but is not yet full.
    EXPECT_THAT(animator->Number("Speed"), testing::AllOf(testing::Gt(0), testing::Lt(0.9f)));
    Pass(0.5);
    EXPECT_NEAR(animator->Number("Speed"), 1, 0.01f);
    player.Get<CharacterStats>()->ApplyDamage(1'000'000, nullptr);
    Pass(Step);
    // Exactly 0 after a single step, so death cuts the speed off and does not ease it out.
    EXPECT_EQ(animator->Number("Speed"), 0);
}

TEST_F(OlderAnimator, AStrangerMovesAsTheOwnCharacterAndBothFightWithoutAServer) {
    SceneObject &player = BecomePlayer(), &guard = SceneObject::Make("Guard");
    // The player gets a copy of its controller, a different object from the one the guard's model
    // brings. The comparison below can then tell that the guard took over the player's.
    animator->SetController(MakeAsset<AnimatorController>(animator->Controller()));
    guard.SetPosition({0, 0, 4});
    NpcModel{AssetStore::Load<ObjectTemplate>("ZoAvatars/Race12_Drevik"), true}.PutOn(guard);
    Animator* other = guard.GetBelow<Animator>();
    EXPECT_EQ(other->Controller(), animator->Controller());

    // The AI is told which animator to drive. It sets the full speed directly, and within a second
    // it has come close enough to strike.
    guard.Add<NpcAI>().animator = other;
    Pass(0.3);
    EXPECT_EQ(other->Number("Speed"), 1);
    Pass(0.7);
    EXPECT_TRUE(other->IsIn("Attack"));

    // The target has to be chosen before the attack, which takes none itself.
    player.Add<TargetSelector>().SetTarget(guard.Get<CharacterStats>());
    player.Add<CombatController>().TryBasicAttack();
    guard.Get<CharacterStats>()->ApplyDamage(1'000'000, nullptr);
    Pass(Step);
    EXPECT_TRUE(animator->GoesTo("Attack") && other->GoesTo("Death"));
}

TEST_F(OlderAnimator, GivesWayToTheClipsOfAnNpcAlsoAfterItHasPlayed) {
    Pass(0.1);
    // Binding takes the controller away from the animator, so that two sources do not move the
    // same bones.
    ZoNpcAnimatorBinder::Bind(animator->Owner(), Legacy::ClipsBelow("ZoAvatars/BodyClips"))->PlayDeath();
    EXPECT_FALSE(animator->Controller());
    ASSERT_TRUE(animator->Owner().Get<ClipPlayer>()->Running());
    // Clip players advance in the animation phase of a frame; this hook makes passing time move
    // them.
    FrameLoop::Hook(FramePhase::Animation, ClipPlayer::AdvanceAll);
    Pass(2);
    EXPECT_LT(Hips(), 0.4f);
}

TEST_F(OlderAnimator, WhatIsWornFindsBonesByTheirRoles) {
    // The avatar maps roles to bone names. All three roles of the right arm lead to B, so the
    // armband finds it whichever it asks for.
    Write(
        "Odd.avatar.json",
        R"({"bones": {"Hips": "Hips", "Neck": "A", "UpperChest": "A", "RightLowerArm": "B", "RightUpperArm": "B", "RightHand": "B", "LeftHand": "C"}})");
    // The avatar is set before the bones are renamed to the names it knows.
    animator->SetAvatar(AssetStore::Load<Avatar>("Odd"));
    // Without the sockets, the roles are the way left to find a bone.
    for (SceneObject* object : Legacy::Everything(*actor))
        if (object->Name().starts_with("ZO_SOCKET_")) object->Destroy();
    // After renaming, a bone answers to its new name. The shoulder and wrist become x and y, which
    // the avatar does not list, so finding them by their old names cannot help.
    for (const auto& [bone, name] : {std::pair("Neck", "A"),
                                     {"RightShoulder", "x"},
                                     {"RightElbow", "B"},
                                     {"RightWrist", "y"},
                                     {"LeftWrist", "C"}})
        Bone(bone).SetName(name);
    ZoCapeAppearance::Apply(*actor, 1, 0, 0, 0, 12);
    EXPECT_EQ(Bone("ZoCapePin").Parent(), &Bone("A"));
    ZoClanArmbandAppearance::Apply(*actor, 1, 3, 12);
    EXPECT_TRUE(Bone("B").Child("ZoClanArmband_clanaddon_012_3"));
    ZoPathosAppearance::Apply(*actor, 502573000, 0);
    EXPECT_TRUE(Legacy::First(Bone("C"),
                              [](const SceneObject& each) { return each.Name().starts_with("ZoPathos_"); }));
}

TEST_F(OlderAnimator, ASpellNeitherSinksNorLiftsTheBody) {
    auto& trail = SceneObject::Make("ClientTail_1", actor).Add<ParticleSystem>();
    // At 100 a second, 0.2 s leaves about 20 particles, so the empty list after the cast shows
    // that they were cleared while the trail goes on.
    trail.settings = {.looping = true, .perSecond = 100};
    trail.Play();
    Pass(0.2);
    const float rest = Hips();
    const Vec3 hand = Bone("RightWrist").Position();
    Use(Prayer, SkillStep::Cast);
    EXPECT_TRUE(trail.IsPlaying() && trail.Particles().empty());
    // Seven tenths of a second stay inside the cast of 10 tenths. Checking at each tenth catches a
    // dip that has evened out by the end.
    for (int i = 0; i < 7; ++i) {
        Pass(0.1);
        EXPECT_NEAR(Hips(), rest, 0.0002f);
    }
    // The hand has moved, so the hips were still because of the correction and not because no clip
    // was playing.
    EXPECT_GT(glm::distance(Bone("RightWrist").Position(), hand), 0.2f);
    auto& skills = *actor->Get<ZoSkillAnimationPlayer>();
    EXPECT_TRUE(skills.IsSkillMotionPlaying());
    skills.StopForMovement();
    EXPECT_TRUE(animator->GoesTo("Locomotion"));

    const auto clip = ZoNative2383AnimationCatalog::Resolve(12, 41);
    // Asking twice gives the same clip, so the flattened copy is kept and not made anew for each
    // cast.
    EXPECT_EQ(SkillPoseCorrections::FlattenRootY(clip), SkillPoseCorrections::FlattenRootY(clip));
    // The heading of this clip needs no change, and the clip itself comes back. The stab in the
    // next test does get a locked one.
    EXPECT_EQ(SkillPoseCorrections::FreezeSourceRootHeading(clip), clip);
    skills.Destroy();
    // Removing the skill player takes its layer off the controller, leaving no base beneath it.
    EXPECT_FALSE(animator->Controller()->Base());
}

TEST_F(OlderAnimator, ARogueKeepsItsStanceAndAimsItsBow) {
    Pass(0.2);
    const Vec3 ankle = Bone("LeftAnkle").Position();
    Use(Stab, SkillStep::Effect);
    Pass(0.4);
    EXPECT_TRUE(log.Has("ZOMOBILE_SKILL_HEADING_LOCKED: ZO2383_12_73"));
    // The turned body must not drag the feet: the ankle stays where it stood before the stab.
    EXPECT_THAT(Bone("LeftAnkle").Position(), IsAt(ankle));

    // The lambda captures nothing, so it reaches the target through a static. The assignment is
    // separate because a static is initialized just once, and a repeated run needs its new object.
    static SceneObject* target;
    target = &SceneObject::Make("Target");
    target->SetPosition({-4, 0, 4});
    SkillPoseCorrections::TargetOf = [](const SceneObject&) { return target; };
    Use(Shot, SkillStep::Effect);
    Pass(0.5);
    const Vec3 arm = Bone("LeftWrist").Position() - Bone("LeftShoulder").Position();
    // The target at x -4 and z 4 lies at atan2(-4, 4) = -45 degrees, and the arm that holds the
    // bow must point there.
    EXPECT_NEAR(glm::degrees(std::atan2(arm.x, arm.z)), -45, 0.5f);
    EXPECT_THAT(Bone("LeftAnkle").Position(), IsAt(ankle));
}

TEST_F(OlderAnimator, ABlowWithoutAClipIsItsUsualAttack) {
    Use(Unknown, SkillStep::Effect);
    Pass(0.2);
    // With no clip for animation 25 the plain attack plays, and nothing is laid over the
    // controller.
    EXPECT_TRUE(animator->IsIn("Attack"));
    EXPECT_FALSE(animator->Controller()->Base());
}

}  // namespace
}  // namespace ZoMobile
