/*
 * Builds two payloads field by field; the order of the arguments is the order on the wire.
 */
#include "session/entry/quorlen_protocol.h"

namespace ZoMobile {

ZoByteBuffer QuorlenProtocol::GameStart(std::uint8_t step, std::string_view characterName,
                                        std::uint8_t platform, std::int64_t deviceId) {
    constexpr std::uint32_t mobileMark = 0x31424F4D;  // "MOB1"
    auto payload = ZoByteBuffer::Of(step, ShortLatinText{characterName});
    // Only step one with platform 1 or 2 carries the mark and platform; otherwise the payload ends
    // after the name.
    if (step == 1 && (platform == 1 || platform == 2)) {
        payload.Write(mobileMark);
        payload.Write(platform);
        // A device number of 0 is left out entirely, so the payload then ends with the platform
        // byte.
        if (deviceId > 0) payload.Write(deviceId);
    }
    return payload;
}

ZoByteBuffer QuorlenProtocol::Move(std::uint16_t x, std::uint16_t z, std::uint16_t y, std::int16_t speed,
                                   std::uint8_t echo, std::uint16_t previousX, std::uint16_t previousZ,
                                   std::uint16_t previousY) {
    return ZoByteBuffer::Of(x, z, y, speed, echo, previousX, previousZ, previousY);
}

}  // namespace ZoMobile
