/*
 * Sends skill steps to a character and watches which motion starts, which step is refused as a
 * repeat and what ends a motion. The fixture builds the character from the client's assets but
 * fills the skill catalog with three skills of its own; two tests go back to the shipped catalog.
 * Step is the way in for all tests, and time moves only when a test moves the manual clock.
 */
#include "effects/skills/skill_animation_player.h"

#include <gtest/gtest.h>

#include "base/clock.h"
#include "base/log.h"
#include "catalogs/combat_skill_rules.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "character/worn/weapon_mount.h"
#include "effects/skills/native_animations.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/drawing.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene_object.h"
#include "session/self/magic_process.h"
#include "tests/folders.h"

namespace ZoMobile {
namespace {

using Skill = ZoSkillCatalog::Skill;
using ZoCombatSkillRules::BowCastSeconds;
constexpr std::uint32_t Strike = 101001, Spell = 103001, Throw = 101805;

/// A warrior as the client shows him.
class SkillMotion : public testing::Test {
protected:
    SkillMotion() {
        FrameLoop::Reset();
        Drawing::Register();
        AssetStore::Mount(Tests::Assets());
        actor = &SceneObject::Make("Actor");
        std::string error;
        rig = ZoCleanCharacterPrefabs::TryInstantiate(actor, 1, 101, error);
        EXPECT_TRUE(rig) << error;
        // The tests rest on how these differ: Strike has no cast time, Spell has one, and Throw
        // has a projectile and a release motion besides its cast motion.
        ZoSkillCatalog::Use({{.Id = Strike, .CastAnimation = 26, .PrimaryType = 1, .Moral = 7},
                             {.Id = Spell, .CastTime = 10, .CastAnimation = 40, .PrimaryType = 3, .Moral = 7},
                             {.Id = Throw,
                              .CastAnimation = 24,
                              .ReleaseAnimation = 30,
                              .ProjectileFx = 5,
                              .PrimaryType = 3,
                              .SecondaryType = 1,
                              .Moral = 7}});
    }
    ~SkillMotion() override {
        ZoSkillCatalog::Reset();
        ZoNative2383AnimationCatalog::Reset();
        FrameLoop::Reset();
        AssetStore::Reset();
    }
    void Wait(float seconds) {
        // Only the clock moves here and no scene frame is run. Rounding in the float countdown can
        // add one frame.
        for (; seconds > 0; seconds -= 0.1f) clock.Frame(0.1);
    }
    /// The motion that the step started, or 0.
    int Step(std::uint32_t skill, std::uint8_t stage, bool predicted = false) {
        // Start times are compared because the id alone cannot show that the same motion began
        // again.
        const float before = player ? player->CurrentAnimationStartedAt() : 0;
        // The clock has to move first: a motion started at the same instant as the last one would
        // have no later start time and be reported as 0.
        clock.Frame(0.01);
        ZoSkillAnimationPlayer::Play(actor, skill, stage, 1, predicted);
        // The player is null before the first step, so it is looked up after the call.
        player = actor->Get<ZoSkillAnimationPlayer>();
        return player && player->CurrentAnimationStartedAt() > before ? player->CurrentAnimationId() : 0;
    }

