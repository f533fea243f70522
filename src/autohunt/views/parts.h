#pragma once

#include "catalogs/skill_catalog.h"
#include "engine/canvas/elements.h"

namespace ZoMobile {

class ZoGenieWindow;

// What the views of the automatic hunt share.

/// Takes touches, and is not seen.
inline const ImageStyle GenieTouchArea{.color = {1, 1, 1, 0.001f}, .touch = true};

/// An area of a page, from its upper left corner, as it lies on the canvas.
inline Place GeniePlace(const Rect& area, float scale) {
    return Place::TopLeft(area.Min() * scale, glm::max(area.Size(), Vec2(1)) * scale);
}

Ref<Sprite> GenieSkillIcon(const ZoSkillCatalog::Skill& skill);

/// A window that hangs from the upper right corner of the canvas, where the player has left it.
class GenieFrame {
public:
    /// The key tells its stored position from the others'.
    GenieFrame(ZoGenieWindow& genie, Canvas& canvas, std::string name, const char* key, Vec2 size,
               Vec2 firstPosition);
    GenieFrame(const GenieFrame&) = delete;

    /// Null once it has gone.
    UiRect* Rectangle() const { return window_.Get(); }
    /// Takes all elements away, and gives it a new size.
    UiRect& Clear(Vec2 size);
    void ClampWindow();
    void Shift(Vec2 delta);
    void AddDragHandle(const Rect& area, float scale);
    void Destroy();

private:
    ZoGenieWindow& genie_;
    std::string key_;
    Vec2 home_;  ///< where the player has left it; a notch may keep it from there
    Ref<UiRect> window_;
};

/// Tells where along its rectangle the finger is, from 0 to 1.
struct GenieSliderInput final : Component, PointerDownHandler, DragHandler, PointerUpHandler {
    std::function<void(float)> onValue;
    std::function<void()> onFinished;
    Ref<UiRect> marker;  ///< follows the finger, if there is one

    void OnPointerDown(PointerEvent& event) override { OnDrag(event); }
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override { onFinished(); }
};

}  // namespace ZoMobile
