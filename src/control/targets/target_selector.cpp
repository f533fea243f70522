/*
 * Holds the selected target and keeps the marker, the PlayerFocus, the turning and the listeners
 * in step with it. Every change goes through SetTarget. OnFrame drops a target that can no longer
 * stay and reads the key for the nearest enemy; OnAfterAnimation then turns the character. When a
 * hostile target is lost, its time and kind are noted, and TryRetargetAfterKill uses them to pick
 * a successor.
 */
#include "control/targets/target_selector.h"

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/log.h"
#include "control/targets/target_marker.h"
#include "control/targets/target_search.h"
#include "control/walking/player_controller.h"
#include "core/client_context.h"
#include "engine/canvas/pointer.h"
#include "engine/platform/input.h"
#include "quality/player_focus.h"

namespace ZoMobile {

// Stricter than the test for selecting: the target must also be active in the scene and not hidden
// by stealth.
static bool CanStay(const IDamageable& target) {
    const auto* known = dynamic_cast<const NetworkTarget*>(&target);
    return target.DamageOrigin().ActiveInHierarchy() && TargetSearch::MaySelect(target) &&
           !(known && known->StealthHidden());
}

TargetSelector* TargetSelector::Current() { return ZoClientContext::Find<TargetSelector>(); }

NetworkTarget* TargetSelector::CurrentNetworkTarget() const {
    return dynamic_cast<NetworkTarget*>(target_.Get());
}

// ---- Selecting

void TargetSelector::SetTarget(IDamageable* target) {
    if (target && !TargetSearch::MaySelect(*target)) target = nullptr;
    // Selecting the same target again keeps its marker, but everything below still runs: hostility
    // is read afresh, the turn starts over and the event is raised.
    if (target_ != target) {
        if (marker_) marker_->Destroy();
        marker_ = target ? ZoTargetSymbol::Create(target->DamageOrigin()) : nullptr;
    }
    target_ = target;
    PlayerFocus::Of(InWorld()).target = target ? &target->DamageOrigin() : nullptr;
    const auto* able = dynamic_cast<ITargetable*>(target);
    hostile_ = able && able->IsHostile();
    isPlayer_ = target && TargetSearch::IsPlayerOrBot(*target);
    facing_.Stop();
    if (target) facing_.Begin();
    OnTargetChanged(target);
}

void TargetSelector::SelectNearestEnemy(Foes foes) {
    ITargetable* nearest = TargetSearch(Owner(), ZoClientContext::Camera()).NearestEnemy(foes);
    // Finding nobody leaves the present selection as it is.
    if (nearest && target_ != nearest) SetTarget(nearest);
}

// Must be called before SetTarget(nullptr), which resets both flags that are read here.
void TargetSelector::RememberLoss() {
    if (!hostile_) return;
    lostAt_ = Clock::Time();
    lostPlayer_ = isPlayer_;
}

bool TargetSelector::TryRetargetAfterKill() {
    constexpr float Window = 20;
    // A fallen friend stays selected for help, but no attack means it.
    if (target_ && target_->IsAlive() && CanStay(*target_)) return true;
    if (target_) {
        RememberLoss();
        SetTarget(nullptr);
    }
    // After a loss at second 100, a new target is sought until second 120. Each success sets the
    // time anew, so a series of kills can go on for longer.
    if (Clock::Time() - lostAt_ > Window) return false;
    SelectNearestEnemy(lostPlayer_ ? Foes::Players : Foes::Monsters);
    if (!target_) return false;
    lostAt_ = Clock::Time();
    Log::Info("ZOMOBILE_AUTO_RETARGET: {}", target_->DisplayName());
    return true;
}

void TargetSelector::FaceSelectedTargetForAttack() {
    if (target_ && target_->IsAlive()) facing_.BeginForAttack();
}

// ---- Each frame

void TargetSelector::OnFrame() {
    // A reference whose object has been destroyed reads as null but keeps its id. That tells a
    // target that vanished from no selection at all.
    const bool gone = !target_ && target_.Id();
    if (gone || (target_ && !CanStay(*target_))) {
        RememberLoss();
        SetTarget(nullptr);
    }
    if (ZoClientContext::HasManualInput() && !CanvasInput::Typing() && Input::KeyPressed(Key::Z))
        SelectNearestEnemy();
}

void TargetSelector::OnAfterAnimation() {
    facing_.Turn(Owner(), Owner().Get<PlayerController>(), target_ ? &target_->DamageOrigin() : nullptr);
}

void TargetSelector::OnDestroyed() {
    // The marker is an object of its own and would otherwise outlive the selector.
    if (marker_) marker_->Destroy();
}

}  // namespace ZoMobile
