#pragma once

#include "realm/world/wire_records.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

/// What the server tells when the pet is summoned: level 7, with four potions at its third place. Some
/// servers write the length of the name in one byte.
template <class Length = u16>
ZoByteBuffer PetRecord(const char* name, u16 experience = 75) {
    constexpr u32 Potion = 389010000;
    auto out = ZoByteBuffer::Of(u8(1), u8(5), u8(1), u16(1), u32(44), Length(std::strlen(name)),
                                AsBytes(name), u8(0), u8(7), experience, u16(900), u16(800), u16(90), u16(80),
                                i16(5000), u16(11), u16(12), u8(13));
    Realm::WriteZeros(out, 81 - 19);
    for (int place = 0; place < 6; ++place) {
        out.Append(ZoByteBuffer::Of(place == 2 ? Potion : u32(0), u16(place == 2 ? 4 : 0), u16(0)).View());
        Realm::WriteZeros(out, 13);
    }
    return out;
}

}  // namespace ZoMobile
