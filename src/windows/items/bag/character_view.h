#pragma once

#include <vector>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
class TextureImage;
}  // namespace Engine

/// The own character in a window: the very figure that stands in the world, filmed alone by a camera of its
/// own while the window is open.
class ZoInventoryCharacterView final : public Component {
public:
    static ZoInventoryCharacterView& Attach(SceneObject& area);

    void OnCreated() override;
    void OnEnabled() override { nextFit_ = 0; }
    void OnDisabled() override;
    void OnDestroyed() override;
    void OnAfterAnimation() override;

private:
    struct Part {
        Ref<SceneObject> object;
        int ownLayer = 0;
    };

    void EnsureCamera();
    void Fit(const SceneObject& actor);
    void Follow(const SceneObject& actor);
    void BeginCamera();
    void EndCamera();

    Ref<TextureImage> image_;
    Ref<Camera> camera_;
    std::vector<Part> parts_;
    float nextFit_ = 0;
    float fitHeight_ = -1, fitCenterY_ = 0;
};

}  // namespace ZoMobile
