#pragma once

#include "engine/canvas/control.h"
#include "engine/canvas/ui_rect.h"

namespace ZoMobile {
inline namespace Engine {

class ScrollView;

/// Shows and moves the visible part of a view, from bottom to top. Its handle moves within its parent.
class ScrollBar final : public Control, public DragHandler {
public:
    void SetHandle(UiRect* handle);
    /// The position is 1 at the top and 0 at the bottom; the share is how much is visible.
    void Show(float position, float share);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

    template <class Visitor>
    void Fields(Visitor& field) {
        Control::Fields(field);
        field("handle", handle_);
        field("view", view_);
    }

private:
    friend class ScrollView;

    Ref<UiRect> handle_;
    Ref<ScrollView> view_;
    float position_ = 1, share_ = 1, grabbed_ = 0;
};

/// Moves its content up and down within itself, never beyond its ends.
class ScrollView final : public CanvasPart, public DragHandler, public WheelHandler {
public:
    struct Settings {
        bool drag = true;
        bool inertia = true;
        float slowing = 0.135f;  ///< the share of the speed that is left after a second
        float wheelStep = 30;    ///< units for each notch of the wheel
        bool barAlwaysShown = false;

        template <class Visitor>
        void Fields(Visitor& field) {
            field("drag", drag);
            field("inertia", inertia);
            field("slowing", slowing);
            field("wheelStep", wheelStep);
            field("barAlwaysShown", barAlwaysShown);
        }
    };
    Settings settings;

    /// Raised on every move.
    Event<> OnScrolled;

    /// The element that moves; its height says how far.
    UiRect* Content() const { return content_.Get(); }
    void SetContent(UiRect* content);
    void SetContentHeight(float height);
    void SetBar(ScrollBar* bar);

    /// 1 at the top, 0 at the bottom.
    float Position() const;
    void SetPosition(float position);
    /// How far the content was moved up, in units, and how far it can be.
    float Offset() const;
    void SetOffset(float offset);
    float MostOffset() const;
    /// Tells how fast it was gliding, in units a second.
    float Stop() { return std::exchange(speed_, 0.0f); }

    void OnDragBegin(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnDragEnd(PointerEvent& event) override;
    void OnWheel(PointerEvent& event) override;
    void OnFrame() override;
    void OnDisabled() override;

    template <class Visitor>
    void Fields(Visitor& field) {
        settings.Fields(field);
        field("content", content_);
        field("bar", bar_);
    }

private:
    void Join(CanvasNode& node) override;
    void ShowBar();

    Ref<UiRect> content_;
    Ref<ScrollBar> bar_;
    float speed_ = 0, shownOffset_ = 0, shownMost_ = -1;
    bool dragging_ = false;
};

}  // namespace Engine
}  // namespace ZoMobile
