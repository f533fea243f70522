/*
 * Turns the payload of a compressed packet back into an ordinary packet: three 32-bit numbers
 * (packed length, unpacked length, CRC), then the LZF data. Every refusal logs its reason through
 * Reject and returns nothing.
 */
#include "session/compressed_packet.h"

#include "base/log.h"
#include "net/crc32.h"
#include "net/lzf.h"

namespace ZoMobile {

namespace {

constexpr std::size_t headerLength = 12;
// 1 << 20 is 1048576 bytes; the bound is checked before decompression, so a damaged length cannot
// ask for more.
constexpr std::uint32_t longestPacket = 1 << 20;

template <class... Args>
std::nullopt_t Reject(fmt::format_string<Args...> reason, Args&&... args) {
    Log::Warn("ZOMOBILE_SESSION_COMPRESS_REJECTED: {}", fmt::format(reason, std::forward<Args>(args)...));
    return std::nullopt;
}

}  // namespace

std::optional<ZoPacket> UnpackCompressed(ByteSpan payload) {
    if (payload.size() < headerLength) return Reject("payload cok kucuk (size={})", payload.size());
    ByteReader in(payload);
    std::uint32_t packed = in.U32(), unpacked = in.U32(), crc = in.U32();
    // Bytes after the packed data are tolerated, but an unpacked length of 0 is not, because
    // packet[0] is read as the opcode below.
    if (packed == 0 || packed > in.Remaining() || unpacked == 0 || unpacked > longestPacket)
        return Reject("gecersiz uzunluk (outLen={} inLen={} remaining={})", packed, unpacked, in.Remaining());
    Bytes packet;
    try {
        packet = LzfDecompress::Decompress(in.Take(packed), unpacked);
    } catch (const std::exception& error) {
        return Reject("LZF cozme hatasi - {}", error.what());
    }
    // The CRC covers the whole unpacked packet, opcode included.
    if (std::uint32_t found = Crc32::Compute(packet, 0); found != crc)
        return Reject("CRC uyusmuyor (beklenen={} hesaplanan={}) - paket ATILDI", crc, found);
    return ZoPacket(packet[0], ByteSpan(packet).subspan(1));
}

}  // namespace ZoMobile
