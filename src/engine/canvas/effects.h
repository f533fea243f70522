#pragma once

#include <array>
#include <span>

#include "engine/canvas/graphic.h"

namespace ZoMobile {
inline namespace Engine {

/// Draws the triangles of the image or text on the same object once more behind it.
class GraphicEffect : public CanvasPart {
public:
    void Set(const Color& color, Vec2 distance);
    const Color& GetColor() const { return color_; }
    Vec2 Distance() const { return distance_; }

    virtual void Apply(Triangles& triangles) const = 0;

    void OnEnabled() override;
    void OnDisabled() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("color", color_);
        field("distance", distance_);
    }

protected:
    void Join(CanvasNode& node) override;
    void AddCopies(Triangles& triangles, std::span<const Vec2> offsets) const;

    Color color_{0, 0, 0, 0.5f};
    Vec2 distance_{1, -1};
};

/// One copy.
class Shadow final : public GraphicEffect {
public:
    void Apply(Triangles& triangles) const override;
};

/// Four copies, one at each corner.
class Outline final : public GraphicEffect {
public:
    void Apply(Triangles& triangles) const override;
};

}  // namespace Engine
}  // namespace ZoMobile
