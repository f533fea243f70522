/*
 * Objects keep their local values here, and their values in the world are computed when they are
 * read. A local setter that finds a change calls Moved, which makes the world values stale; the
 * next read works them out from the parent or the skeleton. A computed object joins a list at the
 * object it was computed from, and MarkMoved follows these lists, so branches that nobody has read
 * cost nothing. The world setters turn their argument into a local value and go through the local
 * setters.
 */
#include <glm/matrix.hpp>

#include "engine/scene/scene_object.h"
#include "engine/scene/skeleton.h"

// The placement of scene objects: local values, and the world's values computed when they are read.

namespace ZoMobile {
inline namespace Engine {

/// A turn as it looks in a mirror across the axes that are -1.
static Quat Mirrored(const Quat& turn, Vec3 mirrored) {
    // A turn about the mirrored axis stays and the other two reverse: with (-1, 1, 1), x is kept
    // while y and z change sign. Mirroring twice gives the first turn back.
    return {turn.w, turn.x * mirrored.y * mirrored.z, turn.y * mirrored.x * mirrored.z,
            turn.z * mirrored.x * mirrored.y};
}

// Several moves with no read between them count as one. Stopping at a stale object misses nobody,
// because its list was emptied when it became stale.
void SceneObject::MarkMoved() {
    if (placementStale_) return;
    placementStale_ = true;
    ++placementVersion_;
    ++changes_;
    if (tellsPlace_)
        for (Component* component : components_)
            if (component->kind_->placeChanged) component->OnPlaceChanged();
    // Each link is read before the recursion, since a child that is computed again in a callback
    // would overwrite it.
    for (SceneObject* next = std::exchange(firstListed_, nullptr); next;) {
        SceneObject* child = std::exchange(next, next->nextListed_);
        child->listed_ = false;
        child->MarkMoved();
    }
}

// The list is searched from parent_ and the search has no end test, so this has to run while
// parent_ is still the old parent.
void SceneObject::LeaveList() {
    if (!std::exchange(listed_, false)) return;
    SceneObject** link = &parent_->firstListed_;
    while (*link != this) link = &(*link)->nextListed_;
    *link = nextListed_;
}

void SceneObject::Moved() {
    MarkMoved();
    if (skeleton_) skeleton_->Moved();
    if (!tellsMoved_) return;
    // By index, since a callback may add components and so move the vector's memory.
    for (std::size_t i = 0; i < components_.size(); ++i)
        if (components_[i]->kind_->moved) components_[i]->Call(&Component::OnMoved);
}

void SceneObject::ListAt(const SceneObject& above) const {
    // One that is being destroyed still knows its parent, but the parent must not keep it.
    if (!ending_ && !std::exchange(listed_, true))
        nextListed_ = std::exchange(above.firstListed_, const_cast<SceneObject*>(this));
}

void SceneObject::ComputePlacement() const {
    if (!parent_) {
        toWorld_ = local_->Matrix();
        return;
    }
    if (skeleton_)
        if (const SceneObject* top = skeleton_->Place(*this, toWorld_)) return ListAt(*top);
    // The parent comes first: its matrix is needed below, and a stale parent would not pass on its
    // next move to those in its list.
    parent_->UpdatePlacement();
    ListAt(*parent_);
    toWorld_ = Within(parent_->toWorld_, local_->Matrix());
}

void SceneObject::ComputeTurn() const {
    // From a joint the way leads straight to the top of its skeleton.
    const SceneObject* above = parent_;
    std::size_t joint = skeleton_ ? std::size_t(skeleton_->IndexOf(this)) : 0;
    const bool hangs = skeleton_ && skeleton_->parents_[joint] >= 0;
    if (hangs) {
        std::size_t top = joint;
        while (skeleton_->parents_[top] >= 0) top = std::size_t(skeleton_->parents_[top]);
        above = skeleton_->joints_[top];
    }
    // This has to come before `way` is filled, because it may run this method for the object
    // above, and all calls share that one vector.
    if (above) above->UpdateTurn();
    static std::vector<const LocalPlacement*> way;
    way.assign(1, local_);
    while (hangs && skeleton_->joints_[joint = std::size_t(skeleton_->parents_[joint])] != above)
        way.push_back(&skeleton_->locals_[joint]);

    rotation_ = above ? above->rotation_ : Quat(1, 0, 0, 0);
    mirrored_ = above ? above->mirrored_ : Vec3(1);
    // From the top down. An object's own negative scale mirrors what hangs below it, but not its
    // own turn. A scale of 0 counts as 1 here, so mirrored_ holds nothing but 1 and -1.
    for (std::size_t i = way.size(); i-- > 0;) {
        const Vec3 scale = way[i]->scale;
        rotation_ = rotation_ * Mirrored(way[i]->rotation, mirrored_);
        mirrored_ *=
            Vec3(std::copysign(1.0f, scale.x), std::copysign(1.0f, scale.y), std::copysign(1.0f, scale.z));
    }
    turnStale_ = false;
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
    UpdateTurn();
    return rotation_;
}

Vec3 SceneObject::WorldScale() const {
    // With the turn taken out, the scale is left on the diagonal. Skew, which comes from turned
    // objects below unevenly scaled ones, lies beside it and is dropped.
    glm::mat3 shape = glm::mat3_cast(glm::conjugate(Rotation())) * glm::mat3(toWorld_);
    return {shape[0][0], shape[1][1], shape[2][2]};
}

void SceneObject::SetPosition(Vec3 position) {
    if (!parent_) return SetLocalPosition(position);
    const Mat4& above = parent_->ToWorld();
    const glm::mat3 axes(above);
    // Below an object that is scaled to nothing every place is the same.
    bool flat = std::abs(glm::determinant(axes)) < 1e-20f;
    // Below a parent at (10, 0, 0) with scale 2, the place (14, 0, 0) becomes the local (2, 0, 0).
    SetLocalPosition(flat ? Vec3(0) : glm::inverse(axes) * (position - Vec3(above[3])));
}

void SceneObject::SetRotation(const Quat& rotation) {
    if (!parent_) return SetLocalRotation(rotation);
    parent_->UpdateTurn();
    // Undoes the step of ComputeTurn: the parent's turn is taken off first, then its mirroring.
    SetLocalRotation(Mirrored(glm::conjugate(parent_->rotation_) * rotation, parent_->mirrored_));
}

std::uint32_t SceneObject::PlacementVersion() const {
    UpdatePlacement();  // else the next change would not be counted
    return placementVersion_;
}

}  // namespace Engine
}  // namespace ZoMobile
