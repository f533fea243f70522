/*
 * Checks the motions of the older figure: how motion files are read, how they bind to a skeleton,
 * and which pose is in force on top of the animator. Some tests run whole frames through Pass and
 * ask what is playing. Others set a bone by hand and call OnAfterAnimation on a single pose, so
 * that one correction can be measured without the rest. Damaged data has to give no motion at all.
 */
#include <fmt/format.h>

#include "character/legacy/poses/bow_idle_pose.h"
#include "character/legacy/poses/rest_legs.h"
#include "character/legacy/poses/weapon_idle.h"
#include "character/legacy/poses/weapon_pose.h"
#include "tests/character/legacy/older_rig.h"

namespace ZoMobile {
namespace {

using OlderPoses = OlderRig;

// Finds the pair whose original clip has this name and returns the name of the clip played at the
// same index. An unknown name gives an empty string, which then fails the comparison.
std::string Playing(const Animator& animator, std::string_view original) {
    const auto pairs = animator.Controller()->Pairs();
    for (std::size_t i = 0; i < pairs.size(); ++i)
        if (pairs[i].original->Name() == original) return animator.Controller()->Played(i)->Name();
    return "";
}

TEST_F(OlderPoses, AMotionIsSampledInTheEnginesAxesAndABrokenOneIsAbsent) {
    const std::string sound =
        R"({"rate": 30, "n": 2, "rotJ": [0], "actions": [{"id": 1, "start": 0, "end": 1, "fps": 30}],
        "joints": [{"name": "Hips", "parent": -1},
                   {"name": "Chest", "parent": 0, "pos": [0, 0, 2], "rot": [0, 0, 0, 1]}]})";
    // Two frames: six floats for the root's two places take 24 bytes, eight 16-bit numbers for its
    // two turns take 16, together the 40 bytes asked for below. 23170 / 32767 is about 0.707, so
    // the second turn goes about y.
    ByteWriter frames;
    for (float number : {0, 1, 0, 0, 1, 4}) frames.Put(number);
    for (int number : {0, 0, 0, 32767, 0, 23170, 0, 23170})
        frames.Put(std::int16_t(number));  // a quarter turn
    int files = 0;
    auto load = [&](const std::string& text, std::size_t size) {
        // Every call gets a key of its own, so an earlier load cannot answer for a later one.
        const std::string key = std::to_string(++files);
        Write("ZoSourceLocomotion/" + key + ".json", text);
        Write("ZoSourceLocomotion/" + key + "_data.bytes", AsText(frames.Data()).substr(0, size));
        return SourceMotion::Load(key);
    };
    SourceMotion::Pose pose;
    // Frame 9 lies past the end, so the last frame is used. There the chest's offset (0, 0, 2) is
    // turned to (2, 0, 0), the root adds (0, 1, 4), and the change of axes flips z: (2, 1, -4).
    load(sound, 40)->SampleFrame(9, pose);
    EXPECT_THAT(pose.positions[1], IsAt(Vec3(2, 1, -4)));

    // One byte short of two full frames.
    EXPECT_FALSE(load(sound, 39));
    // Each pair spoils one thing in the sound text, such as a joint that is its own parent or a
    // list that is too short. The large n is chosen with care: 1073741824 frames of 20 bytes are
    // five times 2^32, which would wrap to zero in 32 bits and seem to fit the file.
    const std::pair<const char*, const char*> faults[] = {
        {"\"parent\": 0", "\"parent\": 1"}, {"[0, 0, 2]", "[0, 0]"},  {"[0, 0, 0, 1]", "[]"},
        {"\"n\": 2", "\"n\": 1073741824"},  {"\"n\": 2", "\"n\": 1"}, {"\"end\": 1", "\"end\": 1e9"},
        {"\"fps\": 30", "\"fps\": 1e99"},   {"rotJ", "other"},        {"]}]}", ""}};
    for (const auto& [what, with] : faults) EXPECT_FALSE(load(Replaced(sound, what, with), 40)) << with;
}

TEST_F(OlderPoses, ARigBindsWithTwoJointsMissingButNotWithThree) {
    // A number prefix must not hinder the match: with two bones gone, 21 of 23 are found, so the
    // renamed neck still counts.
    Bone("Neck").SetName("14-Neck");
    for (const char* bone : {"End_Site.003", "End_Site.004"}) Bone(bone).Destroy();
    EXPECT_FALSE(locomotion->Configure(6, animator));
    EXPECT_TRUE(locomotion->Configure(12, animator));
    EXPECT_TRUE(log.Has("source=upc_aurenth_rm matched=21/23"));
    Bone("End_Site.002").Destroy();
    // Asked twice with 20 of 23, it has to refuse both times but report the mismatch once.
    for (int twice : {0, 1}) EXPECT_FALSE(locomotion->Configure(13, animator)) << twice;
    EXPECT_EQ(Logged("RIG_MISMATCH: race=13 matched=20/23"), 1);
}

