/*
 * Computes a CRC-32 bytewise through a 256-entry table built at compile time.
 */
#include "net/crc32.h"

#include <array>

namespace ZoMobile {

static constexpr auto Table = [] {
    std::array<std::uint32_t, 256> table{};
    for (std::uint32_t n = 0; n < table.size(); ++n) {
        std::uint32_t entry = n;
        for (int bit = 0; bit < 8; ++bit) entry = entry >> 1 ^ (entry & 1 ? 0xEDB88320 : 0);
        table[n] = entry;
    }
    return table;
}();

std::uint32_t Crc32::Compute(ByteSpan bytes, std::uint32_t start) {
    // Passing a result in as the next start continues the sum over split data.
    for (std::uint8_t byte : bytes) start = Table[(start ^ byte) & 0xFF] ^ start >> 8;
    return start;
}

}  // namespace ZoMobile
