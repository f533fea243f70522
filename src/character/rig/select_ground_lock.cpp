/*
 * Shifts the whole figure after its animation by what its hips and ankles are off their fixed
 * places.
 */
#include "character/rig/select_ground_lock.h"

#include <algorithm>
#include <glm/geometric.hpp>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

void ZoChrSelectGroundLock::Configure(SceneObject* hips, SceneObject* leftAnkle, SceneObject* rightAnkle,
                                      Vec3 seat, float ankleFloor) {
    hips_ = hips;
    leftAnkle_ = leftAnkle;
    rightAnkle_ = rightAnkle;
    seat_ = seat;
    ankleFloor_ = ankleFloor;
    SetEnabled(hips && leftAnkle && rightAnkle);
}

void ZoChrSelectGroundLock::OnAfterAnimation() {
    if (!hips_ || !leftAnkle_ || !rightAnkle_) return;
    const Vec3 hips = hips_->Position();
    // With the floor at 0 and ankles at 0.12 and 0.05, the figure sinks by 0.05.
    const Vec3 move(seat_.x - hips.x,
                    ankleFloor_ - std::min(leftAnkle_->Position().y, rightAnkle_->Position().y),
                    seat_.z - hips.z);
    // Offsets up to 0.0001 are left, which spares moving a figure that already stands right.
    if (glm::dot(move, move) > 1e-8f) Owner().SetPosition(Owner().Position() + move);
}

}  // namespace ZoMobile
