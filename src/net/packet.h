#pragma once

#include "net/byte_buffer.h"

namespace ZoMobile {

/// An opcode and what belongs to it.
struct ZoPacket {
    std::uint8_t Opcode = 0;
    ZoByteBuffer Payload;

    explicit ZoPacket(std::uint8_t opcode) : Opcode(opcode) {}
    ZoPacket(std::uint8_t opcode, ByteSpan payload) : Opcode(opcode), Payload(payload) {}
};

}  // namespace ZoMobile
