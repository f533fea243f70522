/*
 * Tells phones from other devices, and turns lengths given in dp into pixels or canvas units.
 */
#include "ui/touch_ui.h"

#include "engine/canvas/canvas.h"
#include "engine/platform/device.h"

namespace ZoMobile {

bool ZoTouchUi::Active() { return Device::Current().phone; }

float ZoTouchUi::Dp(float dp, const Canvas* canvas) {
    constexpr float Usual = 320;
    float density = Device::Current().density, factor = canvas ? canvas->Factor() : 1;
    // At density 320 and factor 2, 48 dp are 96 pixels or 48 units. Values of zero or less are
    // replaced, so nothing divides by zero.
    return (density > 0 ? density : Usual) * dp / 160 / (factor > 0 ? factor : 1);
}

}  // namespace ZoMobile
