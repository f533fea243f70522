#include <glm/matrix.hpp>

#include "engine/scene/scene_object.h"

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
    for (SceneObject* child : children_) child->MarkMoved();
}

void SceneObject::TellMoved() {
    for (std::size_t i = 0; i < components_.size(); ++i)
        if (components_[i]->kind_->moved) components_[i]->Call(&Component::OnMoved);
}

void SceneObject::UpdatePlacement() const {
    if (!placementStale_) return;
    toWorld_ = Placement(localPosition_, localRotation_, localScale_);
    rotation_ = localRotation_;
    mirrored_ = {std::copysign(1.0f, localScale_.x), std::copysign(1.0f, localScale_.y),
                 std::copysign(1.0f, localScale_.z)};
    if (parent_) {
        parent_->UpdatePlacement();
        toWorld_ = parent_->toWorld_ * toWorld_;
        rotation_ = parent_->rotation_ * Mirrored(localRotation_, parent_->mirrored_);
        mirrored_ *= parent_->mirrored_;
    }
    placementStale_ = false;
}

Vec3 SceneObject::LocalPosition() const { return localPosition_; }
Quat SceneObject::LocalRotation() const { return localRotation_; }
Vec3 SceneObject::LocalScale() const { return localScale_; }

void SceneObject::SetLocalPosition(Vec3 position) {
    if (position == localPosition_) return;
    localPosition_ = position;
    MarkMoved();
    TellMoved();
}
void SceneObject::SetLocalRotation(const Quat& rotation) {
    if (rotation == localRotation_) return;
    localRotation_ = rotation;
    MarkMoved();
    TellMoved();
}
void SceneObject::SetLocalScale(Vec3 scale) {
    if (scale == localScale_) return;
    localScale_ = scale;
    MarkMoved();
    TellMoved();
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
    // Below an object that is scaled to nothing every place is the same.
    bool flat = std::abs(glm::determinant(glm::mat3(above))) < 1e-20f;
    SetLocalPosition(flat ? Vec3(0) : TransformPoint(glm::inverse(above), position));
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
