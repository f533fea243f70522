/*
 * Keeps size, stealth and blinking of its actor on screen. The setters store a state and call
 * Refresh(); from then on OnAfterAnimation() glides the size, runs Tick() at intervals and submits
 * the figure's renderers to ZoGhostRenderer each frame. A stealthed enemy out of detection range
 * is hidden instead, with plate, target and colliders, and submits nothing. The component turns
 * itself off once the size is reached and neither stealth nor blinking is left.
 */
#include "world/entities/states/state_visual.h"

#include <cmath>

#include "actors/local_player.h"
#include "actors/network_target.h"
#include "actors/visual_scale.h"
#include "base/clock.h"
#include "core/client_context.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/collider.h"
#include "quality/performance_visual.h"
#include "session/nearby/states.h"
#include "session/session.h"
#include "world/entities/plates/nameplate.h"
#include "world/entities/states/ghost_renderer.h"
#include "world/entities/states/transform_visual.h"

namespace ZoMobile {

namespace {

constexpr float GrowthASecond = 1.5f;

int CountBelow(const SceneObject& object) {
    int count = 1;
    for (const SceneObject* child : object.Children()) count += CountBelow(*child);
    return count;
}

}  // namespace

void ZoStateVisual::SetHostile(bool hostile) {
    if (std::exchange(hostile_, hostile) != hostile) Refresh();
}

void ZoStateVisual::ApplyAbnormal(std::uint32_t value) {
    // Only these end blinking; a giant who gets 4 stays a giant and blinks.
    if (value == 1 || value == 7) wantedScale_ = 1, blinking_ = false;
    if (value == 2 || value == 6) wantedScale_ = 2;
    if (value == 3) wantedScale_ = 0.5f;
    if (value == 4) blinking_ = true;
    Refresh();
}

void ZoStateVisual::ApplyInvisibility(std::uint8_t value) {
    stealthed_ = value != 0;
    Refresh();
}

void ZoStateVisual::Refresh() {
    if (!Enabled())
        SetEnabled(true);
    else if (Running())
        InOwnWorld([this] { ApplyState(); });
}

void ZoStateVisual::ApplyState() {
    const bool wasHidden = hidden_;
    SetHidden(stealthed_ && hostile_ && !Detected());
    // SetHidden() does nothing when the answer is the same, so what was added to the figure since
    // is covered here.
    if (wasHidden && hidden_) AssertHidden();
    SetBlobShadow(stealthed_ && !hidden_);
    // No count is below 1, so the next HierarchyChanged() is sure to answer true.
    hierarchyCount_ = -1;
    nextTick_ = Clock::Time() + TickSeconds;
    look_.clear();
    if (hidden_ || !(stealthed_ || blinking_)) return;
    CollectLook();
    // Called for the count it stores: OnAfterAnimation() need not collect the same look again.
    HierarchyChanged();
}

void ZoStateVisual::Tick() {
    if (Owner().Get<LocalPlayer>())
        hostile_ = false;
    else if (const auto* target = stealthed_ ? Owner().Get<NetworkTarget>() : nullptr)
        hostile_ = target->IsHostile();
    SetHidden(stealthed_ && hostile_ && !Detected());
    SetBlobShadow(stealthed_ && !hidden_);
    hidden_ ? AssertHidden() : CollectLook();
}

void ZoStateVisual::OnAfterAnimation() {
    const bool settled = scale_ == wantedScale_;
    if (!settled) {
        scale_ = MoveTowards(scale_, wantedScale_, GrowthASecond * Clock::FrameTime());
        // The nameplate follows the actor's size by itself.
        Owner().GetOrAdd<ZoVisualScaleApplier>().SetStateScale(scale_);
    }
    // settled is from before the step, so the component stays on for one frame after the growth
    // ends.
    if (!stealthed_ && !blinking_) return SetEnabled(!settled);
    if (Clock::Time() >= nextTick_) {
        nextTick_ = Clock::Time() + TickSeconds;
        Tick();
    }
    if (hidden_ || !InWorld().Shown()) return;
    if (HierarchyChanged()) CollectLook();
    // A blink swings between 0.1 and 0.8, about twice a second.
    const float alpha =
        stealthed_ ? ZoGhostRenderer::StealthAlpha : 0.45f + 0.35f * std::sin(12 * Clock::Time());
    ZoGhostRenderer::Submit(ZoClientContext::Camera(), look_, alpha);
}

void ZoStateVisual::OnDisabled() {
    SetBlobShadow(false);
    look_.clear();
}

bool ZoStateVisual::Detected() const {
    const auto& session = GameSession::Current().ActiveSession();
    const float radius = session ? session->States().StealthDetectRadius() : 0;
    const LocalPlayer* self = radius > 0 ? LocalPlayer::Find() : nullptr;
    // Nobody is detected without a session, a radius above 0 and a local player; the edge of the
    // radius counts as inside.
    return self && PlanarDistance(self->Owner().Position(), Owner().Position()) <= radius;
}

bool ZoStateVisual::HierarchyChanged() {
    const int count = CountBelow(Owner());
    return std::exchange(hierarchyCount_, count) != count;
}

// ---- Nothing left of it

void ZoStateVisual::SetHidden(bool hidden) {
    if (std::exchange(hidden_, hidden) == hidden) return;
    AssertHidden();
    if (auto* plate = Owner().Get<ZoNameplate>()) plate->StealthHidden = hidden;
    // Whoever has selected it lets go by this.
    if (auto* target = Owner().Get<NetworkTarget>()) target->SetStealthHidden(hidden);
    SetTargetable(!hidden);
}

void ZoStateVisual::AssertHidden() {
    if (hidden_ && !Owner().Get<ZoPerformanceVisual>()) Owner().Add<ZoPerformanceVisual>().Refresh();
    for (auto* visual : Owner().AllBelow<ZoPerformanceVisual>(Among::All)) visual->SetStealthHidden(hidden_);
    if (auto* transformed = Owner().Get<ZoTransformVisual>()) transformed->SetStealthHidden(hidden_);
    // HierarchyChanged() has to come last: it stores the new count, and asked before the second of
    // waiting is over it would lose a change that Refresh() has not covered yet.
    if (!hidden_ || Clock::UnscaledTime() < nextCover_ || !HierarchyChanged()) return;
    nextCover_ = Clock::UnscaledTime() + 1;
    Owner().Get<ZoPerformanceVisual>()->Refresh();
}

void ZoStateVisual::SetTargetable(bool on) {
    if (on) {
        for (const auto& collider : std::exchange(disabledColliders_, {}))
            if (collider) collider->SetEnabled(true);
        return;
    }
    for (Collider* collider : Owner().AllBelow<Collider>(Among::All)) {
        // Only what is turned off here is remembered, so a collider that was off before stays off
        // when the actor shows again.
        if (!collider->Enabled()) continue;
        collider->SetEnabled(false);
        disabledColliders_.emplace_back(collider);
    }
}

// ---- A ghost

void ZoStateVisual::SetBlobShadow(bool hide) {
    if (hide == blobHidden_) return;
    SceneObject* blob = Owner().Child("BlobShadow");
    if (blob) blob->SetActive(!hide);
    // Stays false without a blob, so that one added later is hidden at a following tick.
    blobHidden_ = hide && blob;
}

void ZoStateVisual::CollectLook() {
    look_.clear();
    AddLook(Owner());
    if (const auto* transformed = Owner().Get<ZoTransformVisual>(); transformed && transformed->Model())
        AddLook(*transformed->Model());
}

void ZoStateVisual::AddLook(const SceneObject& figure) {
    for (Renderer* renderer : figure.AllBelow<Renderer>()) {
        if (renderer->Materials().empty() || !renderer->Materials()[0]) continue;
        // Effects are see-through already.
        const bool solid = renderer->Materials()[0]->Order() < TransparentOrder;
        // Skinned figures count at any order, plain meshes only when solid; other renderers are
        // left out.
        if (dynamic_cast<SkinnedRenderer*>(renderer) || (solid && dynamic_cast<MeshRenderer*>(renderer)))
            look_.emplace_back(renderer);
    }
}

}  // namespace ZoMobile
