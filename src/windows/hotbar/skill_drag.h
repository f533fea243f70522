#pragma once

#include "engine/canvas/elements.h"
#include "engine/canvas/pointer.h"

namespace ZoMobile {

/// Lets a skill be dragged from the skill window onto the hotbar.
class SkillDragHandle final : public Component, public DragHandler {
public:
    std::uint32_t skill = 0;  ///< 0 for none that may be dragged
    Ref<Sprite> icon;

    void OnDragBegin(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnDragEnd(PointerEvent& event) override;
    void OnDisabled() override;

private:
    Ref<UiRect> ghost_;
};

}  // namespace ZoMobile
