/*
 * Moves the local placements of a group of scene objects into one array and works out their world
 * matrices in one forward pass. For gathers the joints and takes over those of other skeletons,
 * the constructor points each joint at its slot, and Dissolve copies the slots back. ToWorld keeps
 * its matrices until a pose change or a moved top makes them stale.
 */
#include "engine/scene/skeleton.h"

#include <algorithm>

#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

static int Depth(const SceneObject* object) {
    int depth = 0;
    while ((object = object->Parent())) ++depth;
    return depth;
}

Skeleton* Skeleton::For(std::span<const Ref<SceneObject>> wanted) {
    std::vector<SceneObject*> joints;
    for (const Ref<SceneObject>& joint : wanted)
        if (joint) joints.push_back(joint.Get());
    if (joints.empty()) return nullptr;
    Skeleton* known = joints.front()->skeleton_;
    if (known && std::ranges::all_of(joints, [&](SceneObject* joint) { return joint->skeleton_ == known; }))
        return known;

    // Those of other skeletons come along, or two users would take them from each other for ever.
    for (std::size_t i = 0, count = joints.size(); i < count; ++i)
        if (Skeleton* other = joints[i]->skeleton_) {
            // The joints are copied before Dissolve, which deletes the other skeleton. It also
            // clears skeleton_ on its joints, so a skeleton shared by several wanted joints is
            // taken in once.
            joints.insert(joints.end(), other->joints_.begin(), other->joints_.end());
            other->Dissolve();
        }
    // Sorting by depth puts parents before children, and the id brings duplicates side by side for
    // unique.
    std::ranges::sort(joints, {},
                      [](SceneObject* joint) { return std::pair(Depth(joint), joint->InstanceId()); });
    joints.erase(std::unique(joints.begin(), joints.end()), joints.end());
    return new Skeleton(std::move(joints));
}

// locals_ gets its full size here and must never grow, since joints keep pointers into it. It is
// declared before joints_, so the size is read before the vector is moved.
Skeleton::Skeleton(std::vector<SceneObject*> joints) : locals_(joints.size()), joints_(std::move(joints)) {
    parents_.reserve(joints_.size());
    for (SceneObject* joint : joints_) {
        const std::size_t index = parents_.size();
        locals_[index] = *joint->local_;
        joint->local_ = &locals_[index];
        joint->skeleton_ = this;
        // The parent, if it is a joint, already has its slot because it is less deep; otherwise
        // this gives -1 and the joint is a top.
        parents_.push_back(IndexOf(joint->Parent()));
        if (parents_.back() < 0) tops_.push_back({joint, int(index)});
    }
}

void Skeleton::Dissolve() {
    // From now on parents tell their children.
    for (const Top& top : tops_)
        if (!top.object->ending_) top.object->MarkMoved();
    for (SceneObject* joint : joints_) {
        joint->ownLocal_ = *joint->local_;
        joint->local_ = &joint->ownLocal_;
        joint->skeleton_ = nullptr;
    }
    // Callers must not touch the skeleton after this.
    delete this;
}

int Skeleton::IndexOf(const SceneObject* joint) const {
    return joint && joint->skeleton_ == this ? int(joint->local_ - locals_.data()) : -1;
}

void Skeleton::Moved() {
    stale_ = true;
    for (const Top& top : tops_) top.object->MarkMoved();
}

const SceneObject* Skeleton::Place(const SceneObject& joint, Mat4& toWorld) const {
    auto index = std::size_t(IndexOf(&joint));
    // A top may hang below another joint through an object that is no joint. Asking it would then
    // lead back into ToWorld, and asksTops_ breaks that circle.
    if (asksTops_ || parents_[index] < 0) return nullptr;
    toWorld = ToWorld()[index];
    while (parents_[index] >= 0) index = std::size_t(parents_[index]);
    return joints_[index];
}

std::span<const Mat4> Skeleton::ToWorld() const {
    if (!stale_ && asked_ == SceneObject::changes_) return toWorld_;
    asksTops_ = true;
    for (Top& top : tops_) {
        const std::uint32_t version = top.object->PlacementVersion();
        // The exchange runs for each top even once stale_ is set, so no old version is left to
        // cause another computation later.
        stale_ |= std::exchange(top.version, version) != version;
    }
    asksTops_ = false;
    asked_ = SceneObject::changes_;
    if (!std::exchange(stale_, false)) return toWorld_;
    toWorld_.resize(locals_.size());
    for (const Top& top : tops_) toWorld_[std::size_t(top.joint)] = top.object->ToWorld();
    // With parents_ of -1, 0, 1, slot 2 builds on slot 1, which was finished one step earlier.
    for (std::size_t i = 0; i < locals_.size(); ++i)
        if (parents_[i] >= 0) toWorld_[i] = Within(toWorld_[std::size_t(parents_[i])], locals_[i].Matrix());
    return toWorld_;
}

}  // namespace Engine
}  // namespace ZoMobile
