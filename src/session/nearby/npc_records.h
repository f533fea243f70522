#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "base/bytes.h"
#include "base/vectors.h"

namespace ZoMobile {

/// An NPC or monster in view.
struct NpcSpawnInfo {
    std::uint16_t NpcId = 0;
    std::int16_t ProtoId = 0;
    std::uint16_t PictureId = 0;  ///< the model
    std::int16_t ScalePercent = 100;
    std::uint8_t Kind = 0;
    std::string Name;  ///< only for NamedType; others are named by their prototype
    static constexpr std::uint8_t NamedType = 15;
    std::uint8_t NpcType = 0, ObjectType = 0, Level = 0;
    Vec3 Position{0};
    std::uint8_t Nation = 0;
    std::int16_t Direction = 0;     ///< as sent
    std::uint8_t GateState = 0;     ///< open or closed, of gates and the like
    std::int32_t SellingGroup = 0;  ///< what a merchant sells
};

namespace PlayerPacketParser {

/// Reads a record and leaves the reader behind it; nothing when it is cut off.
std::optional<NpcSpawnInfo> TryParseNpcInfo(ByteReader& in, std::uint16_t npcId);

}  // namespace PlayerPacketParser
}  // namespace ZoMobile
