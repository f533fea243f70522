/*
 * Collects the readers into one list and converts raw fuzz input to and from two structured forms:
 * packets, and a file with its path. InputOf writes what PacketsOf and FileOf read back, so seeds
 * can be made from structured values.
 */
#include "tests/fuzz/reader.h"

namespace ZoMobile::Fuzz {

const std::vector<Reader>& Readers() {
    static const auto all = [] {
        auto readers = WireReaders();
        for (Reader& reader : ContentReaders()) readers.push_back(std::move(reader));
        return readers;
    }();
    return all;
}

std::vector<Packet> PacketsOf(ByteSpan input) {
    std::vector<Packet> packets;
    // One or two bytes left at the end cannot hold a header and are dropped.
    for (ByteReader in(input); in.Remaining() >= 3;) {
        const std::uint8_t opcode = in.U8();
        const std::size_t length = in.U16();
        // A length of 500 with 20 bytes left gives a packet of 20, so a damaged length still
        // yields input.
        const ByteSpan payload = in.Take(std::min(length, in.Remaining()));
        packets.push_back({opcode, Bytes(payload.begin(), payload.end())});
    }
    return packets;
}

Bytes InputOf(std::span<const Packet> packets) {
    ByteWriter out;
    for (const Packet& packet : packets)
        out.Put(packet.opcode).Put(static_cast<std::uint16_t>(packet.payload.size())).Append(packet.payload);
    return out.Release();
}

File FileOf(ByteSpan input) {
    const auto end = std::ranges::find(input, '\n');
    if (end == input.end()) return {};
    return {std::string(input.begin(), end), Bytes(end + 1, input.end())};
}

Bytes InputOf(const File& file) {
    return ByteWriter().Append(AsBytes(file.path + "\n")).Append(file.bytes).Release();
}

}  // namespace ZoMobile::Fuzz
