#pragma once

#include <deque>

#include "engine/draw/material.h"
#include "engine/draw/mesh.h"

namespace ZoMobile {
inline namespace Engine {

/// Joins the many small see-through things of a camera's picture into a few meshes: one for each material and
/// picture. What is added to the background needs no order; all else is joined only with its neighbours in
/// depth.
class Batches {
public:
    class Batch {
    public:
        /// Around a middle, by half its width and half its height.
        void AddQuad(Vec3 middle, Vec3 right, Vec3 up, const Color& color, const Rect& uv = {0, 0, 1, 1});
        void AddMesh(const Mesh& mesh, const Mat4& place, const Color& color);

        Ref<Material> material;
        PropertySet picture;
        Ref<Mesh> mesh;
        float depth = 0;

    private:
        friend class Batches;
        MeshData data_;
    };

    /// Without a picture the material's own counts. Batches stay where they are until the next Begin.
    Batch& For(const Ref<Material>& material, const Ref<Texture>& picture, float depth);

    void Begin();
    /// Makes the meshes, and tells how many there are.
    std::size_t Finish();
    const Batch& operator[](std::size_t i) const { return batches_[i]; }

private:
    struct Key {
        std::uint64_t material, picture;
        int slice;
        friend bool operator==(const Key&, const Key&) = default;
    };
    struct Slot {
        Key key{};
        std::size_t batch = 0;
    };
    Slot& SlotOf(const Key& key);

    std::deque<Batch> batches_;  ///< keep their memory from frame to frame
    std::size_t used_ = 0;
    std::vector<Slot> slots_ = std::vector<Slot>(256);  ///< a hash table that is never more than half full
};

}  // namespace Engine
}  // namespace ZoMobile