    Clock::Manual clock;
    SceneObject* actor = nullptr;
    ZoCleanCharacterRig* rig = nullptr;
    ZoSkillAnimationPlayer* player = nullptr;
};

TEST_F(SkillMotion, TheServersEchoIsPlayedOnce) {
    EXPECT_EQ(Step(Strike, SkillStep::Effect, true), 128);
    // The predicted step started the motion at 0.01 s, and the server's step at 0.02 s is taken
    // for its echo. The next one, about 0.2 s after the start, is refused too; only after the
    // longer wait does the motion start again.
    EXPECT_EQ(Step(Strike, SkillStep::Effect), 0);
    Wait(0.2f);
    EXPECT_EQ(Step(Strike, SkillStep::Effect), 0);  // too soon after the same step
    Wait(0.4f);
    EXPECT_EQ(Step(Strike, SkillStep::Effect), 128);
    EXPECT_TRUE(player->IsSkillMotionPlaying());
}

TEST_F(SkillMotion, StepsChooseTheirMotion) {
    EXPECT_EQ(Step(Strike, SkillStep::Cast), 0);
    EXPECT_EQ(Step(Spell, SkillStep::Cast), 40);
    // The effect starts nothing of its own, yet it ends the cast motion that was still playing.
    EXPECT_EQ(Step(Spell, SkillStep::Effect), 0);
    EXPECT_FALSE(player->IsSkillMotionPlaying());
    EXPECT_EQ(Step(Throw, SkillStep::Flight), 30);
    EXPECT_EQ(Step(Throw, SkillStep::Effect), 0);  // the thing flies
    Wait(3);
    // With no flight shortly before it, the effect plays the release motion itself.
    EXPECT_EQ(Step(Throw, SkillStep::Effect), 30);
    EXPECT_EQ(Step(999, SkillStep::Effect), 0);
}

TEST_F(SkillMotion, EndsWithWalkingFailureAndDeath) {
    Step(Spell, SkillStep::Cast);
    player->StopForMovement();
    EXPECT_FALSE(player->IsSkillMotionPlaying());
    // The pause keeps the next cast from being refused as a repeat of the last.
    Wait(1);
    Step(Spell, SkillStep::Cast);
    // A failure counts only for the skill being cast: Strike's leaves the motion of Spell alone.
    Step(Strike, SkillStep::Failure);
    EXPECT_TRUE(player->IsSkillMotionPlaying());
    Step(Spell, SkillStep::Failure);
    EXPECT_FALSE(player->IsSkillMotionPlaying());
    Wait(1);
    Step(Spell, SkillStep::Cast);
    player->CancelForDeath();
    EXPECT_EQ(player->CurrentAnimationId(), -1);
}

TEST_F(SkillMotion, ACastIsNotHeldForGoodWhenItsEndIsNeverTold) {
    Step(Spell, SkillStep::Cast);
    // Unlike Wait, this runs a scene frame after each 0.1 s, so the player's own time limit can
    // take effect.
    auto holds = [&](int frames) {
        for (; frames > 0; --frames) {
            clock.Frame(0.1);
            FrameLoop::Step();
        }
        return player->IsSkillMotionPlaying();
    };
    EXPECT_TRUE(holds(20));
    Step(Spell, SkillStep::Cast);
    // By now 4 s have passed since the first cast but only 2 s since the second. The motion is let
    // go between 2 s and 3.2 s after the latest cast.
    EXPECT_TRUE(holds(20)) << "the next one has its own time";
    EXPECT_FALSE(holds(12));
    // Without a cast time the limit does not apply, and the motion still plays after 2.5 s.
    ZoSkillCatalog::Use({{.Id = Spell, .CastAnimation = 200, .PrimaryType = 3, .Moral = 7}});
    Step(Spell, SkillStep::Cast);
    EXPECT_TRUE(holds(25)) << "what ends by itself takes its time";
}

/// With the tables and motions that the client ships.
TEST_F(SkillMotion, EveryShippedSkillHasItsMotions) {
    // Drops the fixture's three skills, so that For lists the shipped ones.
    ZoSkillCatalog::Reset();
    Log::Capture log;
    for (int classId = 101; classId <= 104; ++classId)
        for (const Skill& skill : ZoSkillCatalog::For(classId, 60, {}))
            for (std::uint8_t step : {SkillStep::Cast, SkillStep::Flight, SkillStep::Effect}) {
                Step(skill.Id, step);
                // Only a cast that takes time must leave the character in motion. Motions missing
                // from other steps show up in the log, which has to be captured before the first
                // step.
                EXPECT_TRUE(step != SkillStep::Cast || skill.CastTime == 0 || player->IsSkillMotionPlaying())
                    << skill.Name;
            }
    EXPECT_FALSE(log.Has("ANIMATION_MISSING"));
}

TEST_F(SkillMotion, ABowIsDrawnForAsLongAsTheCastTakes) {
    ZoSkillCatalog::Reset();
    constexpr std::uint32_t shot = 102003;
    EXPECT_EQ(Step(shot, SkillStep::Cast), 26);
    const auto release = ZoNative2383AnimationCatalog::TryGetShotRelease(1, 26, 27);
    ASSERT_TRUE(release && release->insideDraw);
    const float whole = ZoNative2383AnimationCatalog::TryGet(1, 26)->Duration();
    // The draw is stretched until its release falls at BowCastSeconds. A draw of 1 s that lets go
    // at 0.8 s would last 1.25 times BowCastSeconds.
    EXPECT_NEAR(rig->CurrentActionDuration(), whole * BowCastSeconds / release->seconds, 0.01f);
    EXPECT_EQ(Step(shot, SkillStep::Flight), 0) << "the draw itself lets the arrow go";
    EXPECT_EQ(rig->CurrentActionName(), "Shoot_Arrow_A");
}

}  // namespace
}  // namespace ZoMobile
