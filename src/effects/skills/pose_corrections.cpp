/*
 * Puts the body right after the animator has posed it. OnAfterAnimation either holds hips and
 * model at their rest heights or, outside attacks, lets the rest heights follow the pose; then it
 * lays the saved stance over the legs and turns the arms to the target. Use must name the animator
 * before a hold or a stance begins. Each hold ends by the clock, at a time that later calls can
 * push back. The static functions work without an actor's state: they make changed copies of
 * clips, kept by name, or reset weapon trails.
 */
#include "effects/skills/pose_corrections.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "base/text.h"
#include "catalogs/lazy_table.h"
#include "catalogs/table_rows.h"
#include "engine/draw/animator/animator.h"
#include "engine/draw/renderers/particle_system.h"

namespace ZoMobile {

namespace {

// BeginRogueStance stores the bones in this order, and the hips must stay first because their
// position is saved and restored as well. The count must match the array of seven in the header.
constexpr HumanBone RogueStanceBoneIds[] = {
    HumanBone::Hips,          HumanBone::LeftUpperLeg,  HumanBone::LeftLowerLeg, HumanBone::LeftFoot,
    HumanBone::RightUpperLeg, HumanBone::RightLowerLeg, HumanBone::RightFoot};

using RootPoses = std::map<std::string, Vec4, std::less<>>;

RootPoses ReadRootPoses() {
    RootPoses poses;
    for (const TableRow& row : ReadTabTable("UI/ZO/attack_root_pose").value_or(std::vector<TableRow>())) {
        if (row.Size() != 5 || row.Text(0).empty() || row.Text(0).starts_with('#')) continue;
        // A turn of zero or infinite length cannot be normalized, so such a row is left out.
        if (const auto turn = row.TryDecimals<4>(1); turn && std::isnormal(glm::length(*turn)))
            poses[std::string(row.Text(0))] = glm::normalize(*turn);
    }
    return poses;
}

LazyTable<RootPoses> sourceRootPose{ReadRootPoses};
LazyTable<std::map<std::string, Ref<AnimationClip>>> flatYClips, fixedHeadingClips;

/// Changes the track of that kind which lies highest in the skeleton: that of the body as a whole.
template <class Change>
Ref<AnimationClip> WithRoot(const AnimationClip& clip, const char* suffix, ClipTrack::Kind kind,
                            Change change) {
    std::vector<ClipTrack> tracks = clip.Tracks();
    ClipTrack* root = nullptr;
    // Slashes in the path give the depth: "Hips" has 0 and "Hips/Spine" 1, so "Hips" is the root.
    // Of tracks at the same depth the first wins.
    auto depth = [](const ClipTrack& track) { return std::ranges::count(track.path, '/'); };
    for (ClipTrack& track : tracks)
        if (track.kind == kind && !track.path.empty() && (!root || depth(track) < depth(*root)))
            root = &track;
    // The change works on copied tracks, so the source clip stays as it is. Without a fitting
    // track the copy is made unchanged.
    if (root) change(root->values);
    return MakeAsset<AnimationClip>(clip.Name() + suffix, std::move(tracks));
}

// Looks at each child before going below it, so a "Bip01" is found before a "Bip01 Pelvis" inside
// it. The object itself is not tested.
SceneObject* FindHips(const SceneObject& object) {
    for (SceneObject* child : object.Children()) {
        for (const char* name : {"Hips", "Bip01 Pelvis", "Bip01"})
            if (SameIgnoringCase(child->Name(), name)) return child;
        if (SceneObject* found = FindHips(*child)) return found;
    }
    return nullptr;
}

}  // namespace

// ---- Clips

Ref<AnimationClip> SkillPoseCorrections::FlattenRootY(const Ref<AnimationClip>& clip) {
    if (!clip) return nullptr;
    // The length belongs to the key because clips of the same name may differ; each then gets a
    // copy of its own.
    Ref<AnimationClip>& flat = (*flatYClips)[clip->Name() + "@" + UpTo(clip->Length(), 3)];
    if (!flat)
        flat = WithRoot(*clip, "_flatY", ClipTrack::Kind::Position, [](std::vector<Vec4>& places) {
            // The height of the first key is used for the whole clip; movement along the ground
            // stays.
            for (Vec4& place : places) place.y = places.front().y;
        });
    return flat;
}

Ref<AnimationClip> SkillPoseCorrections::FreezeSourceRootHeading(const Ref<AnimationClip>& clip) {
    if (!clip) return nullptr;
    const auto row = sourceRootPose->find(clip->Name());
    if (row == sourceRootPose->end()) return clip;
    Ref<AnimationClip>& fixed = (*fixedHeadingClips)[clip->Name()];
    if (fixed) return fixed;
    Log::Info("ZOMOBILE_SKILL_HEADING_LOCKED: {}", clip->Name());
    return fixed = WithRoot(*clip, "_fixedHeading", ClipTrack::Kind::Rotation,
                            [&](std::vector<Vec4>& turns) { std::ranges::fill(turns, row->second); });
}

void SkillPoseCorrections::ResetWeaponFxParticles(const SceneObject& actor) {
    for (const ParticleSystem* trail : actor.AllBelow<ParticleSystem>(Among::All)) {
        const std::string& name = trail->Owner().Name();
        if (!ContainsIgnoringCase(name, "Tail") && !ContainsIgnoringCase(name, "ZoItemFX")) continue;
        // Read before the inner loop, because restarting or clearing the systems may change the
        // answer for the trail itself.
        const bool played = trail->IsPlaying();
        for (ParticleSystem* system : trail->Owner().AllBelow<ParticleSystem>(Among::All))
            played ? system->Play() : system->StopAndClear();
    }
}

// ---- Height

void SkillPoseCorrections::Use(Animator& animator) {
    // Repeated calls with the same animator must not lose a pose that is being held. Heights and
    // stance of another animator belong to other bones and are dropped.
    if (animator_ == &animator) return;
    animator_ = &animator;
    rest_.reset();
    stance_.reset();
}

bool SkillPoseCorrections::IsInAttackPose() const {
    return animator_->Plays() && (animator_->GoesTo("Attack") || animator_->IsIn("Attack"));
}

SkillPoseCorrections::Rest SkillPoseCorrections::Heights() const {
    return {hips_->Position().y - Owner().Position().y, animator_->Owner().LocalPosition().y};
}

void SkillPoseCorrections::CaptureRestPose() {
    hips_ = animator_->Bone(HumanBone::Hips);
    if (!hips_) hips_ = FindHips(Owner());
    // Without hips there are no rest heights, and HoldHeights then moves nothing.
    rest_ = hips_ ? std::optional(Heights()) : std::nullopt;
}

void SkillPoseCorrections::BeginStabilize(float duration) {
    if (!rest_ || !hips_) CaptureRestPose();
    stabilizes_ = true;
    // At time 10 a duration of 1.5 holds until 11.7. A call at 10.5 with 0.5 would end at 11.2, so
    // 11.7 stays.
    stabilizeUntil_ = std::max(stabilizeUntil_, Clock::Time() + duration + 0.2f);
    ResetWeaponFxParticles(Owner());
}

void SkillPoseCorrections::StopStabilize() {
    stabilizes_ = false;
    stabilizeUntil_ = 0;
    ResetWeaponFxParticles(Owner());
}

void SkillPoseCorrections::StopAll() {
    StopStabilize();
    // With both times at 0 the stance and the aim stop at the next update. The saved stance
    // remains, but a new one is taken once no attack pose plays.
    rogueStanceUntil_ = bowAimUntil_ = 0;
}

void SkillPoseCorrections::HoldHeights() {
    constexpr float near = 0.0001f;
    // Root motion would move the object by itself and work against the heights set below.
    animator_->rootMotion = false;
    if (!rest_ || !hips_) return;
    const Rest now = Heights();
    if (std::abs(now.hips - rest_->hips) > near)
        hips_->SetPosition(hips_->Position() + Vec3(0, rest_->hips - now.hips, 0));
    SceneObject& model = animator_->Owner();
    // When the animator sits on the actor itself this is left out, as it would shift the actor's
    // own place in the world.
    if (&model != &Owner() && std::abs(now.model - rest_->model) > near)
        model.SetLocalPosition(model.LocalPosition() + Vec3(0, rest_->model - now.model, 0));
}

void SkillPoseCorrections::OnAfterAnimation() {
    constexpr float follows = 0.08f;
    if (!animator_) return;
    if (stabilizes_ && Clock::Time() > stabilizeUntil_) StopStabilize();
    if (stabilizes_) {
        HoldHeights();
    } else if (!IsInAttackPose()) {
        // During an attack that is not held, the rest heights are neither used nor changed, so a
        // crouch or leap does not become the new rest.
        if (!rest_ || !hips_) CaptureRestPose();
        if (rest_) {
            const Rest now = Heights();
            // Each update goes 8 percent of the way: a rest height of 1.00 with the hips now at
            // 1.10 becomes 1.008. A short sway therefore hardly counts.
            rest_ = {Lerp(rest_->hips, now.hips, follows), Lerp(rest_->model, now.model, follows)};
        }
    }
    // Comes last, so that the saved stance has the final word on the hips over the height held
    // above.
    UpdateRogueStance();
}

// ---- Stance and aim

void SkillPoseCorrections::BeginRogueStance(float duration) {
    if (!animator_->IsHuman()) return;
    // While a chain runs, or its attack pose still plays, the first saved pose is kept. Saving
    // again then would take a pose from the middle of a blow as the stance.
    if (!stance_ || (Clock::Time() >= rogueStanceUntil_ && !IsInAttackPose())) {
        stance_ = std::array<StanceBone, 7>();
        for (std::size_t i = 0; i < stance_->size(); ++i)
            if (SceneObject* bone = animator_->Bone(RogueStanceBoneIds[i]))
                (*stance_)[i] = {bone, bone->LocalRotation()};
        if (const auto& hips = stance_->front().bone) stanceHips_ = hips->LocalPosition();
    }
    rogueStanceUntil_ = std::max(rogueStanceUntil_, Clock::Time() + duration + 0.1f);
}

void SkillPoseCorrections::UpdateRogueStance() {
    if (!stance_ || Clock::Time() >= rogueStanceUntil_) return;
    for (const auto& [bone, rotation] : *stance_)
        if (bone) bone->SetLocalRotation(rotation);
    if (const auto& hips = stance_->front().bone) hips->SetLocalPosition(stanceHips_);
    CorrectBowAim();
}

void SkillPoseCorrections::CorrectBowAim() {
    constexpr float widest = 85, shortestSquared = 0.001f;
    const SceneObject* target = Clock::Time() < bowAimUntil_ && TargetOf ? TargetOf(Owner()) : nullptr;
    if (!target) return;
    // Looked up again at each call until all three bones are found; a figure that lacks one is not
    // aimed.
    if (!leftArm_ || !rightArm_ || !leftHand_) {
        leftArm_ = animator_->Bone(HumanBone::LeftUpperArm);
        rightArm_ = animator_->Bone(HumanBone::RightUpperArm);
        leftHand_ = animator_->Bone(HumanBone::LeftHand);
        if (!leftArm_ || !rightArm_ || !leftHand_) return;
    }
    constexpr Vec3 flat(1, 0, 1);
    const Vec3 aim = (target->Position() - Owner().Position()) * flat;
    const Vec3 arm = (leftHand_->Position() - leftArm_->Position()) * flat;
    // Seen from above, a target on the spot or an arm pointing straight up or down gives no
    // direction to turn to.
    if (glm::dot(aim, aim) < shortestSquared || glm::dot(arm, arm) < shortestSquared) return;
    // The angle is signed: an arm along z and a target along x give 90 degrees, which is then cut
    // to 85.
    const float angle = glm::degrees(std::atan2(glm::cross(arm, aim).y, glm::dot(arm, aim)));
    const Quat turn = FromEuler({0, Clamp(angle, -widest, widest), 0});
    // Both arms take the same turn in world space, so they keep their position to each other on
    // the bow.
    for (SceneObject* upper : {leftArm_.Get(), rightArm_.Get()}) upper->SetRotation(turn * upper->Rotation());
}

}  // namespace ZoMobile
