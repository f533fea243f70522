#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/bytes.h"

namespace ZoMobile {

struct CapeRow {
    std::uint16_t Id = 0;
    std::uint32_t Price = 0, Cont = 0;  ///< gold, and points of the clan
    std::uint8_t Grade = 0;             ///< that the clan needs; 0 for any
    std::uint8_t Type = 0;              ///< 3 long, 2 medium, else short
    std::string Name;

    int Pattern() const { return Id / 100; }
    int Shade() const { return Id % 100; }
};

/// The rows that are whole.
std::vector<CapeRow> ReadCapeTable(ByteSpan file);
/// That of the content.
const std::vector<CapeRow>& CapeTable();

}  // namespace ZoMobile
