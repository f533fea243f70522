/*
 * Shows size and stealth on the actor that owns it: the two Apply methods store the wanted state
 * and enable the component, and OnFrame() works towards it. Size glides through
 * ZoVisualScaleApplier, while Check() hides body, plate and collider from the user. OnFrame()
 * switches the component off again once the size is reached and stealth is over, so whatever
 * changes the state must enable it.
 */
#include "world/entities/state_visual.h"

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "actors/visual_scale.h"
#include "base/clock.h"
#include "core/game_session.h"
#include "engine/physics/collider.h"
#include "quality/performance_visual.h"
#include "session/nearby/states.h"
#include "session/session.h"
#include "world/entities/plates/nameplate.h"

namespace ZoMobile {

ZoStateVisual& ZoStateVisual::For(SceneObject& actor) { return actor.GetOrAdd<ZoStateVisual>(); }

void ZoStateVisual::ApplyAbnormal(std::uint32_t value) {
    if (value == 1 || value == 7) wantedScale_ = 1;
    if (value == 2 || value == 6) wantedScale_ = 2;
    if (value == 3) wantedScale_ = 0.5f;
    SetEnabled(true);
}

void ZoStateVisual::ApplyInvisibility(std::uint8_t value) {
    stealthed_ = value != 0;
    SetEnabled(true);
    // OnFrame() checks only while stealthed, so the end of stealth has to show here.
    Check();
}

void ZoStateVisual::OnFrame() {
    constexpr float GrowthASecond = 1.5f;
    if (scale_ != wantedScale_) {
        scale_ = MoveTowards(scale_, wantedScale_, GrowthASecond * Clock::FrameTime());
        Owner().GetOrAdd<ZoVisualScaleApplier>().SetStateScale(scale_);
    } else if (!stealthed_) {
        SetEnabled(false);
    }
    if (stealthed_ && Clock::Time() >= nextCheck_) Check();
}

bool ZoStateVisual::Hides() const {
    const auto* target = Owner().Get<NetworkTarget>();
    if (!stealthed_ || !target || !target->IsHostile()) return false;
    const auto& session = GameSession::Current().ActiveSession();
    const float radius = session ? session->States().StealthDetectRadius() : 0;
    const LocalPlayer* self = radius > 0 ? LocalPlayer::Find() : nullptr;
    // Without a session or a radius above 0 the enemy stays hidden; at exactly the radius it is
    // seen.
    return !self || PlanarDistance(self->Owner().Position(), Owner().Position()) > radius;
}

void ZoStateVisual::Check() {
    nextCheck_ = Clock::Time() + 0.25f;
    if (hidden_ == Hides()) return;
    hidden_ = !hidden_;
    if (auto* visual = Owner().Get<ZoPerformanceVisual>()) visual->SetStealthHidden(hidden_);
    if (auto* plate = Owner().Get<ZoNameplate>()) plate->StealthHidden = hidden_;
    if (auto* body = Owner().Get<Collider>()) body->SetEnabled(!hidden_);
    Owner().Get<NetworkTarget>()->SetStealthHidden(hidden_);
}

}  // namespace ZoMobile
