/*
 * Sets up what makes a target selectable, and keeps its life and its entry in Targetables in step
 * with reports and hiding.
 */
#include "actors/network_target.h"

#include <algorithm>

#include "base/clock.h"
#include "engine/physics/collider.h"
#include "quality/layers.h"

namespace ZoMobile {

void NetworkTarget::Init(std::string name, float bodyHeight, std::uint8_t ownNation) {
    name_ = std::move(name);
    ownNation_ = ownNation;
    bodyHeight_ = bodyHeight;
    aimHeight_ = std::max(bodyHeight * 0.55f, 0.5f);

    // A body 0.6 high still gets a trigger of height 1, centred at 0.5.
    const float height = std::max(bodyHeight, 1.0f);
    auto& body = Owner().GetOrAdd<CapsuleCollider>();
    body.SetTrigger(true);
    body.Set({0, height / 2, 0}, 0.55f, height);
    Owner().SetLayer(TargetableLayer);
}

void NetworkTarget::SetHP(int hp, int max) {
    if (max < 1 || (Dead && hp > 0)) return;
    hasHP_ = true;
    hp_ = std::clamp(hp, 0, max);
    maxHp_ = max;
    healthAt_ = Clock::Time();
}

void NetworkTarget::SetStealthHidden(bool hidden) {
    if (hidden == stealthHidden_) return;
    stealthHidden_ = hidden;
    // When it is not running, the flag is enough: OnEnabled reads it before registering.
    if (!Running()) return;
    if (hidden)
        Targetables::Unregister(*this);
    else
        Targetables::Register(*this);
}

void NetworkTarget::OnEnabled() {
    if (!stealthHidden_) Targetables::Register(*this);
}

}  // namespace ZoMobile
