#pragma once

#include "base/vectors.h"
#include "engine/scene/component.h"

namespace ZoMobile {

inline namespace Engine {
class Camera;
class ObjectTemplate;
class RenderTexture;
}  // namespace Engine

/// Films the warrior behind the login page, far away from everything else.
class ZoLogin1098Stage final : public Component {
public:
    /// The picture, as long as `owner` lives; the camera rests while that is inactive. None when there is no
    /// such figure (yet): it may come with the patched content.
    static Ref<RenderTexture> Create(SceneObject& owner);

    void OnFrame() override;

private:
    void Build(const ObjectTemplate& figure);
    void AddLight(Vec3 from, Vec3 color, float strength);

    Ref<SceneObject> owner_;
    Ref<Camera> camera_;
};

}  // namespace ZoMobile
