#include "engine/draw/gpu/skin_palette.h"

#include <algorithm>
#include <map>

#include "engine/draw/gpu/draw_list.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

struct SkinPalette::Shared {
    static auto& All() {
        // Templates that end with the process still get here, so this stays.
        static auto& all = *new std::map<Key, std::weak_ptr<SkinPalette>>;
        return all;
    }
};

std::shared_ptr<SkinPalette> SkinPalette::For(const Mesh& mesh, std::span<const Ref<SceneObject>> bones,
                                              SceneObject& instead) {
    const std::size_t count = mesh.Data().bindPoses.size();
    Skeleton* skeleton = Skeleton::For(bones.first(std::min(count, bones.size())));
    if (!skeleton) return nullptr;
    Key key{.skeleton = skeleton->InstanceId(), .bindPoses = mesh.BindPosesKey()};
    // A mesh with three bind poses and two bones may give the joints {4, 7, -1}. Only such a gap
    // puts `instead` into the key, so complete skins can share whatever object they pass.
    for (std::size_t i = 0; i < count; ++i) {
        key.joints.push_back(i < bones.size() ? skeleton->IndexOf(bones[i].Get()) : -1);
        if (key.joints.back() < 0) key.instead = instead.InstanceId();
    }
    std::weak_ptr<SkinPalette>& known = Shared::All()[key];
    if (auto palette = known.lock()) return palette;
    auto palette = std::make_shared<SkinPalette>();
    palette->skeleton_ = skeleton;
    // Parents come first in a skeleton, and missing ones count as -1.
    const auto top = std::ranges::min_element(key.joints, {}, [](int joint) { return unsigned(joint); });
    // As unsigned, -1 is the largest number: {5, -1, 3} gives the place 2.
    palette->top_ = std::size_t(top - key.joints.begin());
    if (key.instead) palette->instead_ = &instead;
    // The registry has its own copy of the key by now, so this one can be moved.
    palette->key_ = std::move(key);
    known = palette;
    return palette;
}

SkinPalette::~SkinPalette() { Shared::All().erase(key_); }

bool SkinPalette::Fits(const Mesh& mesh) const {
    return skeleton_ && key_.bindPoses == mesh.BindPosesKey() &&
           key_.joints.size() == mesh.Data().bindPoses.size();
}

Mat4 SkinPalette::At(const Mesh& mesh, std::span<const Mat4> joints, std::size_t bone) const {
    const int joint = key_.joints[bone];
    return joint < 0 ? instead_->ToWorld() : Within(joints[std::size_t(joint)], mesh.Data().bindPoses[bone]);
}

int SkinPalette::PutInto(DrawList& list, const Mesh& mesh) {
    if (std::exchange(listed_, list.Building()) == list.Building()) return first_;
    const std::span<const Mat4> joints = skeleton_->ToWorld();
    first_ = list.AddBones(key_.joints.size());
    for (std::size_t bone = 0; bone < key_.joints.size(); ++bone)
        list.SetBone(first_ + int(bone), At(mesh, joints, bone));
    return first_;
}

}  // namespace Engine
}  // namespace ZoMobile
