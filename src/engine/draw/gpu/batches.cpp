/*
 * Gathers quads and small meshes into shared meshes, so that many things need few draw calls.
 * Begin comes first, then For picks a batch to add to, and Finish hands the lists over to the
 * meshes. The lists move by swapping, and the next Begin takes them back with their memory.
 */
#include "engine/draw/gpu/batches.h"

#include <algorithm>
#include <cmath>

namespace ZoMobile {
inline namespace Engine {

void Batches::Batch::AddQuad(Vec3 middle, Vec3 right, Vec3 up, const Color& color, const Rect& uv) {
    const auto first = std::uint32_t(data_.vertices.size());
    const Vec2 low = uv.Min(), high = uv.Max();
    data_.vertices.insert(data_.vertices.end(), {middle - right - up, middle + right - up,
                                                 middle + right + up, middle - right + up});
    data_.uvs.insert(data_.uvs.end(), {low, {high.x, low.y}, high, {low.x, high.y}});
    data_.tints.insert(data_.tints.end(), {color, color, color, color});
    // The corners run anticlockwise from the lower left, so 0, 2, 1 and 0, 3, 2 make both
    // triangles clockwise, which SetCulling takes for the front.
    data_.indices.insert(data_.indices.end(), {first, first + 2, first + 1, first, first + 3, first + 2});
}

void Batches::Batch::AddMesh(const Mesh& added, const Mat4& place, const Color& color) {
    const MeshData& from = added.Data();
    const auto first = std::uint32_t(data_.vertices.size());
    for (std::size_t i = 0; i < from.vertices.size(); ++i) {
        data_.vertices.emplace_back(place * Vec4(from.vertices[i], 1));
        data_.uvs.push_back(from.uvs.empty() ? Vec2(0) : from.uvs[i]);
        data_.tints.push_back(from.tints.empty() ? color : color * from.tints[i]);
    }
    for (std::uint32_t index : from.indices) data_.indices.push_back(first + index);
}

Batches::Batch& Batches::For(const Ref<Material>& material, const Ref<Texture>& picture, float depth) {
    static const Property mainPicture("_BaseMap");
    // Each slice reaches twice as far as the one before.
    const int slice = material->Blending().target == Blend::One ? 0 : depth > 1 ? std::ilogb(depth) : 0;
    // Depths from 4 to just under 8 share slice 2, and all below 2 are slice 0.
    Batch& batch = batches_[{material.Id(), picture.Id(), slice}];
    // A material shows that it was opened since Begin; its depth stays that of the first caller.
    if (batch.material) return batch;
    used_.push_back(&batch);
    if (!batch.mesh) batch.mesh = Mesh::Make({});
    batch.material = material;
    batch.depth = depth;
    if (picture) batch.picture.Set(mainPicture, picture);
    return batch;
}

void Batches::Begin() {
    constexpr std::size_t MostIdle = 1024;
    // Batches in use still have their material, so the pointers in used_ survive the erasing.
    if (batches_.size() > used_.size() + MostIdle)
        std::erase_if(batches_, [](const auto& known) { return !known.second.material; });
    // Lists without capacity were swapped away by Finish. If Finish did not run they are still
    // here, and are only cleared.
    for (Batch* batch : used_) {
        batch->material = nullptr;
        batch->picture.Clear();
        // The mesh has been drawn, and gives its lists back.
        if (batch->data_.vertices.capacity() == 0)
            batch->mesh->Rewrite([&](MeshData& data) { std::swap(data, batch->data_); });
        batch->data_.vertices.clear();
        batch->data_.uvs.clear();
        batch->data_.tints.clear();
        batch->data_.indices.clear();
    }
    used_.clear();
}

std::size_t Batches::Finish() {
    for (Batch* batch : used_) batch->mesh->Rewrite([&](MeshData& data) { std::swap(data, batch->data_); });
    return used_.size();
}

}  // namespace Engine
}  // namespace ZoMobile
