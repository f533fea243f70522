/*
 * Turns the device's safe area from pixels into anchors; a screen without size counts as one
 * pixel, which avoids dividing by zero.
 */
#include "engine/canvas/safe_area.h"

#include <glm/common.hpp>

#include "engine/platform/device.h"

namespace ZoMobile {
inline namespace Engine {

Place SafeAreaPlace() {
    const Device& device = Device::Current();
    Rect safe = device.SafeArea();
    Vec2 screen = glm::max(device.screenSize, Vec2(1));
    return Place::Between(safe.Min() / screen, safe.Max() / screen);
}

}  // namespace Engine
}  // namespace ZoMobile
