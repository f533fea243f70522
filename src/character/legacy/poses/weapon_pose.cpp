/*
 * Lays an idle clip chosen by race and equipment, with walk and run clips, over an actor's
 * animator controller, then corrects the hips and right arm after the animation. Apply stores the
 * race and hands over to Set, which decides whether anything changed; Install gathers bones and
 * clips, and Replace writes them into one reused override controller. For the own player, OnFrame
 * calls Set again when a hostile target comes or goes, or when a change had to wait for a skill or
 * attack. The corrections stand back while the source locomotion poses the bones.
 */
#include "character/legacy/poses/weapon_pose.h"

#include <algorithm>

#include "actors/local_player.h"
#include "base/log.h"
#include "base/numbers.h"
#include "catalogs/items/weapon_types.h"
#include "catalogs/lazy_table.h"
#include "character/legacy/legacy_rig.h"
#include "character/legacy/poses/locomotion_pose.h"
#include "character/legacy/poses/rest_legs.h"
#include "character/legacy/poses/weapon_idle.h"
#include "content/content_resources.h"

namespace ZoMobile {

namespace {

using namespace Legacy;
using namespace AppearanceHands;

const std::initializer_list<std::string_view> WeaponPlugs = {"ZoWeapon_", "ZoJoint_", "ClientMesh_"};

struct Alternatives {
    Ref<AnimationClip> walk, sprint, carryWalk;
};
LazyTable<Alternatives> alternatives{[] {
    auto load = [](const std::string& name) {
        return ZoContentResources::Load<AnimationClip>("ZoAlternativeMotions/" + name);
    };
    return Alternatives{load("Ranger_Walk"), load("Ranger_Sprint"), load("PriestMace_Walk_Race13")};
}};

bool IsWalk(std::string_view clip) { return IsAmong(clip, {"walk_placeholder", "walk"}); }
bool IsRun(std::string_view clip) { return IsAmong(clip, {"run", "run_0"}); }

bool Replaces(AnimatorController& controller, bool (*fits)(std::string_view)) {
    return std::ranges::any_of(controller.Pairs(),
                               [&](const auto& pair) { return fits(pair.original->Name()); });
}

/// Whether a state that plays the clip of that kind goes round.
bool Loops(const AnimatorController& controller, const Ref<AnimationClip>& clip) {
    for (const auto& state : controller.States()->states)
        for (const auto& motion : state.motions)
            if (state.loops && controller.Played(motion.clip) == clip) return true;
    return false;
}

}  // namespace

int ZoNativeWeaponPose::FindRace(const SceneObject& root) { return NativeRace(root, WeaponPlugs); }
bool ZoNativeWeaponPose::IsUnderWeaponPlug(const SceneObject& node) { return LiesIn(node, WeaponPlugs); }

Animator* ZoNativeWeaponPose::ResolveBodyAnimator(const SceneObject* actor) {
    return actor ? AnimatorOutside(*actor, WeaponPlugs) : nullptr;
}

bool ZoNativeWeaponPose::InAttackTransition(const Animator* animator) {
    return animator && animator->Plays() && (animator->IsIn(AttackState) || animator->GoesTo(AttackState));
}

Ref<AnimationClip> ZoNativeWeaponPose::FindRacePoseClip(int race, const std::string& pose) {
    // For pose "breath" and race 4 a name ending in "breath_native_4" fits, in upper or lower
    // case, as does the bare pose name.
    const std::string ending = LowerInvariant(fmt::format("{}_native_{}", pose, race));
    for (const auto& clip : ClipsBelow(fmt::format("ZoAvatars/WeaponIdle/native_{}", race)))
        if (clip->Length() > 0 &&
            (LowerInvariant(clip->Name()).ends_with(ending) || SameIgnoringCase(clip->Name(), pose)))
            return clip;
    return nullptr;
}

Ref<AnimationClip> ZoNativeWeaponPose::FindMobileExportClip(const std::string& pose) {
    if (pose.empty()) return nullptr;
    for (const char* take : {"", "_0", "_1", "_2", "_3", "_4", "_5", "_6", "_7"})
        if (auto clip = ZoContentResources::Load<AnimationClip>("ZoAvatars/MobileExport/" + pose + take);
            clip && clip->Length() > 0)
            return clip;
    return nullptr;
}

// ---- Clips

void ZoNativeWeaponPose::Apply(SceneObject* actor, Appearance equipment, std::uint8_t race) {
    if (!actor) return;
    auto* locomotion = actor->Get<IWalker>() ? &actor->GetOrAdd<ZoSourceLocomotionPose>() : nullptr;
    if (locomotion)
        locomotion->Configure(race ? race : std::uint8_t(FindRace(*actor)), ResolveBodyAnimator(actor));
    auto& pose = actor->GetOrAdd<ZoNativeWeaponPose>();
    pose.sourceLocomotion_ = locomotion;
    if (race) pose.race_ = race;
    pose.Set(equipment);
    if (locomotion) locomotion->SetEquipment(pose.equipment_);
}

void ZoNativeWeaponPose::StripNativeSampleOverlays() { Remove<ZoExactNativeIdle, ZoExactPanelIdle>(Owner()); }

void ZoNativeWeaponPose::Set(Appearance equipment) {
    // Must run before equipment_ is overwritten, since it compares old with new. A hand turn
    // remembered for other items would otherwise be blended into the next run.
    for (int hand : {RightHand, LeftHand})
        if (ItemIn(equipment, hand) != ItemIn(equipment_, hand)) idleRightHand_.reset();
    // OnFrame passes equipment_ itself, and assigning a standard container from its own range is
    // undefined, hence the look at the address.
    if (equipment.data() != equipment_.data()) equipment_.assign(equipment.begin(), equipment.end());

    const LegacyHost& host = LegacyHost::Current();
    Animator* body = ResolveBodyAnimator(&Owner());
    // The equipment is already stored by now, so while a skill or attack plays, OnFrame repeats
    // Set until it gets past this point.
    pendingPoseUpdate_ = host.IsOwnPlayer(Owner()) && host.HasSkillMotions(Owner()) &&
                         (host.IsSkillMotionPlaying(Owner()) || InAttackTransition(body));
    if (pendingPoseUpdate_) return;
    StripNativeSampleOverlays();
    if (!body || !body->IsHuman()) return;

    const bool preview = Owner().Name().starts_with("PreviewCharacter_");
    const std::string pose(hostileTarget_ || preview ? ZoWeaponTypeCatalog::IdleFor(equipment_, preview)
                                                     : RelaxedIdle);
    const bool carryWalk =
        !preview && race_ == 13 && ZoWeaponTypeCatalog::TypeOf(ItemIn(equipment_, RightHand)) == "type181";
    const bool rigChanged =
        animator_ != body || body->GetAvatar() != configuredAvatar_ || hips_ != body->Bone(HumanBone::Hips);
    if (pose == selectedPose_ && carryWalk == selectedCarryWalk_ && overrides_ && !rigChanged) return;
    // DropOverrides works on the old animator_, so it must come before the new one is stored.
    if (animator_ != body) DropOverrides();
    if (rigChanged) {
        idleFootHeight_.reset();
        idleRightHand_.reset();
    }
    animator_ = body;

    int race = race_ ? race_ : FindRace(Owner());
    if (race == 5) race = 4;
    if (race == 12 || race == 13) Owner().GetOrAdd<ZoSelectionRestLegs>().UseForGameplayIdle(body);
    if (race != 0 && body->Controller()) Install(race, pose, carryWalk);
}

// Order of choice for the walk: the carrying walk if wanted and present, the common alternative
// walk, then the host's clip for the race. The backward gait has no alternative and comes from the
// host.
ZoNativeWeaponPose::Clips ZoNativeWeaponPose::GaitsOf(int race, bool carryWalk) {
    auto either = [&](const Ref<AnimationClip>& alternative, int motion) {
        return alternative ? alternative : LegacyHost::Current().MotionClip(std::uint8_t(race), motion);
    };
    return {
        .walk = either(carryWalk && alternatives->carryWalk ? alternatives->carryWalk : alternatives->walk,
                       SourceMotion::Walk),
        .run = either(alternatives->sprint, SourceMotion::Run),
        .backward = either(nullptr, SourceMotion::Backwards)};
}

void ZoNativeWeaponPose::Install(int race, const std::string& pose, bool carryWalk) {
    hips_ = animator_->Bone(HumanBone::Hips);
    leftFoot_ = animator_->Bone(HumanBone::LeftFoot);
    rightFoot_ = animator_->Bone(HumanBone::RightFoot);
    rightUpperArm_ = animator_->Bone(HumanBone::RightUpperArm);
    rightHand_ = animator_->Bone(HumanBone::RightHand);
    idleRightHand_.reset();

    Clips clips = GaitsOf(race, carryWalk);
    nativeLocomotion_ = hips_ && leftFoot_ && rightFoot_ && clips.walk && clips.run;
    // Measured only when no height is known, and only where both feet were found, as FootHeight
    // reads them without a check. OnAfterAnimation refines it while the actor stands.
    if (nativeLocomotion_ && !idleFootHeight_) idleFootHeight_ = FootHeight();
    std::string installed;
    // The wanted pose is tried in the race's clips, then in the mobile export, before the relaxed
    // idle goes through the same two.
    for (const std::string& name : {pose, std::string(RelaxedIdle)}) {
        if (clips.idle) break;
        clips.idle = FindRacePoseClip(race, installed = name);
        if (!clips.idle) clips.idle = FindMobileExportClip(name);
    }
    if (!clips.idle)
        return Log::Warn("ZOMOBILE_WEAPON_POSE: clip missing race={} pose={} actor={}", race, pose,
                         Owner().Name());
    if (!Replace(clips)) return;

    animator_->SetController(overrides_);
    configuredAvatar_ = animator_->GetAvatar();
    selectedPose_ = pose;
    selectedCarryWalk_ = carryWalk;
    auto named = [&](const Ref<AnimationClip>& clip) {
        return nativeLocomotion_ && clip ? clip->Name() : "fallback";
    };
    Log::Info(
        "ZOMOBILE_WEAPON_POSE: actor={} race={} idle={} humanoid={} clip={} nativeWalk={} nativeRun={} "
        "nativeBackward={} walkLoop={} runLoop={}",
        Owner().Name(), race, pose, installed, clips.idle->Name(), named(clips.walk), named(clips.run),
        named(clips.backward), TrueOrFalse(Loops(*overrides_, clips.walk)),
        TrueOrFalse(Loops(*overrides_, clips.run)));
}

bool ZoNativeWeaponPose::Replace(const Clips& clips) {
    // Goes down to the controller without a base, so that our overrides do not pile up on others;
    // later installs reuse the same object.
    if (!overrides_) {
        Ref<AnimatorController> source = animator_->Controller();
        while (source->Base()) source = source->Base();
        overrides_ = MakeAsset<AnimatorController>(source);
    }
    if (!Replaces(*overrides_, [](std::string_view clip) { return clip == "Idle"; })) return false;
    // Kept before the next line narrows the flag: the backward clip may be laid in even when the
    // controller lacks a walk or run to replace.
    const bool backward = nativeLocomotion_;
    nativeLocomotion_ = nativeLocomotion_ && Replaces(*overrides_, IsWalk) && Replaces(*overrides_, IsRun);
    // The override controller is reused, so writing null also clears a clip that an earlier
    // install left there.
    for (auto& [original, replacement] : overrides_->Pairs()) {
        const std::string& name = original->Name();
        replacement = name == "Idle"                                   ? clips.idle
                      : nativeLocomotion_ && IsWalk(name)              ? clips.walk
                      : nativeLocomotion_ && IsRun(name)               ? clips.run
                      : backward && name == "walk_reverse_placeholder" ? clips.backward
                                                                       : nullptr;
    }
    return true;
}

// Takes our controller out only when it is found in the chain that the animator holds; otherwise
// the animator's controller is left alone.
void ZoNativeWeaponPose::DropOverrides() {
    const auto ours = std::exchange(overrides_, nullptr);
    if (!ours || !animator_) return;
    // A skill's clips may lie over ours.
    for (const AnimatorController* held = animator_->Controller().Get(); held; held = held->Base().Get())
        if (ours == held) return animator_->SetController(ours->Base());
}

// ---- Each frame

void ZoNativeWeaponPose::OnFrame() {
    const LegacyHost& host = LegacyHost::Current();
    if (!host.IsOwnPlayer(Owner())) return;
    const bool hostile = host.HasHostileTarget();
    // The exchange stands first so that hostileTarget_ is up to date before Set reads it, also
    // when an update is pending.
    if (std::exchange(hostileTarget_, hostile) != hostile || pendingPoseUpdate_) Set(equipment_);
}

float ZoNativeWeaponPose::FootHeight() const {
    return std::min(leftFoot_->Position().y, rightFoot_->Position().y) - Owner().Position().y;
}

bool ZoNativeWeaponPose::LiftRightArm(float share) {
    constexpr float highest = 0.12f;
    if (share <= 0 || !rightUpperArm_ || !rightHand_) return false;
    // Aims the arm at a point up to 0.12 above the hand: a level arm 0.6 long at full share rises
    // by 0.12 / 0.6, about 11 degrees. An arm shorter than 0.1 gives no steady direction and is
    // left as it is.
    const Vec3 arm = rightHand_->Position() - rightUpperArm_->Position();
    if (Squared(arm) < 0.01f) return false;
    rightUpperArm_->SetRotation(FromTo(arm, arm + Owner().Up() * (share * highest)) *
                                rightUpperArm_->Rotation());
    return true;
}

void ZoNativeWeaponPose::OnAfterAnimation() {
    if ((sourceLocomotion_ && sourceLocomotion_->IsApplying()) || !nativeLocomotion_ || !animator_ ||
        !hips_ || !leftFoot_ || !rightFoot_ || !animator_->IsIn(LocomotionState))
        return;
    const float height = FootHeight(), speed = animator_->Number(SpeedParameter), pace = std::abs(speed);
    // Standing still sets the references for moving: the hand's turn, and the foot height eased by
    // a fifth a frame, so 0.10 with a measured 0.15 becomes 0.11.
    if (pace < 0.05f) {
        if (rightHand_) idleRightHand_ = rightHand_->LocalRotation();
        idleFootHeight_ = Lerp(idleFootHeight_.value_or(height), height, 0.2f);
        return;
    }
    if (!idleFootHeight_) return;
    // Raises the hips by what the lower foot has sunk: from 0.10 at rest to 0.04 gives a lift of
    // 0.06. Differences up to 0.025 are ignored, and so are those of 2.5 or more.
    if (const float sunk = *idleFootHeight_ - height; sunk > 0.025f && sunk < 2.5f)
        hips_->SetPosition(hips_->Position() + Vec3(0, sunk, 0));
    // A mace is carried higher in a walk, and any weapon in a run.
    if (selectedCarryWalk_) LiftRightArm(Clamp01((pace - 0.05f) / 0.35f) * Clamp01((0.85f - pace) * 4));
    // The walk's lift above grows from pace 0.05 to 0.4 and fades from 0.6 to 0.85. This one uses
    // the signed speed, so going backwards gives a negative share, which LiftRightArm refuses; at
    // speed 0.85 it is 0.5.
    const float running = std::min((speed - 0.7f) / 0.3f, 1.0f);
    if (ItemIn(equipment_, RightHand) && idleRightHand_ && LiftRightArm(running))
        rightHand_->SetLocalRotation(Between(rightHand_->LocalRotation(), *idleRightHand_, running * 0.8f));
}

}  // namespace ZoMobile
