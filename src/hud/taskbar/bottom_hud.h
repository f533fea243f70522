#pragma once

#include <vector>

#include "control/walking/virtual_joystick.h"
#include "engine/canvas/ui_rect.h"

namespace ZoMobile {

/// What a scene has at the lower edge of its canvas, and has to stand on the taskbar.
class BottomHud {
public:
    /// Before the bar itself is made.
    void Collect(const SceneObject& canvas) {
        for (const SceneObject* child : canvas.Children()) {
            UiRect* rect = UiRect::Of(*child);
            if (rect && rect->GetPlace().anchorMin.y == 0 && rect->GetPlace().anchorMax.y == 0 &&
                child->Name() != "ZoSkillHotbar" && !child->GetBelow<VirtualJoystick>(Among::All))
                pushed_.emplace_back(rect, rect->Position().y);
        }
    }
    void Lift(float height) const {
        for (const auto& [rect, own] : pushed_)
            if (rect) rect->SetPosition({rect->Position().x, own + height});
    }

private:
    std::vector<std::pair<Ref<UiRect>, float>> pushed_;
};

}  // namespace ZoMobile
