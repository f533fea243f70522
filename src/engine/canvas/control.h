#pragma once

#include <functional>
#include <variant>

#include "engine/canvas/graphic.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/sprite.h"

namespace ZoMobile {
inline namespace Engine {

// How a control shows its state. Both lie over the image's own colour and sprite, which stay as they are.

struct ControlColors {
    Color normal{1};
    Color highlighted{0.96f, 0.96f, 0.96f, 1};  ///< under a mouse
    Color pressed{0.78f, 0.78f, 0.78f, 1};
    Color disabled{0.78f, 0.78f, 0.78f, 0.5f};
    float fadeSeconds = 0.1f;
};
/// A missing one shows the image's own.
struct ControlSprites {
    Ref<Sprite> highlighted, pressed, disabled;
};
struct PlainLook {};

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
    using Look = std::variant<ControlColors, ControlSprites, PlainLook>;
    void SetLook(Look look);
    const Look& GetLook() const { return look_; }

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerEnter(PointerEvent& event) override;
    void OnPointerExit(PointerEvent& event) override;
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    void Join(CanvasNode& node) override;
    void CopyTo(SceneObject& copy) const override;

private:
    friend class CanvasDrawing;
    void SetUsableAbove(bool usable);
    void ShowState(bool atOnce = false);
    Routine Fade(Color to, float seconds);

    Ref<Graphic> target_;
    Look look_;
    RoutineRunner::Handle fading_;
    bool usable_ = true, usableAbove_ = true, pressed_ = false, hovered_ = false;
};

class Button final : public Control, public PointerClickHandler {
public:
    Event<> OnClick;
    /// Takes the place of every handler so far.
    void SetClick(std::function<void()> handler);
    /// What a tap does.
    void Click();

    void OnPointerClick(PointerEvent& event) override;

private:
    void CopyTo(SceneObject& copy) const override;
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

private:
    void CopyTo(SceneObject& copy) const override;

    Ref<Graphic> mark_;
    bool on_ = false;
};

}  // namespace Engine
}  // namespace ZoMobile
