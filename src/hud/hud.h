#pragma once

#include "ui/hud_parts.h"

namespace ZoMobile {

/// What lies over every world. It has the stick and the eye; windows and bars stand on its object, and draw
/// on its canvas.
class HUDController final : public HudHost {
public:
    void OnCreated() override;
};

}  // namespace ZoMobile
