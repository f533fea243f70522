#pragma once

#include <functional>
#include <optional>

#include "net/login_cipher.h"

namespace ZoMobile {

/// Longest body of a frame that the other side accepts.
constexpr std::size_t MaxPacketSize = 32768;

/// Both servers and their clients wrap a packet in one form: AA 55, the body's 16-bit length, the body, 55
/// AA. A plain body is the opcode and the payload.
class ZoPacketWriter {
public:
    /// From the next frame on, which carries the sequence number 1.
    void EnableCrypto(TqCryption cipher);
    /// Appends a frame; false when the packet is too long for one.
    bool Encode(std::uint8_t opcode, ByteSpan payload, Bytes& out);

    static void AppendFrame(Bytes& out, ByteSpan body, ByteSpan moreBody = {});

private:
    std::optional<TqCryption> cipher_;
    std::uint32_t sequence_ = 0;
};

/// Cuts the frames out of what arrives in pieces of any size.
class ZoPacketFramer {
public:
    /// Turns an enciphered body into a packet, or throws DataError.
    using BodyDecoder = std::function<ZoPacket(ByteSpan body)>;

    void Feed(ByteSpan received);
    void EnableCrypto(BodyDecoder decoder) { decoder_ = std::move(decoder); }

    std::function<void(ZoPacket)> PacketParsed;
    /// Parsing goes on behind a bad frame; behind a bad head or length, with the bytes that arrive next.
    std::function<void(std::string)> ProtocolError;

private:
    /// The length of the frame at the start of `data`, 0 while more must arrive.
    static std::size_t FrameLength(ByteSpan data);
    void ReadFrame(ByteSpan frame);

    Bytes buffer_;
    BodyDecoder decoder_;
};

}  // namespace ZoMobile
