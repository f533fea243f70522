#pragma once

#include "engine/draw/camera.h"
#include "engine/draw/mesh.h"
#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {
inline namespace Engine {

/// Draws a mesh many times, for one camera and one frame, with a shader that is `scattered`.
class InstancedRenderer final : public Renderer {
public:
    static constexpr std::size_t MostInACall = 500;
    struct Copy {
        Vec3 place;          ///< in the world; copies are neither turned nor scaled
        Vec4 first, second;  ///< for the shader
    };

    Ref<Mesh> mesh;

    /// Forgets the copies of the frame before.
    void Begin(Camera& camera);
    void Add(const Copy& copy);
    std::span<const Copy> Copies() const { return copies_; }

    Bounds Box() const override;
    void Collect(DrawList& list) const override;

private:
    std::vector<Copy> copies_;
    Bounds places_;
    Ref<Camera> camera_;
    std::int64_t frame_ = -1;
};

}  // namespace Engine
}  // namespace ZoMobile
