#include "app/hud_list.h"

#include "ui/hud_parts.h"

namespace ZoMobile {

void ListHudParts() {
    // HudParts::Add<ZoMailWindow>();

    HudParts::Boot();
}

}  // namespace ZoMobile
