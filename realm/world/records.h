#pragma once

#include "net/byte_buffer.h"
#include "realm/world/beings.h"

namespace ZoMobile::Realm {

// What the game server says about somebody.

ZoByteBuffer SelfRecord(const Hero& hero);
ZoByteBuffer PlayerRecord(const Hero& hero);
ZoByteBuffer CreatureRecord(const Creature& creature);
/// Of the character selection; also of an empty place.
ZoByteBuffer SlotRecord(const std::optional<Hero>& slot);

/// Tenths of a unit in the order x, z, height.
std::array<std::uint8_t, 6> PackedPosition(const Vec3& position);
std::int16_t PackedFacing(float radians);
/// Reads what PackedPosition writes; a client's heights are never below 0.
Vec3 ReadPosition(ZoByteBuffer& in);

}  // namespace ZoMobile::Realm
