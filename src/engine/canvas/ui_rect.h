#pragma once

#include <array>

#include "engine/canvas/canvas_part.h"
#include "engine/canvas/place.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

class Canvas;

/// The rectangle of a canvas element. Everything is computed when read, so it is right in the call that
/// changed it, on hidden elements too. Scale and turn are those of the object; its position is not used.
class UiRect final : public CanvasPart {
public:
    /// That of an object, or none.
    static UiRect* Of(const SceneObject& object);

    const Place& GetPlace() const { return place_; }
    void SetPlace(const Place& place);
    /// Of the pivot, from the anchors.
    Vec2 Position() const { return place_.position; }
    void SetPosition(Vec2 position);
    /// Leaves position and size as they are written.
    void SetAnchors(Vec2 min, Vec2 max);
    Vec2 Pivot() const;
    void SetPivot(Vec2 pivot);

    /// As it really is, in units of the canvas.
    Vec2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    void SetSize(Vec2 size);
    void SetWidth(float width);
    void SetHeight(float height);

    /// How far the corners lie from the anchors.
    Vec2 OffsetMin() const { return place_.position - place_.size * place_.pivot; }
    Vec2 OffsetMax() const { return OffsetMin() + place_.size; }
    void SetOffsets(Vec2 min, Vec2 max);

    void SetScale(float scale) { SetScale(Vec2(scale)); }
    void SetScale(Vec2 scale);
    /// Counter-clockwise, in degrees.
    void SetTurn(float degrees);

    /// The rectangle around its own pivot.
    Rect Area() const;
    /// From there to pixels of the screen.
    Flat ToScreen() const;
    Vec2 FromScreen(Vec2 pixel) const { return ToScreen().Inverse() * pixel; }
    /// In pixels: lower left, upper left, upper right, lower right.
    std::array<Vec2, 4> Corners() const;
    Rect ScreenArea() const;
    /// The same of another element in this one's own units.
    Rect AreaOf(const UiRect& other) const;
    /// What this element and all visible ones below it take up, in its own units.
    Rect AreaWithAllBelow() const;

    /// The canvas that it stands on.
    Canvas* InCanvas() const;

    void OnChildrenChanged() override;
    void OnMoved() override;
    void OnDisabled() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("anchorMin", place_.anchorMin);
        field("anchorMax", place_.anchorMax);
        field("pivot", place_.pivot);
        field("position", place_.position);
        field("size", place_.size);
        field("aspect", place_.aspect);
    }

private:
    friend class Canvas;
    friend class CanvasPart;
    friend class CanvasDrawing;
    /// The canvas that drew it forgets it.
    void Release();
    void Join(CanvasNode& node) override;

    Place place_;
    // Where the canvas that draws it keeps it.
    Ref<Canvas> host_;
    std::uint32_t node_ = 0;
};

/// A rectangle's size, and the way from its own units to those of its parent.
struct Laid {
    Vec2 size{0};
    Flat toParent;
};
Laid LayOut(const Place& place, const SceneObject& object, Vec2 parentSize, Vec2 parentPivot);

/// What a rectangle takes up on the screen, in pixels.
Rect AreaOnScreen(const Flat& toScreen, const Rect& area);
Rect Overlap(const Rect& a, const Rect& b);

}  // namespace Engine
}  // namespace ZoMobile
