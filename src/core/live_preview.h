#pragma once

#include "base/object.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
class RenderTexture;
class Scene;
}  // namespace Engine

/// A small live picture of what a client sees, filmed a few times a second and only while somebody looks.
class LivePreview {
public:
    /// None before the first look.
    const Ref<RenderTexture>& Picture() const { return picture_; }

    /// Before the figures are posed: films the scene in this frame, when it is time.
    void Arm(Scene& scene);
    /// After the cameras have moved.
    void Follow();
    void Rest();
    void Drop();

private:
    Ref<RenderTexture> picture_;
    Ref<Camera> camera_, filmed_;
    float next_ = 0;
};

}  // namespace ZoMobile
