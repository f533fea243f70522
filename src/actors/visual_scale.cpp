/*
 * Scales an actor's scene object by the user's character size times a state factor, and divides
 * its collision body by the same product so that the two cancel out. The base values are read at
 * creation, and every change ends in Apply, which starts from them again, so repeated calls do not
 * pile up.
 */
#include "actors/visual_scale.h"

#include "engine/physics/character_controller.h"
#include "quality/visual_sizes.h"

namespace ZoMobile {

void ZoVisualScaleApplier::OnCreated() {
    const Vec3 scale = Owner().LocalScale();
    // A scale with a zero on one axis is passed over, and the base stays at 1 on all three.
    if (scale.x != 0 && scale.y != 0 && scale.z != 0) baseScale_ = scale;
    if (const auto* body = Owner().Get<CharacterController>()) {
        baseHeight_ = body->Height();
        baseRadius_ = body->Radius();
        baseCenter_ = body->Center();
    }
    Listen(ZoVisualSizeSettings::Changed, [this] { Apply(); });
}

void ZoVisualScaleApplier::SetStateScale(float scale) {
    stateScale_ = scale;
    Apply();
}

void ZoVisualScaleApplier::NormalizeImportedPlayerScale() {
    // Replaces the imported scale for good, while the user's choice and the state still multiply
    // it.
    baseScale_ = Vec3(1);
    Apply();
}

float ZoVisualScaleApplier::SizeOf(const SceneObject& actor) {
    const auto* applier = actor.Get<ZoVisualScaleApplier>();
    return applier ? applier->Size() : 1;
}

float ZoVisualScaleApplier::Size() const {
    return ZoVisualSizeSettings::Of(VisualSize::Character) * stateScale_;
}

void ZoVisualScaleApplier::Apply() {
    const float scale = Size();
    Owner().SetLocalScale(baseScale_ * scale);
    // With a size of 2, a radius of 0.3 is set to 0.15, which the doubled object brings back to
    // 0.3.
    if (auto* body = Owner().Get<CharacterController>())
        body->Set(baseCenter_ / scale, baseRadius_ / scale, baseHeight_ / scale);
}

}  // namespace ZoMobile
