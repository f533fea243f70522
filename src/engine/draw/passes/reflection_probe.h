#pragma once

#include "engine/draw/camera.h"

namespace ZoMobile {
inline namespace Engine {

/// Films all round its object when asked, one of six faces in each frame.
class ReflectionProbe final : public Component {
public:
    /// GLSL: `vec3 Around(sampler2D faces, vec3 way)` is what its picture shows in a direction.
    static const char* const Code;

    int resolution = 128;  ///< of a face
    float nearest = 0.3f, farthest = 1000;
    std::uint32_t layers = ~0u;
    bool onRequest = false;  ///< otherwise it films again and again
    bool temporary = false;  ///< made by code that also switches it

    template <class Visitor>
    void Fields(Visitor& field) {
        field("resolution", resolution);
        field("nearest", nearest);
        field("farthest", farthest);
        field("layers", layers);
        field("onRequest", onRequest);
    }

    void Render() { facesLeft_ = Faces; }
    bool Rendering() const { return facesLeft_ > 0; }
    /// The faces side by side, brighter than white where the device can; none before the first is finished.
    const Ref<RenderTexture>& Picture() const { return finished_; }

    static constexpr int AfterAnimationOrder = CullingOrder + 1;
    void OnAfterAnimation() override;

private:
    static constexpr int Faces = 6;
    int facesLeft_ = 0;
    Ref<Camera> camera_;
    Ref<RenderTexture> filming_, finished_;
};

}  // namespace Engine
}  // namespace ZoMobile
