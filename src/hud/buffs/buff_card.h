#pragma once

#include <limits>

#include "hud/buffs/buff.h"

namespace ZoMobile {

/// Tells taps on a card from double taps and drags.
class ZoActiveBuffIconInput final : public Component, public PointerClickHandler, public DragHandler {
public:
    std::function<void(int taps)> Click;
    std::function<void(Vec2 pixels)> Drag;
    std::function<void()> EndDrag;

    void OnPointerClick(PointerEvent& event) override;
    void OnDragBegin(PointerEvent&) override;
    void OnDrag(PointerEvent& event) override { Drag(event.moved); }
    void OnDragEnd(PointerEvent&) override;

private:
    static constexpr double Never = -std::numeric_limits<double>::infinity();
    bool dragged_ = false;
    double suppressClickUntil_ = 0, lastTap_ = Never;
};

ZoActiveBuffIconInput& AddBuffCard(Parent panel, Buff& buff);
/// The ornament beside the cards.
Ref<Sprite> BuffTube();

}  // namespace ZoMobile
