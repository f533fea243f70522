/*
 * Reads from an actor's components what its worn models should do, and hangs such models on the
 * rig. Wearer keeps references to those components and turns their state into a WingAction;
 * HungModel owns one model, keeps it on its joint at the right size and repeats its effects. Hang
 * must have succeeded before FollowJoint, Scale or AddEffect, which use the model unchecked.
 */
#include "character/worn/wings/wearer.h"

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "base/text.h"
#include "character/rig/character_rig.h"
#include "character/worn/item_looks.h"
#include "character/worn/weapon_mount.h"

namespace ZoMobile {

// Parts already known are kept and only the empty ones searched for, so repeated calls pick up
// what was added later.
void Wearer::Resolve(const SceneObject& actor) {
    auto find = [&actor]<class T>(Ref<T>& known) {
        if (!known) known = actor.Get<T>();
    };
    find(rig_);
    find(walker_);
    find(target_);
    find(stats_);
    find(sitter_);
    own_ = actor.Get<LocalPlayer>() != nullptr;
}

bool Wearer::Dead() const { return (target_ && target_->Dead) || (stats_ && stats_->CurrentHP() < 1); }

bool Wearer::Sitting() const { return sitter_ && sitter_->IsSitting(); }

bool Wearer::Walks() const { return walker_ && walker_->IsMoving(); }

// Stores the position at each call, so it measures from the last call and fits one call a frame.
// At 0.02 s a frame, more than 0.01 counts as movement.
bool Wearer::Strayed(Vec3 position) {
    constexpr float SlowestSpeed = 0.5f;
    return PlanarDistance(position, std::exchange(lastPosition_, position)) >
           SlowestSpeed * Clock::FrameTime();
}

WingAction Wearer::Gesture() {
    if (!rig_) return WingIdle;
    // Compares the address of the name, not its text, so the search through the words runs only
    // when the action changes.
    if (const std::string_view name = rig_->CurrentActionName();
        std::exchange(motion_, name.data()) != name.data()) {
        const std::string small = LowerInvariant(name);
        auto has = [&](std::string_view part) { return small.find(part) != std::string::npos; };
        struck_ = has("hit") || has("damage");
        acts_ =
            !small.empty() && !has("sit") && !has("stand") && !has("emote") && !small.starts_with("wing_");
    }
    // A hit holds as long as its action is current, while other acts count only during a one-shot.
    return struck_ ? WingHit : acts_ && rig_->IsOneShotPlaying() ? WingOneShot : WingIdle;
}

// The old model goes first, so after a failure none is left. The result tells a joint that may
// still come from a file that failed.
HungModel::Result HungModel::Hang(const std::string& file, const ZoCleanCharacterRig* rig, int joint) {
    Clear();
    const auto socket = rig ? rig->TryResolveNativeAttachment(joint) : std::nullopt;
    if (!socket) return Result::NoJoint;
    model_ = ZoWingModel::Create(file, *socket->bone);
    if (!model_) return Result::NoFile;
    joint_ = joint;
    size_.reset();
    model_->Owner().SetLocalRotation(socket->offset.rotation);
    return Result::Hung;
}

void HungModel::Clear() {
    if (model_) model_->Owner().Destroy();
    effects_.clear();
}

void HungModel::FollowJoint(const ZoCleanCharacterRig* rig) {
    const auto socket = rig ? rig->TryResolveNativeAttachment(joint_) : std::nullopt;
    SceneObject& object = model_->Owner();
    // The parent's scale may differ now even if the size does not, so the next Scale must not
    // return early.
    size_.reset();
    if (!socket || socket->bone == object.Parent()) return;
    object.SetParent(socket->bone, Keep::Local);
    object.SetLocalRotation(socket->offset.rotation);
}

void HungModel::Scale(const SceneObject& actor, float size) {
    if (std::exchange(size_, size) == size) return;
    SceneObject& object = model_->Owner();
    // Divides out the parent's scale: size 1.1 on an actor of scale 1 below a bone of scale 2
    // gives 0.55. The lower bound prevents a division by zero.
    const Vec3 scale =
        glm::abs(actor.WorldScale()) * size / glm::max(glm::abs(object.Parent()->WorldScale()), Vec3(1e-4f));
    if (glm::distance(scale, object.LocalScale()) > 1e-5f * scale.y) object.SetLocalScale(scale);
}

void HungModel::AddEffect(BundlePlayer& player, float length) {
    player.Owner().SetLayerBelow(model_->Owner().Layer());
    effects_.push_back({&player, length, Clock::Time() + length});
}

void HungModel::RestartEffects() {
    constexpr float Shortest = 0.05f;
    for (Effect& effect : effects_) {
        // Effects of 0.05 s or less are never restarted. One of 2 s added at 10 s restarts at 12
        // s.
        if (effect.length <= Shortest || Clock::Time() < effect.restartAt || !effect.player) continue;
        effect.player->Restart();
        effect.restartAt = Clock::Time() + effect.length;
    }
}

}  // namespace ZoMobile
