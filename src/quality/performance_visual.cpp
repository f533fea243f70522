/*
 * Carries a visual budget from the performance manager to the renderers and parts below an actor
 * or effect. Attach puts the component in place, Refresh collects what belongs to it, and Apply
 * hides or shows the renderers and tells the parts. Two budgets are kept: the one in force, and
 * the one the parts heard last. They differ after Rest, which quiets the parts but leaves the
 * renderers and Visible as they were.
 */
#include "quality/performance_visual.h"

#include <algorithm>
#include <limits>

#include "base/clock.h"
#include "base/measuring/skill_trace.h"
#include "engine/scene/scene_object.h"
#include "quality/hidden_by.h"
#include "quality/performance_manager.h"

namespace ZoMobile {

ZoPerformanceVisual* ZoPerformanceVisual::Attach(SceneObject& actor, ZoVisualKind kind, bool protectedEffect,
                                                 bool skillEffect) {
    if (!ZoPerformanceManager::Instance()) return nullptr;
    auto& visual = actor.GetOrAdd<ZoPerformanceVisual>();
    // Asked before Kind is overwritten below. An effect that is used again keeps its collected
    // lists and is spared the search.
    const bool pooled = visual.collected_ && kind == ZoVisualKind::Effect && visual.Kind == kind;
    visual.Kind = kind;
    visual.ProtectedEffect = protectedEffect;
    visual.SkillEffect = skillEffect;
    visual.SkillTrace = kind == ZoVisualKind::Effect ? ZoSkillPerformanceTrace::Current : TraceContext();
    if (!pooled) visual.Refresh();
    visual.Apply({});
    visual.lastInFrustum_ = Clock::UnscaledTime();
    return &visual;
}

void ZoPerformanceVisual::Apply(const VisualBudget& budget) {
    VisualBudget wanted = budget;
    // Stealth wins over each budget that comes in, so the manager need not know of it here.
    if (stealthHidden_) wanted.visible = false;
    if (!wanted.visible) wanted.particleDensity = 0;
    const bool changed = wanted.visible != budget_.visible;
    budget_ = wanted;
    if (changed) ShowRenderers(wanted.visible);
    Tell(wanted);
    // Raised last, so that listeners find the renderers shown and the parts informed.
    if (changed && wanted.visible) Shown.Raise();
}

void ZoPerformanceVisual::Rest() {
    VisualBudget resting = budget_;
    resting.visible = false;
    resting.particleDensity = 0;
    // The budget in force is not touched. The next Apply therefore differs from what the parts
    // heard last and wakes them, even with the same values.
    Tell(resting);
}

void ZoPerformanceVisual::Tell(const VisualBudget& budget) {
    if (budget == told_) return;
    told_ = budget;
    for (const auto& part : parts_)
        if (VisualPart* living = part.Get()) living->SetVisualBudget(budget);
}

void ZoPerformanceVisual::ShowRenderers(bool shown) {
    for (const auto& renderer : renderers_)
        if (Renderer* living = renderer.Get()) living->Hide(HiddenByCulling, !shown);
}

void ZoPerformanceVisual::Refresh() {
    // This has to happen while the old list is still there, or a renderer that moved away would
    // stay hidden.
    ShowRenderers(true);  // some may belong to somebody else by now
    renderers_.clear();
    parts_.clear();
    skeletons_ = 0;
    // What has a visual of its own further down is not ours.
    auto ours = [this](Component& part) {
        return part.Owner().GetAbove<ZoPerformanceVisual>(Among::All) == this;
    };
    for (Renderer* renderer : Owner().AllBelow<Renderer>(Among::All))
        if (ours(*renderer)) renderers_.emplace_back(renderer);
    for (VisualPart* part : Owner().AllBelow<VisualPart>(Among::All))
        if (ours(dynamic_cast<Component&>(*part))) {
            parts_.emplace_back(part);
            // Tell speaks only when the budget changes, so a new part has to hear the present one
            // here.
            part->SetVisualBudget(told_);
            skeletons_ += part->AnimatedSkeletonCount();
        }
    ShowRenderers(budget_.visible);
    // From now on Attach may skip the search for a reused effect. The next look of an actor is
    // spread by its id: 20 % 17 is 3, which gives 4.3 seconds.
    collected_ = true;
    // Actors take turns; effects stay as they were made.
    nextRefresh_ = Kind == ZoVisualKind::Effect
                       ? std::numeric_limits<float>::infinity()
                       : Clock::UnscaledTime() + 4 + 0.1f * static_cast<float>(InstanceId() % 17);
}

void ZoPerformanceVisual::SetStealthHidden(bool hidden) {
    if (stealthHidden_ == hidden) return;
    stealthHidden_ = hidden;
    // A full budget goes in either way, and Apply takes the visibility out again while stealth
    // lasts.
    Apply({});
}

Bounds ZoPerformanceVisual::Box() const {
    Bounds box{Owner().Position() + Vec3(0, BodyHeight / 2, 0), Vec3(BodyHeight)};
    // Effects can reach far beyond a body, so their box grows around each living renderer.
    if (Kind == ZoVisualKind::Effect)
        for (const auto& renderer : renderers_)
            if (const Renderer* living = renderer.Get()) box.Include(living->Box());
    return box;
}

void ZoPerformanceVisual::OnEnabled() {
    // Counts as just seen, so that the time spent disabled is not taken for time out of sight.
    lastInFrustum_ = Clock::UnscaledTime();
    if (auto* manager = ZoPerformanceManager::Instance()) manager->Register(*this);
}

void ZoPerformanceVisual::OnDisabled() {
    if (auto* manager = ZoPerformanceManager::Instance()) manager->Unregister(*this);
    // Cleared before Apply, which would otherwise keep the renderers hidden for the next use of
    // the object.
    stealthHidden_ = false;
    Apply({});
}

bool ZoHiddenCheck::Hidden(const SceneObject& owner) {
    // While no visual is found, the search upward runs at most once a second. Until then the owner
    // counts as shown.
    if (!visual_ && Clock::UnscaledTime() >= next_) {
        next_ = Clock::UnscaledTime() + 1;
        visual_ = owner.GetAbove<ZoPerformanceVisual>(Among::All);
    }
    return visual_ && !visual_->Visible();
}

}  // namespace ZoMobile
