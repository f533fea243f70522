/*
 * Two components that correct a shield's plug after the animation has posed the arm. Both keep a
 * base placement and work out the result from it anew, so the correction does not build up from
 * frame to frame. Setting a new base aligns at once.
 */
#include "character/legacy/grips/shield_anchors.h"

namespace ZoMobile {

void ZoShieldForearmAnchor::Initialize(SceneObject* shieldSocket, SceneObject* leftWrist, Vec3 plugPosition,
                                       float fraction, SceneObject* owner, float clearanceMeters) {
    socket_ = shieldSocket;
    wrist_ = leftWrist;
    forearmFraction_ = fraction;
    actor_ = owner;
    outwardMeters_ = clearanceMeters;
    SetGripBase(plugPosition);
}

void ZoShieldForearmAnchor::SetGripBase(Vec3 position) {
    base_ = position;
    Align();
}

void ZoShieldForearmAnchor::Align() {
    const SceneObject* parent = Owner().Parent();
    if (!socket_ || !wrist_ || !parent) return;
    // With a fraction of 0.25 and 0.4 between socket and wrist, the shift is 0.1 towards the
    // wrist.
    Vec3 offset = (wrist_->Position() - socket_->Position()) * forearmFraction_;
    if (actor_) offset -= actor_->Right() * outwardMeters_;
    // The zero in w leaves out the parent's position, because this is a direction and not a point.
    Owner().SetLocalPosition(base_ + Vec3(parent->ToLocal() * Vec4(offset, 0)));
}

void ZoShieldLowerClearance::Initialize(SceneObject* owner, float degrees) {
    actor_ = owner;
    degrees_ = degrees;
    SetGripBase(Owner().LocalRotation());
}

void ZoShieldLowerClearance::SetGripBase(const Quat& rotation) {
    base_ = rotation;
    Align();
}

void ZoShieldLowerClearance::Align() {
    const SceneObject* parent = Owner().Parent();
    if (!actor_ || !parent) return;
    const Vec3 axis = glm::cross(actor_->Right(), Vec3(0, -1, 0));
    // When the actor's right is nearly vertical, the cross product is too short to normalize.
    if (glm::dot(axis, axis) < 0.0001f) return;
    const Quat tilt = glm::angleAxis(glm::radians(degrees_), glm::normalize(axis));
    // The tilt is about a world axis, so it is carried into the parent's frame before it meets the
    // local base.
    Owner().SetLocalRotation(glm::inverse(parent->Rotation()) * tilt * parent->Rotation() * base_);
}

}  // namespace ZoMobile
