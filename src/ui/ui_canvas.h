#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

inline namespace Engine {
class Canvas;
class UiRect;
}  // namespace Engine

/// How windows stack on the canvas of their client, counted from its own order: the hotbar at 1, windows at 2
/// and a little above, what tells of death and of a lost connection at 50, questions at 60, and what is told
/// for a moment at 500.
class ZoUiCanvas {
public:
    static constexpr int Hotbar = 1, Windows = 2, Recovery = 50, Questions = 60, Notices = 500;

    /// Where the current client's windows belong: the HUD's canvas; without a HUD the topmost that takes
    /// input. Null when there is none.
    static Canvas* Find();
    /// The window gets an order of its own. It comes to the front when it is shown, and when it is touched.
    static void PlaceWindowAboveHotbar(UiRect& window, int above = 0);
    /// The window that this element belongs to comes in front of its neighbours.
    static void BringToFront(SceneObject& hit);
    /// Nothing can be seen or told behind what lies in front now, such as a loading screen.
    static bool ScreenCovered();
};

/// Last among its siblings, and so in front of them, whenever it is shown.
class ZoWindowFront final : public Component {
public:
    void OnEnabled() override;
};

}  // namespace ZoMobile
