#include <glm/matrix.hpp>

#include "engine/scene/scene_object.h"
#include "engine/scene/skeleton.h"

// The placement of scene objects: local values, and the world's values computed when they are read.

namespace ZoMobile {
inline namespace Engine {

/// A turn as it looks in a mirror across the axes that are -1.
static Quat Mirrored(const Quat& turn, Vec3 mirrored) {
    return {turn.w, turn.x * mirrored.y * mirrored.z, turn.y * mirrored.x * mirrored.z,
            turn.z * mirrored.x * mirrored.y};
}

void SceneObject::MarkMoved() {
    if (placementStale_) return;
    placementStale_ = true;
    ++placementVersion_;
    if (tellsPlace_)
        for (Component* component : components_)
            if (component->kind_->placeChanged) component->OnPlaceChanged();
    for (SceneObject* next = std::exchange(firstListed_, nullptr); next;) {
        SceneObject* child = std::exchange(next, next->nextListed_);
        child->listed_ = false;
        child->MarkMoved();
    }
}

void SceneObject::LeaveList() {
    if (!std::exchange(listed_, false)) return;
    SceneObject** link = &parent_->firstListed_;
    while (*link != this) link = &(*link)->nextListed_;
    *link = nextListed_;
}

void SceneObject::Moved() {
    MarkMoved();
    if (skeleton_) skeleton_->stale_ = true;
    if (!tellsMoved_) return;
    for (std::size_t i = 0; i < components_.size(); ++i)
        if (components_[i]->kind_->moved) components_[i]->Call(&Component::OnMoved);
}

void SceneObject::ComputePlacement() const {
    const LocalPlacement& local = *local_;
    const Vec3 mirrored(std::copysign(1.0f, local.scale.x), std::copysign(1.0f, local.scale.y),
                        std::copysign(1.0f, local.scale.z));
    placementStale_ = false;
    if (!parent_) {
        toWorld_ = local.Matrix();
        rotation_ = local.rotation;
        mirrored_ = mirrored;
        return;
    }
    parent_->UpdatePlacement();
    // One that is being destroyed still knows its parent, but the parent must not keep it.
    if (!ending_ && !std::exchange(listed_, true))
        nextListed_ = std::exchange(parent_->firstListed_, const_cast<SceneObject*>(this));
    toWorld_ = Within(parent_->toWorld_, local.Matrix());
    rotation_ = parent_->rotation_ * Mirrored(local.rotation, parent_->mirrored_);
    mirrored_ = mirrored * parent_->mirrored_;
}

void SceneObject::SetLocalPosition(Vec3 position) {
    if (std::exchange(local_->position, position) != position) Moved();
}
void SceneObject::SetLocalRotation(const Quat& rotation) {
    if (std::exchange(local_->rotation, rotation) != rotation) Moved();
}
void SceneObject::SetLocalScale(Vec3 scale) {
    if (std::exchange(local_->scale, scale) != scale) Moved();
}

const Mat4& SceneObject::ToWorld() const {
    UpdatePlacement();
    return toWorld_;
}
Mat4 SceneObject::ToLocal() const { return glm::inverse(ToWorld()); }
Vec3 SceneObject::Position() const { return Vec3(ToWorld()[3]); }
Quat SceneObject::Rotation() const {
    UpdatePlacement();
    return rotation_;
}

Vec3 SceneObject::WorldScale() const {
    glm::mat3 shape = glm::mat3_cast(glm::conjugate(Rotation())) * glm::mat3(toWorld_);
    return {shape[0][0], shape[1][1], shape[2][2]};
}

void SceneObject::SetPosition(Vec3 position) {
    if (!parent_) return SetLocalPosition(position);
    const Mat4& above = parent_->ToWorld();
    const glm::mat3 axes(above);
    // Below an object that is scaled to nothing every place is the same.
    bool flat = std::abs(glm::determinant(axes)) < 1e-20f;
    SetLocalPosition(flat ? Vec3(0) : glm::inverse(axes) * (position - Vec3(above[3])));
}

void SceneObject::SetRotation(const Quat& rotation) {
    if (!parent_) return SetLocalRotation(rotation);
    parent_->UpdatePlacement();
    SetLocalRotation(Mirrored(glm::conjugate(parent_->rotation_) * rotation, parent_->mirrored_));
}

std::uint32_t SceneObject::PlacementVersion() const {
    UpdatePlacement();  // else the next change would not be counted
    return placementVersion_;
}

}  // namespace Engine
}  // namespace ZoMobile
