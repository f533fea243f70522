/*
 * Picks one of three taskbars when the HUD is created: the 1098 profile goes first, then the
 * presence of the strip texture decides.
 */
#include "hud/taskbar/taskbar_choice.h"

#include "content/content_resources.h"
#include "hud/classic/layout_taskbar.h"
#include "hud/classic/taskbar_1098.h"
#include "hud/taskbar/taskbar.h"

namespace ZoMobile {

void TaskbarChoice::OnCreated() {
    if (ZoClientProfile::Is1098)
        Owner().Add<ZoTaskbar1098>();
    else if (ZoContentResources::Load<Texture>("UI/Taskbar/strip"))
        Owner().Add<WorldTaskbar>();
    else
        Owner().Add<LayoutTaskbar>();
}

}  // namespace ZoMobile