TEST_F(OlderPoses, TheSourcePoseGivesWayWhenNothingFits) {
    Hold(0);
    Pass(0.3);
    EXPECT_TRUE(locomotion->IsApplying());
    // Set on the animator directly and not through Go, so animator and pose now disagree. The pose
    // bears that for 0.1 s and has to be gone by 0.15 s.
    animator->Set("Speed", 0.5f);  // but it was told of no movement
    Pass(0.1);
    EXPECT_TRUE(locomotion->IsApplying());
    Pass(0.05);
    EXPECT_FALSE(locomotion->IsApplying());
    Go(-0.5f);
    Pass(0.3);
    EXPECT_EQ(actor->Get<CapeMovementSource>()->CapeMovementNow(), CapeMovement::Backwards);
    // An attack has to take the pose away within a single frame, without the delay seen above.
    animator->SetTrigger("Attack");
    Pass(Step);
    EXPECT_FALSE(locomotion->IsApplying());
}

TEST_F(OlderPoses, ALegReachesAsFarAsItCan) {
    SceneObject &hip = Bone("LeftHip"), &knee = Bone("LeftKnee"), &ankle = Bone("LeftAnkle");
    const Quat foot = ankle.Rotation();
    // Thigh and shin together, the farthest the ankle can get from the hip.
    const float length = glm::length(knee.LocalPosition()) + glm::length(ankle.LocalPosition());
    const Vec3 near = ankle.Position() + Vec3(0, 0.2f, -0.1f);
    StanceFootLock::AlignTwoBoneLeg(hip, knee, ankle, near);
    EXPECT_THAT(ankle.Position(), IsAt(near));
    // The target lies 5 below the hip, out of reach. The leg has to point straight down and stop
    // 0.002 short of its full length, and the foot has to keep its turn in the world.
    StanceFootLock::AlignTwoBoneLeg(hip, knee, ankle, hip.Position() - Vec3(0, 5, 0));
    EXPECT_NEAR(hip.Position().y - ankle.Position().y, length - 0.002f, 0.0005f);
    EXPECT_LT(AngleBetween(foot, ankle.Rotation()), 0.1f);
}

TEST_F(OlderPoses, TheOwnCharacterGetsReadyForAFoeOnceItsBlowHasEnded) {
    // Static storage keeps the host alive beyond the end of the test body.
    static struct Host : LegacyHost {
        bool hostile = false, strikes = false;
        bool IsOwnPlayer(const SceneObject&) const override { return true; }
        bool HasHostileTarget() const override { return hostile; }
        bool HasSkillMotions(const SceneObject&) const override { return true; }
        bool IsSkillMotionPlaying(const SceneObject&) const override { return strikes; }
    } host;
    LegacyHost::Use(host);
    actor->SetName("Player");
    const auto own = animator->Controller();
    Hold(Samples::SampleSword);
    EXPECT_FALSE(actor->Get<ZoExactNativeIdle>());
    EXPECT_EQ(Playing(*animator, "Idle"), "breath_native_12");
    EXPECT_EQ(Playing(*animator, "run"), "Ranger_Sprint");
    // A foe is there, but the blow is still playing, so the calm idle has to stay. Once the blow
    // is over, one frame is enough for the change.
    host.hostile = host.strikes = true;
    Pass(0.1);
    EXPECT_EQ(Playing(*animator, "Idle"), "breath_native_12");
    host.strikes = false;
    Pass(Step);
    EXPECT_EQ(Playing(*animator, "Idle"), "breath_sword0_native_12");
    Hold(0, Samples::SampleShield);
    EXPECT_TRUE(log.Has("idle=breath_Bash0 humanoid=breath "));

    // Removal has to hand back the very controller the animator had before anything was equipped,
    // and take away the joints that were added.
    RemoveLegacyRig(*actor);
    EXPECT_EQ(animator->Controller(), own);
    EXPECT_FALSE(actor->Get<ZoSelectionRestLegs>() || actor->FindBelow("ZoJoint_joint_5"));
}

