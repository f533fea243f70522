#pragma once

#include "net/byte_buffer.h"

namespace ZoMobile {

/// Payloads of the game start and of movement, as the game server reads them.
struct QuorlenProtocol {
    // Kinds of a movement report.
    static constexpr std::uint8_t MoveFinish = 0;
    static constexpr std::uint8_t MoveStart = 1;
    static constexpr std::uint8_t MoveContinue = 3;

    // Client platforms of the game start. The second step names none.
    static constexpr std::uint8_t NoPlatform = 0;
    static constexpr std::uint8_t Phone = 1;

    static ZoByteBuffer GameStart(std::uint8_t step, std::string_view characterName, std::uint8_t platform,
                                  std::int64_t deviceId);
    /// Positions in tenths of a unit; y is the height.
    static ZoByteBuffer Move(std::uint16_t x, std::uint16_t z, std::uint16_t y, std::int16_t speed,
                             std::uint8_t echo, std::uint16_t previousX, std::uint16_t previousZ,
                             std::uint16_t previousY);
};

}  // namespace ZoMobile
