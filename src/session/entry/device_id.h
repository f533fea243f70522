#pragma once

#include <cstdint>
#include <string_view>

namespace ZoMobile {

/// The number under which game servers know this device; made once and kept in the stored settings.
std::int64_t MobileDeviceId();

/// The same for a given identifier: always positive, but 0 for one that names no device.
std::int64_t MobileDeviceId(std::string_view identifier);

}  // namespace ZoMobile
