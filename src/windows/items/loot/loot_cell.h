#pragma once

#include "engine/canvas/elements.h"
#include "session/items/loot.h"

namespace ZoMobile {

/// One place of the loot window: the item, and a clock that runs down over it.
class LootCell final : public Component,
                       public PointerDownHandler,
                       public PointerUpHandler,
                       public PointerHoverHandler {
public:
    static constexpr float Edge = 92;
    static LootCell& Add(Parent panel, int index);

    void Show(const LootSlot& slot);
    /// `elapsed` runs from 0 to 1.
    void Tick(const std::string& seconds, float elapsed);

    /// A press is one or the other; leaving the cell ends it without either.
    std::function<void()> Tap, Hold;

    void OnPointerDown(PointerEvent&) override;
    void OnPointerUp(PointerEvent&) override;
    void OnPointerEnter(PointerEvent&) override {}
    void OnPointerExit(PointerEvent&) override { down_ = false; }
    void OnDisabled() override { down_ = false; }
    void OnFrame() override;

private:
    Ref<Image> icon_, wedge_, hand_;
    Ref<UiRect> clock_;
    Ref<Label> timer_, count_;
    bool down_ = false;
    float downAt_ = 0;
};

}  // namespace ZoMobile
