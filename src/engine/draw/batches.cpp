/*
 * Gathers quads and meshes that share a material and a picture into common vertex lists, which
 * become one mesh for each batch. A round starts with Begin, which empties the batches; For then
 * finds or opens one through a hash table, the caller adds to it, and Finish hands the lists to
 * the meshes. Batches outlive the round, and used_ tells how many from the front count in the
 * present one.
 */
#include "engine/draw/batches.h"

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
    // The corners run counter-clockwise from the lower left, but the triangles name them
    // clockwise. For a second quad `first` is 4, which gives 4, 6, 5 and 4, 7, 6.
    data_.indices.insert(data_.indices.end(), {first, first + 2, first + 1, first, first + 3, first + 2});
}

void Batches::Batch::AddMesh(const Mesh& added, const Mat4& place, const Color& color) {
    const MeshData& from = added.Data();
    const auto first = std::uint32_t(data_.vertices.size());
    for (std::size_t i = 0; i < from.vertices.size(); ++i) {
        data_.vertices.emplace_back(place * Vec4(from.vertices[i], 1));
        // What the mesh lacks is filled in, because one index serves all three lists and they must
        // stay equally long.
        data_.uvs.push_back(from.uvs.empty() ? Vec2(0) : from.uvs[i]);
        data_.tints.push_back(from.tints.empty() ? color : color * from.tints[i]);
    }
    for (std::uint32_t index : from.indices) data_.indices.push_back(first + index);
}

// Gives the slot that holds the key, or the free one where it belongs; material 0 marks a free
// slot. The search ends because For keeps free slots in the table, and the mask works because its
// size is a power of two.
Batches::Slot& Batches::SlotOf(const Key& key) {
    std::size_t at =
        (key.material * 31 + key.picture * 131 + std::size_t(key.slice) * 7919) * 0x9E3779B1u >> 8;
    for (;; ++at) {
        Slot& slot = slots_[at & (slots_.size() - 1)];
        if (slot.key.material == 0 || slot.key == key) return slot;
    }
}

Batches::Batch& Batches::For(const Ref<Material>& material, const Ref<Texture>& picture, float depth) {
    static const Property mainPicture("_BaseMap");
    // Each slice reaches twice as far as the one before.
    const int slice = material->Blending().target == Blend::One ? 0 : depth > 1 ? std::ilogb(depth) : 0;
    // Depth 5 gives slice 2, which holds distances from 4 up to 8; whatever is nearer than 2 falls
    // into slice 0.
    const Key key{material.Id(), picture.Id(), slice};
    if (const Slot& known = SlotOf(key); known.key.material) return batches_[known.batch];

    if (used_ * 2 >= slots_.size())
        for (const Slot& old : std::exchange(slots_, std::vector<Slot>(slots_.size() * 2)))
            if (old.key.material) SlotOf(old.key) = old;
    // Looked up anew, since growing the table has moved the slots.
    SlotOf(key) = {key, used_};
    // A deque leaves its elements in place when it grows at the end, so references that For gave
    // out earlier stay good.
    if (used_ == batches_.size()) batches_.emplace_back().mesh = Mesh::Make({});
    Batch& batch = batches_[used_++];
    batch.material = material;
    batch.depth = depth;
    if (picture) batch.picture.Set(mainPicture, picture);
    return batch;
}

void Batches::Begin() {
    if (used_ > 0) std::ranges::fill(slots_, Slot{});
    for (; used_ > 0; --used_) {
        Batch& batch = batches_[used_ - 1];
        batch.material = nullptr;
        batch.picture.Clear();
        batch.data_.vertices.clear();
        batch.data_.uvs.clear();
        batch.data_.tints.clear();
        batch.data_.indices.clear();
    }
}

std::size_t Batches::Finish() {
    // Swapping copies no vertices. The batch gets the mesh's former lists in return, and the next
    // Begin empties them but keeps their memory.
    for (std::size_t i = 0; i < used_; ++i)
        batches_[i].mesh->Rewrite([&](MeshData& data) { std::swap(data, batches_[i].data_); });
    return used_;
}

}  // namespace Engine
}  // namespace ZoMobile
