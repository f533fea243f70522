#pragma once

#include "engine/canvas/elements.h"
#include "engine/canvas/pointer.h"

namespace ZoMobile {

class ZoHotbar;

/// Lets a skill be dragged from the skill window onto the hotbar.
class SkillDragHandle final : public Component, public DragHandler {
public:
    void Configure(Ref<ZoHotbar> hotbar, std::uint32_t skill, Ref<Sprite> icon);

    void OnDragBegin(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnDragEnd(PointerEvent& event) override;
    void OnDisabled() override;

private:
    Ref<ZoHotbar> hotbar_;
    std::uint32_t skill_ = 0;
    Ref<Sprite> icon_;
    Ref<UiRect> ghost_;
};

}  // namespace ZoMobile
