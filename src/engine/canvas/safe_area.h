#pragma once

#include "engine/canvas/place.h"

namespace ZoMobile {
inline namespace Engine {

/// In an element as large as the screen: the part that no notch, bar or rounded corner hides. It changes when
/// the device is turned.
Place SafeAreaPlace();

}  // namespace Engine
}  // namespace ZoMobile
