#pragma once

#include "engine/platform/input.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

/// What a finger or the mouse does to an element. Positions are pixels of the screen.
struct PointerEvent {
    int pointer = -1;  ///< a finger's number from 0; the mouse is -1. The same from press to release
    PointerButton button = PointerButton::Left;
    Vec2 position{0};
    Vec2 moved{0};  ///< since the last event
    Vec2 wheel{0};
    Vec2 pressedAt{0};
    Ref<SceneObject> over;     ///< the topmost element under the pointer now
    Ref<SceneObject> pressed;  ///< that was under it at the press
    Ref<SceneObject> dragged;
    bool click = true;  ///< a handler may take it back: then no click follows

    /// For OnDragBegin: as if the element took no drags. OnDrag and OnDragEnd do not come, a click still may.
    void RefuseDrag() { dragged = nullptr; }
    /// For OnDragBegin: leaves the drag to the next element upwards that takes drags.
    void HandDragOn() { handedOn = true; }
    bool handedOn = false;
};

// An event goes to the nearest object, upwards from the one that was hit, that handles its kind, and there to
// every handler. Each runs in the element's own world. Handlers may destroy the element and everything around
// it.

struct PointerDownHandler {
    virtual ~PointerDownHandler() = default;
    virtual void OnPointerDown(PointerEvent& event) = 0;
};
/// To the element that was pressed, wherever the pointer is; before click and drop. When somebody else's drag
/// begins, it comes at once.
struct PointerUpHandler {
    virtual ~PointerUpHandler() = default;
    virtual void OnPointerUp(PointerEvent& event) = 0;
};
/// After press and release on the same element, unless a drag began.
struct PointerClickHandler {
    virtual ~PointerClickHandler() = default;
    virtual void OnPointerClick(PointerEvent& event) = 0;
};
/// To each element upwards whose inside the pointer enters or leaves.
struct PointerHoverHandler {
    virtual ~PointerHoverHandler() = default;
    virtual void OnPointerEnter(PointerEvent& event) = 0;
    virtual void OnPointerExit(PointerEvent& event) = 0;
};
struct DragHandler {
    virtual ~DragHandler() = default;
    virtual void OnDragBegin(PointerEvent&) {}
    virtual void OnDrag(PointerEvent& event) = 0;
    virtual void OnDragEnd(PointerEvent&) {}
};
/// To what lies under the pointer when a drag ends; before OnDragEnd.
struct DropHandler {
    virtual ~DropHandler() = default;
    virtual void OnDrop(PointerEvent& event) = 0;
};
struct WheelHandler {
    virtual ~WheelHandler() = default;
    virtual void OnWheel(PointerEvent& event) = 0;
};

class InputField;

/// The one who shares out touches and keys among the canvases.
class CanvasInput {
public:
    /// All elements that take touches at a pixel, topmost first.
    static std::vector<SceneObject*> At(Vec2 pixel);
    /// Whether a touch there belongs to the interface rather than to the world behind it.
    static bool Covers(Vec2 pixel) { return !At(pixel).empty(); }
    /// What hears a click there, by its names up to the canvas and on. Lists and panels are built anew all
    /// the time, and keep these. Empty for nothing.
    static std::string HeardAt(Vec2 pixel);
    /// What a press of this frame was meant for. Its own callbacks may have removed or moved that since.
    static Ref<SceneObject> PressedOn(int pointer);
    /// Said by whoever hears a click and would spend, confirm or choose something once more at the next: then
    /// the second of two quick taps is not heard there either.
    static void HearOnce();

    /// The text field that typed keys go to, editing or not; a press elsewhere clears it.
    static InputField* Selected();
    static void Select(InputField* field);
    /// A text field is being edited: keys are text and no shortcuts.
    static bool Typing();

private:
    friend void StartCanvases();
    static void Reset();
    static void OnFrameInput();
};

}  // namespace Engine
}  // namespace ZoMobile
