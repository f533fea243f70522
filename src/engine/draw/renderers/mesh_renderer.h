#pragma once

#include <memory>

#include "engine/draw/mesh.h"
#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {
inline namespace Engine {

class SkinPalette;

/// Draws a mesh where its object stands.
class MeshRenderer final : public Renderer {
public:
    Ref<Mesh> mesh;

    template <class Visitor>
    void Fields(Visitor& field) {
        Renderer::Fields(field);
        field("mesh", mesh);
    }
    Bounds Box() const override;
    void Collect(DrawList& list) const override;
};

/// Draws a mesh whose vertices follow bones, which may be any objects. Bones can be exchanged at any time, so
/// that several skins hang on one skeleton; where one is missing, its vertices stay at the renderer's own
/// place.
class SkinnedRenderer final : public Renderer {
public:
    Ref<Mesh> mesh;
    /// In the order of the mesh's bind poses.
    const std::vector<Ref<SceneObject>>& Bones() const { return bones_; }
    void SetBones(std::vector<Ref<SceneObject>> bones);

    template <class Visitor>
    void Fields(Visitor& field) {
        Renderer::Fields(field);
        field("mesh", mesh);
        field("bones", bones_);
    }
    Bounds Box() const override;
    float Reach() const override { return 1.5f; }
    void Collect(DrawList& list) const override;

    /// The current pose: places and normals that the renderer's own placement takes to where they are drawn.
    void ReadPose(std::vector<Vec3>& vertices, std::vector<Vec3>* normals = nullptr) const;

private:
    /// Null when no bone moves the mesh.
    SkinPalette* PaletteFor(const Mesh& mesh) const;

    mutable std::shared_ptr<SkinPalette> palette_;
    std::vector<Ref<SceneObject>> bones_;
};

}  // namespace Engine
}  // namespace ZoMobile
