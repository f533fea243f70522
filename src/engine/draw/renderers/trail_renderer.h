#pragma once

#include <vector>

#include "engine/draw/mesh.h"
#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {
inline namespace Engine {

/// A ribbon along the way that its object has come, which faces the camera and narrows to a point.
class TrailRenderer final : public Renderer {
public:
    static constexpr int AfterAnimationOrder = DefaultOrder + 50;

    float seconds = 0.2f, width = 0.1f;
    float leastStep = 0.1f;  ///< between two of its points

    void OnAfterAnimation() override;
    Bounds Box() const override;
    void Collect(DrawList& list) const override;

private:
    struct Point {
        Vec3 place;
        float time;
    };
    std::vector<Point> points_;  ///< the oldest first
    Ref<Mesh> mesh_ = Mesh::Make({});
};

}  // namespace Engine
}  // namespace ZoMobile
