#pragma once

#include <cstdint>
#include <vector>

#include "engine/canvas/canvas_part.h"
#include "engine/canvas/place.h"
#include "engine/draw/overlay.h"

namespace ZoMobile {
inline namespace Engine {

/// Coloured triangles in the units of a rectangle, around its pivot.
struct Triangles {
    std::vector<OverlayVertex> vertices;
    std::vector<std::uint32_t> indices;
    Ref<Texture> texture;  ///< none for plain colour
    Rect area;             ///< to fill
    Flat toScreen;         ///< where they will stand; for what must meet the pixels
    Rect seen;             ///< what lies outside may be left out

    std::uint32_t Vertex(Vec2 position, const Color& color, Vec2 uv = Vec2(0));
    /// Throws ArgumentError for a corner that is not there.
    void Triangle(std::uint32_t a, std::uint32_t b, std::uint32_t c);
    void Quad(const Rect& area, const Color& color, const Rect& uv = {0, 0, 1, 1});
    void Clear();
};

/// An element that can be seen or touched. Own ones derive from it and fill in their triangles:
///
///   void EmberGraphic::Fill(Triangles& out) const {
///       for (const Ember& ember : embers_) out.Quad(ember.area, GetColor() * ember.color);
///   }
class Graphic : public CanvasPart {
public:
    const Color& GetColor() const { return color_; }
    void SetColor(const Color& color);
    void SetAlpha(float alpha);

    /// Whether touches stop here, whatever its opacity.
    bool TakesTouches() const { return touch_; }
    void SetTakesTouches(bool takes);
    /// How far beyond its left, bottom, right and upper edge it still takes touches.
    void SetTouchMargin(Vec4 margin);
    void SetTouchMargin(float margin) { SetTouchMargin(Vec4(margin)); }
    const Vec4& TouchMargin() const { return touchMargin_; }
    /// A point around the rectangle's pivot.
    virtual bool Touches(Vec2 point) const;

    /// None draws as pictures and texts are drawn.
    const Ref<Material>& GetMaterial() const { return material_; }
    void SetMaterial(Ref<Material> material);

    /// A colour that a control lays over the element's own.
    void SetStateColor(const Color& color);
    const Color& StateColor() const { return stateColor_; }

    virtual void Fill(Triangles& out) const = 0;
    /// Has Fill called again before the next drawing.
    void Redraw() const { Changed(Change::Look); }

    void OnEnabled() override;
    void OnDisabled() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("color", color_);
        field("touch", touch_);
        field("touchMargin", touchMargin_);
        field("material", material_);
    }

protected:
    void Join(CanvasNode& node) override;

    Color color_{1};

private:
    Color stateColor_{1};
    Vec4 touchMargin_{0};
    Ref<Material> material_;
    bool touch_ = false;
};

}  // namespace Engine
}  // namespace ZoMobile
