#pragma once

#include <cstdint>
#include <string>

namespace ZoMobile {

/// As the state bar writes it: "Brackwold Castle", "Zone 27".
std::string ZoneName(std::uint16_t zone);
/// As the minimap does: "Brackwold", "Bölge 27".
std::string ShortZoneName(std::uint16_t zone);

}  // namespace ZoMobile
