#include "hud/hud.h"

#include "control/camera_drag.h"
#include "control/virtual_joystick.h"

namespace ZoMobile {

void HUDController::OnCreated() {
    // From the back to the front.
    CameraDragArea::Add(*this);
    VirtualJoystick::Add(*this);
    FreeLookEye::Add(*this);
}

}  // namespace ZoMobile
