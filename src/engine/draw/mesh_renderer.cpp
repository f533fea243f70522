/*
 * Puts a mesh into a draw list at its object's place, and bends skinned meshes by their bones.
 * BoneToWorld makes one bone's matrix; Collect hands these to the list, while ReadPose blends them
 * here and gives the bent vertices in the object's own space. MovesWith tells whether two
 * renderers would come to the same matrices.
 */
#include "engine/draw/mesh_renderer.h"

#include <cstring>

#include "engine/draw/draw_list.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

Bounds MeshRenderer::Box() const {
    const Mesh* drawn = mesh.Get();
    return (drawn ? drawn->Box() : Bounds{}).Moved(Owner().ToWorld());
}

void MeshRenderer::Collect(DrawList& list) const {
    if (const Mesh* drawn = mesh.Get()) list.Add(*this, *drawn, Owner().ToWorld());
}

// The bind pose leads into the bone and the bone into the world: with a bind pose of -2 along x
// and the bone now at 5, a vertex at 3 goes to 1 and then to 6. A missing bone follows the
// renderer's own object.
Mat4 SkinnedRenderer::BoneToWorld(std::size_t bone) const {
    const SceneObject* object = bone < bones.size() ? bones[bone].Get() : nullptr;
    return object ? object->ToWorld() * mesh->Data().bindPoses[bone] : Owner().ToWorld();
}

Bounds SkinnedRenderer::Box() const {
    const Mesh* drawn = mesh.Get();
    if (!drawn) return Bounds{}.Moved(Owner().ToWorld());
    // The first bone carries the whole figure.
    return drawn->Box().Moved(drawn->Data().bindPoses.empty() ? Owner().ToWorld() : BoneToWorld(0));
}

void SkinnedRenderer::Collect(DrawList& list) const {
    const Mesh* drawn = mesh.Get();
    if (!drawn) return;
    if (drawn->Data().skin.empty()) return list.Add(*this, *drawn, Owner().ToWorld());
    int first = list.BonesOf(*this);
    // Negative while the list has no bones of this renderer; otherwise those already there are
    // used again.
    if (first < 0) {
        const std::size_t count = drawn->Data().bindPoses.size();
        first = list.AddBones(*this, count);
        for (std::size_t bone = 0; bone < count; ++bone) list.SetBone(first + int(bone), BoneToWorld(bone));
    }
    // The bones lead into the world already, so the object's own matrix would move the mesh twice.
    list.Add(*this, *drawn, Mat4(1), first);
}

bool SkinnedRenderer::MovesWith(const SkinnedRenderer& other) const {
    const auto &binds = mesh->Data().bindPoses, &others = other.mesh->Data().bindPoses;
    if (binds.size() != others.size() || bones.size() < binds.size() || other.bones.size() < binds.size())
        return false;
    // With a bone missing, BoneToWorld takes the renderer's own object, which may differ between
    // the two.
    for (std::size_t i = 0; i < binds.size(); ++i)
        if (const SceneObject* bone = bones[i].Get(); !bone || other.bones[i] != bone) return false;
    return std::memcmp(binds.data(), others.data(), binds.size() * sizeof(Mat4)) == 0;
}

void SkinnedRenderer::ReadPose(std::vector<Vec3>& vertices, std::vector<Vec3>* normals) const {
    vertices.clear();
    if (normals) normals->clear();
    if (!mesh) return;
    const MeshData& data = mesh->Data();
    if (data.skin.empty()) {
        vertices = data.vertices;
        if (normals) *normals = data.normals;
        return;
    }
    const Mat4 toLocal = Owner().ToLocal();
    std::vector<Mat4> moves(data.bindPoses.size());
    for (std::size_t bone = 0; bone < moves.size(); ++bone) moves[bone] = toLocal * BoneToWorld(bone);
    vertices.reserve(data.vertices.size());
    for (std::size_t i = 0; i < data.vertices.size(); ++i) {
        const SkinWeights& skin = data.skin[i];
        // The sum starts from zero, not identity. Weights are used as they are: bones that move by
        // 4 and 0, weighing 0.75 and 0.25, move the vertex by 3. Places without weight are
        // skipped, so their bone numbers are not read.
        Mat4 move(0);
        for (int j = 0; j < 4; ++j)
            if (skin.weights[j] > 0) move += moves[skin.bones[j]] * skin.weights[j];
        vertices.push_back(TransformPoint(move, data.vertices[i]));
        if (normals && !data.normals.empty())
            normals->push_back(Normalized(TransformDirection(move, data.normals[i])));
    }
}

}  // namespace Engine
}  // namespace ZoMobile
