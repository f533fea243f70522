/*
 * Moves things along the flight of a shot, from a start time and a duration. ZoArrowFallback
 * builds its own object and flies it from one fixed point to another. ZoFxHomingCarrier draws
 * nothing: it shifts the parts of an effect by a growing share of the way its target has strayed
 * from the fixed end, and destroys only itself when the time is up.
 */
#include "effects/skills/fx_carriers.h"

#include <numbers>

#include "base/clock.h"
#include "base/numbers.h"
#include "catalogs/lazy_table.h"
#include "effects/fx_numbers.h"
#include "effects/weapons/rebirth_glow.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/renderers/trail_renderer.h"
#include "engine/draw/shapes.h"
#include "quality/performance_visual.h"

namespace ZoMobile {

namespace {

struct ArrowLook {
    Ref<Material> shaft, trail;
};

// All arrows share these two materials, so a change to one of them shows on every arrow in flight.
LazyTable<ArrowLook> arrowLook{[] {
    ArrowLook look{MakeAsset<Material>(ZoRebirthGlow::LitShader()),
                   MakeAsset<Material>(ZoRebirthGlow::LitShader())};
    look.shaft->name = "ZoArrowShaft";
    look.shaft->Set("_BaseColor", Vec4(0.55f, 0.42f, 0.25f, 1));
    look.shaft->Set("_Smoothness", 0.2f);
    look.trail->name = "ZoArrowTrail";
    look.trail->Set("_BaseColor", Vec4(1, 0.95f, 0.8f, 0.6f));
    look.trail->Set("_Cull", float(Cull::None));
    look.trail->MakeTransparent();
    look.trail->SetKeyword("_EMISSION", true);
    look.trail->Set("_EmissionColor", Vec4(1.5f, 1.35f, 0.9f, 1.5f));
    return look;
}};

}  // namespace

void ZoArrowFallback::Launch(Vec3 from, Vec3 to, float seconds) {
    SceneObject& object = SceneObject::Make("ArrowFallback");
    object.SetPosition(from);
    // Two points that nearly coincide give no direction to look in, so the arrow keeps its first
    // rotation.
    if (glm::distance(from, to) > 0.01f) object.SetRotation(LookRotation(to - from));
    auto& shaft = SceneObject::Make("Shaft", &object).Add<MeshRenderer>();
    shaft.Owner().SetLocalRotation(FromEuler({90, 0, 0}));
    shaft.Owner().SetLocalScale({0.025f, 0.32f, 0.025f});
    shaft.mesh = Shapes::Cylinder();
    shaft.SetMaterial(arrowLook->shaft);
    auto& trail = object.Add<TrailRenderer>();
    trail.seconds = 0.18f;
    trail.width = 0.06f;
    trail.SetMaterial(arrowLook->trail);
    shaft.castsShadows = shaft.receivesShadows = trail.castsShadows = trail.receivesShadows = false;
    auto& arrow = object.Add<ZoArrowFallback>();
    arrow.from_ = from;
    arrow.to_ = to;
    // The lower bound also keeps OnFrame from dividing by zero.
    arrow.duration_ = Clamp(seconds, 0.08f, 3.0f);
    arrow.started_ = Clock::Time();
    ZoPerformanceVisual::Attach(object, ZoVisualKind::Effect, false, true);
}

void ZoArrowFallback::OnFrame() {
    constexpr float TrailFades = 0.2f;
    const float flown = (Clock::Time() - started_) / duration_;
    if (flown >= 1) {
        Owner().SetPosition(to_);
        // The object outlasts the trail's 0.18 s, and disabling the component keeps this branch
        // from running again meanwhile.
        Owner().DestroyAfter(TrailFades);
        return SetEnabled(false);
    }
    // The sine is 0 at both ends and 1 halfway. A shot over 10 rises by 0.4 at its peak; from 15
    // on the peak stays at 0.6.
    const float height =
        std::sin(flown * std::numbers::pi_v<float>) * std::min(0.04f * glm::distance(from_, to_), 0.6f);
    const Vec3 place = glm::mix(from_, to_, flown) + UpAxis * height, step = place - Owner().Position();
    if (glm::dot(step, step) > 1e-5f) Owner().SetRotation(LookRotation(step));
    Owner().SetPosition(place);
}

void ZoFxHomingCarrier::Attach(std::vector<FxHandle> parts, SceneObject& target, float aimHeight,
                               Vec3 fixedEnd, float seconds) {
    auto& carrier = SceneObject::Make("ZO_FX_Homing").Add<ZoFxHomingCarrier>();
    carrier.parts_ = std::move(parts);
    carrier.target_ = &target;
    carrier.aimHeight_ = aimHeight;
    carrier.fixedEnd_ = fixedEnd;
    carrier.flight_ = std::max(seconds, 0.05f);
    carrier.born_ = Clock::Time();
}

void ZoFxHomingCarrier::OnAfterAnimation() {
    const float flown = (Clock::Time() - born_) / flight_;
    if (flown >= 1) return Owner().Destroy();
    // Once the target is gone the last delta stays in force, so the parts don't jump back to their
    // old course.
    if (target_) lastDelta_ = target_->Position() + UpAxis * aimHeight_ - fixedEnd_;
    // With the target 2 away from the fixed end, the shift is 1 at half the flight and nearly 2 at
    // the end. It is the whole shift so far and not this frame's step, so it has to be added to a
    // place that the part has just worked out itself.
    const Vec3 offset = lastDelta_ * flown;
    if (glm::dot(offset, offset) < 1e-4f) return;
    for (const FxHandle& handle : parts_)
        if (PooledFx* part = handle.Get(); part && part->Running())
            part->Owner().SetPosition(part->Owner().Position() + offset);
}

}  // namespace ZoMobile
