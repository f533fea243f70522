/*
 * Collects coloured triangles for the elements of a canvas and keeps the look that those elements
 * share. A shape adds its corners first and then names them by index, so an index stays good until
 * Clear. Setters that alter the picture end in Redraw, which has Fill called again, while the
 * touch settings are only read when a point is tested.
 */
#include "engine/canvas/graphic.h"

#include "base/errors.h"
#include "engine/canvas/canvas_drawing.h"
#include "engine/canvas/ui_rect.h"

namespace ZoMobile {
inline namespace Engine {

std::uint32_t Triangles::Vertex(Vec2 position, const Color& color, Vec2 uv) {
    vertices.push_back({.position = position, .uv = uv, .color = color});
    return static_cast<std::uint32_t>(vertices.size() - 1);
}

void Triangles::Triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
    // Tested before anything is added, so a throw leaves the indices as they were.
    if (std::max({a, b, c}) >= vertices.size())
        throw ArgumentError("a triangle with a corner that is not there");
    indices.insert(indices.end(), {a, b, c});
}

void Triangles::Quad(const Rect& to, const Color& color, const Rect& uv) {
    std::uint32_t first = Vertex(to.Min(), color, uv.Min());
    Vertex({to.x, to.y + to.height}, color, {uv.x, uv.y + uv.height});
    Vertex(to.Max(), color, uv.Max());
    Vertex({to.x + to.width, to.y}, color, {uv.x + uv.width, uv.y});
    // The corners run low left, upper left, upper right, low right; both halves share the diagonal
    // and wind the same way.
    indices.insert(indices.end(), {first, first + 1, first + 2, first + 2, first + 3, first});
}

void Triangles::Clear() {
    vertices.clear();
    indices.clear();
    texture = nullptr;
}

void Graphic::SetColor(const Color& color) {
    if (color == color_) return;
    color_ = color;
    Redraw();
}
void Graphic::SetAlpha(float alpha) { SetColor({Vec3(color_), alpha}); }

void Graphic::SetTakesTouches(bool takes) { touch_ = takes; }
void Graphic::SetTouchMargin(Vec4 margin) { touchMargin_ = margin; }

bool Graphic::Touches(Vec2 point) const {
    Rect area = Rectangle().Area();
    Vec2 low = area.Min() - Vec2(touchMargin_.x, touchMargin_.y);
    Vec2 high = area.Max() + Vec2(touchMargin_.z, touchMargin_.w);
    return point.x >= low.x && point.y >= low.y && point.x < high.x && point.y < high.y;
}

void Graphic::SetMaterial(Ref<Material> material) {
    material_ = std::move(material);
    Redraw();
}

void Graphic::SetStateColor(const Color& color) {
    if (color == stateColor_) return;
    stateColor_ = color;
    Redraw();
}

// The canvas keeps a place for it while it is switched off.
void Graphic::OnEnabled() {
    Changed(Change::Tree);
    Redraw();
}
void Graphic::OnDisabled() { Redraw(); }

// The first enabled graphic keeps the node. One that is switched off holds it only until another
// joins.
void Graphic::Join(CanvasNode& node) {
    if (!node.graphic || !node.graphic->Enabled()) node.graphic = this;
}

}  // namespace Engine
}  // namespace ZoMobile
