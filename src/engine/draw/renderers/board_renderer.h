#pragma once

#include "engine/draw/mesh.h"
#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {
inline namespace Engine {

/// A tinted picture on a square of one metre, or on a mesh. It is drawn in one go with all others that have
/// its material and picture, so the material must be one that needs no light.
class BoardRenderer final : public Renderer {
public:
    Ref<Mesh> mesh;        ///< none is the square, across x and y
    Ref<Texture> picture;  ///< none is the material's own
    Color color{1};

    static BoardRenderer& Make(SceneObject& object, Ref<Material> material, Ref<Mesh> mesh = nullptr);

    Bounds Box() const override;
    void Collect(DrawList& list) const override;
};

}  // namespace Engine
}  // namespace ZoMobile
