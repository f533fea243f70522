#pragma once

#include <string>

#include "engine/canvas/pointer.h"
#include "engine/canvas/ui_rect.h"

namespace ZoMobile {

/// A grip that moves a panel with the finger, and keeps it inside its parent:
///
///   title.Owner().Add<SocialDragHandle>().Panel = &window;
class SocialDragHandle final : public Component, public DragHandler {
public:
    Ref<UiRect> Panel;
    /// When set, the position is stored under this and ".X", ".Y" at the end of each drag.
    std::string PreferenceKey;
    /// The finger's way is divided by the canvas's factor, or by this where that is smaller.
    float LeastFactor = 1;

    /// By the shortest way into its parent; one that is too large ends at the left and lower edge.
    static void Clamp(UiRect* panel);

    void OnDrag(PointerEvent& event) override;
    void OnDragEnd(PointerEvent& event) override;
};

/// Puts a panel where the player left it under that key, if anywhere, and back onto the screen. From now on
/// the grip moves it.
void MakeMovable(UiRect& panel, const Component& grip, const std::string& key);

/// A press on its panel brings that in front of its siblings.
class SocialWindowFocus final : public Component, public PointerDownHandler {
public:
    void OnPointerDown(PointerEvent&) override { Owner().SetSiblingIndex(-1); }
};

}  // namespace ZoMobile