TEST_F(OlderPoses, WithoutTheSourcePoseFeetStayAboveTheGroundAndARunnerLiftsItsWeapon) {
    Hold(Samples::SampleSword);
    Go(0);
    // With the source pose gone, the weapon pose works alone. The fixture's locomotion pointer is
    // dead from here on.
    locomotion->Destroy();
    Pass(0.3);
    auto& pose = *actor->Get<ZoNativeWeaponPose>();
    SceneObject &hips = Bone("Hips"), &hand = Bone("RightWrist");
    const Vec3 standing = hips.Position();
    animator->Set("Speed", 0.5f);
    // How far the hips are sunk, and how much of that is left afterwards: 0.02 is too little to be
    // corrected, 0.3 is lifted out in full, and 3 is too much and stays.
    for (const auto& [sunk, left] : {std::pair(0.02f, 0.02f), {0.3f, 0.0f}, {3.0f, 3.0f}}) {
        hips.SetPosition(standing - Vec3(0, sunk, 0));
        pose.OnAfterAnimation();
        EXPECT_NEAR(standing.y - hips.Position().y, left, 0.004f) << sunk;
    }

    // The last case left the hips 3 too low, so they go back before the hand's height is taken.
    hips.SetPosition(standing);
    const Quat grip = hand.LocalRotation();
    const float height = hand.Position().y;
    // The hand is bent by 50 degrees anew in each pass. Walking backwards or at 0.7 it keeps them;
    // at full speed 10 are left, and only then does the hand rise by more than 0.02.
    for (const auto& [speed, bent] : {std::pair(-1.0f, 50.0f), {0.7f, 50.0f}, {1.0f, 10.0f}}) {
        animator->Set("Speed", speed);
        hand.SetLocalRotation(grip * FromEuler({50, 0, 0}));
        pose.OnAfterAnimation();
        EXPECT_NEAR(AngleBetween(hand.LocalRotation(), grip), bent, 0.5f) << speed;
        EXPECT_EQ(hand.Position().y > height + 0.02f, speed == 1) << speed;
    }
}

TEST_F(OlderPoses, TheArchersShoulderIsMovedOnceAndPutBack) {
    const Vec3 made = Bone("LeftShoulder").LocalPosition();
    Hold(0, Samples::SampleBow);
    Pass(0.5);
    // After 30 frames the shoulder is still 0.12 away, so the shift is not added again in each
    // frame.
    EXPECT_NEAR(glm::distance(Bone("LeftShoulder").LocalPosition(), made), 0.12f, 0.001f);
    Hold(0);
    EXPECT_THAT(Bone("LeftShoulder").LocalPosition(), IsAt(made));

    // One byte too many is an error of size, while another mark at the start or nothing after the
    // mark makes the data invalid. Each case has a race of its own and so a file of its own.
    const std::string sound(AsText(*AssetStore::ReadFile("ZoBowNativeIdle/native_12.bytes")));
    for (const auto& [race, text, fault] : {std::tuple(20, sound + "x", "SIZE"),
                                            {21, "ZOB2" + sound.substr(4), "INVALID"},
                                            {22, "ZOB1", "INVALID"}}) {
        Write(fmt::format("ZoBowNativeIdle/native_{}.bytes", race), text);
        EXPECT_FALSE(ZoBowNativeIdlePose::Load(race));
        EXPECT_TRUE(log.Has(fmt::format("DATA_{}: race={}", fault, race)));
    }
}

TEST_F(OlderPoses, RestingLegsLetGoAsTheFigureStartsToWalk) {
    auto& legs = actor->Add<ZoSelectionRestLegs>();
    legs.UseForGameplayIdle(animator);
    // Walking speed, and how much of the knee's 50 degrees is left. At -0.04 the figure counts as
    // standing and the knee is straightened; at 0.2 the rest pose still takes away 20 degrees; at
    // 0.3 it takes none.
    for (const auto& [speed, left] : {std::pair(-0.04f, 0.0f), {0.2f, 30.0f}, {0.3f, 50.0f}}) {
        animator->Set("Speed", speed);
        Bone("LeftKnee").SetLocalRotation(FromEuler({50, 0, 0}));
        legs.OnAfterAnimation();
        EXPECT_NEAR(AngleBetween(Bone("LeftKnee").LocalRotation(), Legacy::NoTurn), left, 0.2f);
    }
}

TEST_F(OlderPoses, AWeaponWithoutAnAvatarIsSampledDirectly) {
    // An avatar that names just one bone does not serve, so the motion has to be sampled onto the
    // model itself. The shaft's changed scale shows that it arrives there.
    Write("ZoWeaponsNative/1_3001_00_0.avatar.json", R"({"bones": {"Head": "Shaft"}})");
    Hold(Samples::SampleStaff);
    Pass(3);
    EXPECT_TRUE(log.Has("sampling breath directly"));
    EXPECT_NEAR(Bone("Shaft").LocalScale().x, 1.15f, 0.01f);
}

}  // namespace
}  // namespace ZoMobile
