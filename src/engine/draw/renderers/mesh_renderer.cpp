/*
 * Hands meshes to the draw list, either rigid at their object's placement or moved by a palette of
 * bone matrices. A skinned renderer makes its palette when it is first needed; Box, Collect and
 * ReadPose then share it until the bones are exchanged or the mesh no longer fits. Where there is
 * no palette, the mesh is treated as rigid.
 */
#include "engine/draw/renderers/mesh_renderer.h"

#include "engine/draw/gpu/draw_list.h"
#include "engine/draw/gpu/skin_palette.h"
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

void SkinnedRenderer::SetBones(std::vector<Ref<SceneObject>> bones) {
    bones_ = std::move(bones);
    // The palette was made for the former bones. The next PaletteFor makes one for the new ones.
    palette_ = nullptr;
}

SkinPalette* SkinnedRenderer::PaletteFor(const Mesh& drawn) const {
    // A null result is not remembered as an answer: the next call asks for a palette again.
    if (!palette_ || !palette_->Fits(drawn)) palette_ = SkinPalette::For(drawn, bones_, Owner());
    return palette_.get();
}

Bounds SkinnedRenderer::Box() const {
    const Mesh* drawn = mesh.Get();
    if (!drawn) return Bounds{}.Moved(Owner().ToWorld());
    const SkinPalette* palette = PaletteFor(*drawn);
    return drawn->Box().Moved(palette ? palette->AtTop(*drawn) : Owner().ToWorld());
}

void SkinnedRenderer::Collect(DrawList& list) const {
    const Mesh* drawn = mesh.Get();
    if (!drawn) return;
    // A mesh without skin weights never asks for a palette and is drawn like a rigid one.
    if (SkinPalette* palette = drawn->Data().skin.empty() ? nullptr : PaletteFor(*drawn))
        list.AddSkinned(*this, *drawn, palette->PutInto(list, *drawn));
    else
        list.Add(*this, *drawn, Owner().ToWorld());
}

void SkinnedRenderer::ReadPose(std::vector<Vec3>& vertices, std::vector<Vec3>* normals) const {
    vertices.clear();
    if (normals) normals->clear();
    if (!mesh) return;
    const MeshData& data = mesh->Data();
    const SkinPalette* palette = data.skin.empty() ? nullptr : PaletteFor(*mesh);
    if (!palette) {
        // Unmoved vertices are already relative to the owner, as the caller expects.
        vertices = data.vertices;
        if (normals) *normals = data.normals;
        return;
    }
    // Takes the owner's placement out of each bone's matrix, because the caller will apply that
    // placement itself.
    const Mat4 toLocal = Owner().ToLocal();
    std::vector<Mat4> moves(data.bindPoses.size());
    for (std::size_t bone = 0; bone < moves.size(); ++bone) moves[bone] = toLocal * palette->At(*mesh, bone);
    vertices.reserve(data.vertices.size());
    for (std::size_t i = 0; i < data.vertices.size(); ++i) {
        const SkinWeights& skin = data.skin[i];
        Mat4 move(0);
        // Blends the matrices by weight: 0.75 and 0.25 give three quarters of one bone's movement
        // and one quarter of the other's. The bone index of an empty weight is not looked at.
        for (int j = 0; j < 4; ++j)
            if (skin.weights[j] > 0) move += moves[skin.bones[j]] * skin.weights[j];
        vertices.push_back(TransformPoint(move, data.vertices[i]));
        // A blend of matrices does not keep lengths, so normals are brought back to 1. A mesh
        // without normals leaves the list empty.
        if (normals && !data.normals.empty())
            normals->push_back(Normalized(TransformDirection(move, data.normals[i])));
    }
}

}  // namespace Engine
}  // namespace ZoMobile
