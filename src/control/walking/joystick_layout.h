#pragma once

#include <optional>

#include "engine/canvas/ui_rect.h"

namespace ZoMobile {

/// Keeps the stick at the left of the screen, within what no notch hides, where the player has moved it to.
class ZoJoystickLayout final : public Component {
public:
    /// What the player has moved it by, in units of the canvas; for all clients.
    static Vec2 Offset();
    static void Nudge(Vec2 by);
    static void ResetPosition();

    /// What it makes room for, such as the chat; while that is shown.
    void Avoid(Ref<UiRect> neighbour) { neighbour_ = std::move(neighbour); }

    /// The middle nearest to the wanted one that lies inside and beside the neighbour: above it, else to its
    /// right or left.
    static Vec2 Fit(Vec2 wanted, Vec2 halfSize, const Rect& inside, const std::optional<Rect>& neighbour);

    void OnAfterAnimation() override;

private:
    Ref<UiRect> neighbour_;
};

}  // namespace ZoMobile
