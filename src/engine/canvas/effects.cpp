/*
 * Lays tinted, shifted copies of an element's triangles behind them, one for a shadow and four for
 * an outline. Join only flags the node; Apply rewrites the lists it is given through AddCopies.
 */
#include "engine/canvas/effects.h"

#include "engine/canvas/canvas_drawing.h"
#include "engine/canvas/text/glyph_atlas.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

void GraphicEffect::Set(const Color& color, Vec2 distance) {
    color_ = color;
    distance_ = distance;
    Changed(Change::Look);
}

void GraphicEffect::OnEnabled() {
    Changed(Change::Tree);
    Changed(Change::Look);
}
void GraphicEffect::OnDisabled() { Changed(Change::Look); }

void GraphicEffect::Join(CanvasNode& node) { node.hasEffects = true; }

/// Puts copies of all triangles, moved by each of the offsets, behind them.
void GraphicEffect::AddCopies(Triangles& triangles, std::span<const Vec2> offsets) const {
    static std::vector<OverlayVertex> vertices;  // both keep their memory
    static std::vector<std::uint32_t> indices;
    // The originals move into the static buffers, which all effects share, so two calls must not
    // overlap.
    std::swap(vertices, triangles.vertices);
    std::swap(indices, triangles.indices);
    triangles.vertices.clear();
    triangles.indices.clear();
    auto add = [&](Vec2 offset, bool copy) {
        // Indices count from the vertices already there: for a shadow of 4 vertices the copy takes
        // 0 to 3, the originals 4 to 7.
        auto first = static_cast<std::uint32_t>(triangles.vertices.size());
        for (OverlayVertex vertex : vertices) {
            vertex.position += offset;
            // Alphas multiply: 0.5 on a vertex of 0.5 gives 0.25, so a faint element casts a
            // fainter copy.
            if (copy) vertex.color = {Vec3(color_), color_.a * vertex.color.a};
            triangles.vertices.push_back(vertex);
        }
        for (std::uint32_t index : indices) triangles.indices.push_back(first + index);
    };
    for (Vec2 offset : offsets) add(offset, true);
    // The originals come last, to be drawn over their copies.
    add(Vec2(0), false);
}

void Shadow::Apply(Triangles& triangles) const { AddCopies(triangles, std::array{distance_}); }

void Outline::Apply(Triangles& triangles) const {
    Vec2 d = distance_;
    AddCopies(triangles, std::array{d, Vec2(d.x, -d.y), Vec2(-d.x, d.y), -d});
}

}  // namespace Engine
}  // namespace ZoMobile
