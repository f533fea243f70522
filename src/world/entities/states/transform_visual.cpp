/*
 * Shows a creature instead of a transformed player, without touching the player's own objects for
 * good. A table row for the skill picks the creature; its figure is copied as a separate object,
 * which is laid over the actor after each animation step. The actor's renderers are hidden under a
 * reason of their own, so ending the transformation lifts just that reason. Held items are handed
 * to the creature's joints before the hiding, because the hiding spares whatever hangs below a
 * follower that has such a joint. Both steps are repeated every quarter of a second to catch what
 * was put on meanwhile.
 */
#include "world/entities/states/transform_visual.h"

#include <set>

#include "base/clock.h"
#include "catalogs/lazy_table.h"
#include "catalogs/npc_tables.h"
#include "catalogs/table_rows.h"
#include "character/rig/hand_follower.h"
#include "engine/physics/collider.h"
#include "quality/hidden_by.h"
#include "world/entities/npcs/npc_animator_binder.h"
#include "world/entities/npcs/npc_model.h"
#include "world/entities/npcs/npc_visuals.h"

namespace ZoMobile {

namespace {

constexpr int LeftElbow = 5, LeftHand = 7, RightHand = 12;
constexpr float ScanSeconds = 0.25f;

LazyTable<std::map<std::uint32_t, ZoTransformVisual::Row>> rows{[] {
    std::map<std::uint32_t, ZoTransformVisual::Row> read;
    ForEachRow("UI/ZO/skill_type6_current", '\t', [&](const TableRow& row) {
        const auto skill = row.TryNumber<std::uint32_t>(0);
        const auto size = row.TryNumber<int>(1), looks = row.TryNumber<int>(2), use = row.TryNumber<int>(3);
        // A row counts only when all four columns hold numbers. A later row for the same skill
        // replaces an earlier one.
        if (skill && size && looks && use) read[*skill] = {*size, *looks, *use};
    });
    return read;
}};
// Looks that were already reported as missing, so that repeated attempts give one warning for
// each.
LazyTable<std::set<int>> missingModels;

std::string JointName(int joint) { return "joint_" + std::to_string(joint); }

/// The two joints above a hand are numbered down from it.
bool HangsOnAnArm(const SceneObject* hand, int joint) {
    // For hand 7 the parent must be joint_6 and the grandparent joint_5; for hand 12 they are
    // joint_11 and joint_10. A null hand fails at once.
    for (int above : {joint - 1, joint - 2})
        if (!hand || !(hand = hand->Parent()) || hand->Name() != JointName(above)) return false;
    return true;
}

}  // namespace

const ZoTransformVisual::Row* ZoTransformVisual::TryGetRow(std::uint32_t skill) {
    const auto found = rows->find(skill);
    return found != rows->end() && found->second.Looks > 0 ? &found->second : nullptr;
}

void ZoTransformVisual::Apply(SceneObject& actor, std::uint32_t value) {
    // The component is added only for a real transformation. Ending one on an actor that never had
    // it adds nothing.
    if (IsTransformSkill(value))
        actor.GetOrAdd<ZoTransformVisual>().Set(value);
    else if (auto* visual = actor.Get<ZoTransformVisual>())
        visual->Clear();
}

void ZoTransformVisual::Set(std::uint32_t skill) {
    // The same skill is left alone only while its model lives; after a failed attempt or a lost
    // model it is built anew.
    if (skill == skill_ && model_) return;
    // Clearing comes before the lookup, so a skill without a row or a figure leaves the player in
    // its own look.
    Clear();
    const Row* row = TryGetRow(skill);
    if (!row) return;
    const Ref<ObjectTemplate> figure = ZoNpcVisualCatalog::Get(row->Looks, 0, true);
    if (!figure) {
        if (missingModels->insert(row->Looks).second)
            Log::Warn("ZOMOBILE_TRANSFORM: model yok skill={} looks={}", skill, row->Looks);
        return;
    }
    skill_ = skill;
    InOwnWorld([&] { model_ = &figure->Copy(); });
    model_->SetName("TransformModel_" + std::to_string(row->Looks));
    for (Collider* collider : model_->AllBelow<Collider>(Among::All)) collider->Destroy();

    // A size of 150 gives 1.5; 0 or a negative size gives 1.
    const float factor = row->Size >= 1 ? float(row->Size) / 100 : 1;
    placement_.position = Vec3(0);
    placement_.rotation = model_->LocalRotation();
    placement_.scale = model_->LocalScale() * factor;
    const auto* imported = model_->Get<ZoNpcImportedAsset>();
    if (imported) {
        placement_.scale.z = -placement_.scale.z;
        // Lifts the model until the bottom of its resting box is at the actor's origin. With
        // height 2, centre 0.8 and factor 1.5 the bottom would be at -0.3, and (1 - 0.8) * 1.5
        // raises it by 0.3.
        placement_.position.y = (imported->restSize.y / 2 - imported->restCenter.y) * factor;
    }
    FollowRoot();

    const std::string stem = ZoNpcLooksCatalog::ModelStemFor(row->Looks);
    binder_ = ZoNpcAnimatorBinder::Bind(*model_, *figure, stem.empty() ? figure->Name() : stem);
    if (imported) FindArms();
    lastPosition_ = Owner().Position();
    // No gait has this value, so the first ShowGait passes its speed on in any case.
    shownGait_ = -1;
    RetargetHeld();
    HideOwnVisuals();
    SetStealthHidden(stealthHidden_);
    Log::Info("ZOMOBILE_TRANSFORM: skill={} looks={} size={}", skill, row->Looks, row->Size);
}

void ZoTransformVisual::Clear() {
    // The followers must let go of the joints before the model that owns them is destroyed.
    for (const auto& follower : std::exchange(retargeted_, {}))
        if (follower) follower->FollowNativeJoint(nullptr);
    joints_.clear();
    skill_ = 0;
    if (model_) model_->Destroy();
    ShowOwnVisuals();
}

void ZoTransformVisual::SetStealthHidden(bool hidden) {
    stealthHidden_ = hidden;
    // The model is not a child of the actor, so it has to be switched on and off by hand.
    if (model_) model_->SetActive(!hidden && Running());
}

void ZoTransformVisual::OnDisabled() {
    if (model_) model_->SetActive(false);
}

void ZoTransformVisual::OnAfterAnimation() {
    if (!model_) return;
    FollowRoot();
    if (Clock::Time() >= nextScan_) {
        nextScan_ = Clock::Time() + ScanSeconds;
        RetargetHeld();
        HideOwnVisuals();
    }
    if (binder_) ShowGait();
}

void ZoTransformVisual::FindArms() {
    for (int joint : {LeftElbow, LeftHand, RightHand}) joints_[joint] = model_->FindBelow(JointName(joint));
    // Both arms must fit. An empty map tells RetargetHeld that this creature holds nothing, and
    // the player's weapons are then hidden with the rest.
    if (!HangsOnAnArm(joints_[LeftHand].Get(), LeftHand) ||
        !HangsOnAnArm(joints_[RightHand].Get(), RightHand))
        joints_.clear();
}

void ZoTransformVisual::FollowRoot() {
    model_->SetPosition(TransformPoint(Owner().ToWorld(), placement_.position));
    model_->SetRotation(Owner().Rotation() * placement_.rotation);
    // The actor's own scale carries over, so a resized player gives a resized creature.
    model_->SetLocalScale(placement_.scale * Owner().WorldScale());
}

void ZoTransformVisual::RetargetHeld() {
    if (joints_.empty()) return;
    std::erase_if(retargeted_, [](const auto& follower) { return !follower; });
    for (auto* follower : Owner().AllBelow<ZoCleanVisibleJointFollower>(Among::All)) {
        const auto joint = joints_.find(follower->JointIndex());
        // Followers that are disabled now are taken up by a later scan once they are enabled.
        if (follower->NativeJoint() || !follower->Enabled() || joint == joints_.end()) continue;
        follower->FollowNativeJoint(joint->second.Get());
        retargeted_.emplace_back(follower);
    }
}

void ZoTransformVisual::HideOwnVisuals() {
    ShowOwnVisuals();  // some may be held by the creature, or belong to somebody else, by now
    for (Renderer* renderer : Owner().AllBelow<Renderer>(Among::All)) {
        const auto* hand = renderer->Owner().GetAbove<ZoCleanVisibleJointFollower>(Among::All);
        if (hand && hand->NativeJoint()) continue;
        renderer->Hide(HiddenByTransformation);
        hidden_.emplace_back(renderer);
    }
}

void ZoTransformVisual::ShowOwnVisuals() {
    for (const auto& renderer : hidden_)
        if (renderer) renderer->Hide(HiddenByTransformation, false);
    hidden_.clear();
}

void ZoTransformVisual::ShowGait() {
    constexpr float WalksFrom = 0.4f, RunsFrom = 3;
    const Vec3 position = Owner().Position();
    const float way = PlanarDistance(position, std::exchange(lastPosition_, position));
    // Each frame closes a quarter of the gap to the measured speed, so one jerky frame does not
    // change the gait. From rest at 4 units a second the value goes 1, 1.75, 2.31, 2.73, 3.05:
    // walking at once, running in the fifth frame. The lower bound on the frame time prevents a
    // division by zero.
    smoothSpeed_ += (way / std::max(Clock::FrameTime(), 0.0001f) - smoothSpeed_) * 0.25f;
    const float gait = smoothSpeed_ < WalksFrom ? 0 : smoothSpeed_ < RunsFrom ? 0.5f : 1;
    if (std::exchange(shownGait_, gait) != gait) binder_->SetSpeed(gait);
}

}  // namespace ZoMobile
