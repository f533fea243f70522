#pragma once

#include <functional>
#include <variant>

#include "base/record.h"
#include "engine/canvas/graphic.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/renderers/sprite.h"

namespace ZoMobile {
inline namespace Engine {

// How a control shows its state. Both lie over the image's own colour and sprite, which stay as they are.

struct ControlColors {
    Color normal{1};
    Color highlighted{0.96f, 0.96f, 0.96f, 1};  ///< under a mouse
    Color pressed{0.78f, 0.78f, 0.78f, 1};
    Color chosen{1};  ///< touched last
    Color disabled{0.78f, 0.78f, 0.78f, 0.5f};
    float fadeSeconds = 0.1f;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("normal", normal);
        field("highlighted", highlighted);
        field("pressed", pressed);
        field("chosen", chosen);
        field("disabled", disabled);
        field("fadeSeconds", fadeSeconds);
    }
};
/// A missing one shows the image's own.
struct ControlSprites {
    Ref<Sprite> highlighted, pressed, chosen, disabled;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("highlighted", highlighted);
        field("pressed", pressed);
        field("chosen", chosen);
        field("disabled", disabled);
    }
};
struct PlainLook {};
using ControlLook = std::variant<ControlColors, ControlSprites, PlainLook>;
/// In files: { "colors": { … } } or { "sprites": { … } }; an empty one is plain.
void FromJson(const JsonValue& json, ControlLook& look);

/// What buttons, toggles, sliders and text fields share: whether they can be used, and how that looks.
class Control : public CanvasPart,
                public PointerDownHandler,
                public PointerUpHandler,
                public PointerHoverHandler {
public:
    /// Its own flag.
    bool Usable() const { return usable_; }
    void SetUsable(bool usable);
    /// And no group above it says otherwise.
    bool UsableNow() const;

    /// The graphic that shows the state; at first the one on the same object.
    Graphic* Target() const;
    void SetTarget(Graphic* target);
    void SetLook(ControlLook look);
    const ControlLook& Look() const { return look_; }

    /// The one that was touched last; a touch anywhere else ends that.
    static Control* Chosen();
    static void Choose(Control* control);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnEnabled() override;
    void OnDisabled() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("usable", usable_);
        field("target", target_);
        field("look", look_);
    }

protected:
    void Join(CanvasNode& node) override;

private:
    friend class CanvasDrawing;
    void ShowState(bool atOnce = false);
    Routine Fade(Color to, float seconds);

    Ref<Graphic> target_;
    ControlLook look_;
    RoutineRunner::Handle fading_;
    bool usable_ = true, pressed_ = false, hovered_ = false;
};

class Button final : public Control, public PointerClickHandler {
public:
    Event<> OnClick;
    /// Takes the place of every handler so far.
    void SetClick(std::function<void()> handler);
    /// What a tap does.
    void Click();

    void OnPointerClick(PointerEvent& event) override;
};

class Toggle final : public Control, public PointerClickHandler {
public:
    Event<bool> OnChanged;
    bool On() const { return on_; }
    void Set(bool on);
    /// Without the event.
    void SetQuietly(bool on);
    /// The graphic that is seen while it is on.
    void SetMark(Graphic* mark);

    void OnPointerClick(PointerEvent& event) override;

    template <class Visitor>
    void Fields(Visitor& field) {
        Control::Fields(field);
        field("mark", mark_);
        field("on", on_);
    }

private:
    Ref<Graphic> mark_;
    bool on_ = false;
};

}  // namespace Engine
}  // namespace ZoMobile
