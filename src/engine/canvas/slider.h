#pragma once

#include "engine/canvas/control.h"

namespace ZoMobile {
inline namespace Engine {

class UiRect;

/// A value between two ends, from left to right.
class Slider final : public Control, public DragHandler {
public:
    Event<float> OnChanged;
    float Value() const { return value_; }
    void Set(float value);
    /// Without the event.
    void SetQuietly(float value);
    void SetRange(float lowest, float highest, bool wholeNumbers = false);
    float Lowest() const { return lowest_; }
    float Highest() const { return highest_; }

    /// The handle moves along its parent, the filling grows over its own.
    void SetHandle(UiRect* handle);
    void SetFilling(UiRect* filling);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

    template <class Visitor>
    void Fields(Visitor& field) {
        Control::Fields(field);
        field("handle", handle_);
        field("filling", filling_);
        field("lowest", lowest_);
        field("highest", highest_);
        field("value", value_);
        field("wholeNumbers", whole_);
    }

private:
    void Follow(const PointerEvent& event);
    void Show();

    Ref<UiRect> handle_, filling_;
    float value_ = 0, lowest_ = 0, highest_ = 1;
    bool whole_ = false;
};

}  // namespace Engine
}  // namespace ZoMobile
