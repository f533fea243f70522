#pragma once

#include <unordered_map>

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
    const Batch& operator[](std::size_t i) const { return *used_[i]; }

private:
    struct Key {
        std::uint64_t material, picture;
        int slice;
        friend bool operator==(const Key&, const Key&) = default;
    };
    struct Hash {
        std::size_t operator()(const Key& key) const {
            return key.material * 8191 + key.picture * 31 + std::size_t(key.slice);
        }
    };

    /// Each keeps its memory from frame to frame, for what is likely to be as much again.
    std::unordered_map<Key, Batch, Hash> batches_;
    std::vector<Batch*> used_;  ///< since Begin
};

}  // namespace Engine
}  // namespace ZoMobile
