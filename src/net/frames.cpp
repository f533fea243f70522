/*
 * Wraps packets into marked frames and cuts them out of a byte stream again. Encode checks the
 * size and appends one frame, enciphered once a cipher is set. Feed gathers bytes, lets
 * FrameLength find each complete frame and hands it to ReadFrame, which reports a packet or an
 * error through the callbacks.
 */
#include "net/frames.h"

#include <fmt/core.h>

namespace ZoMobile {

namespace {

constexpr std::uint16_t StartMarker = 0x55AA, EndMarker = 0xAA55;
constexpr std::size_t HeadSize = 4, TailSize = 2;

}  // namespace

void ZoPacketWriter::EnableCrypto(TqCryption cipher) {
    cipher_ = std::move(cipher);
    sequence_ = 0;
}

void ZoPacketWriter::AppendFrame(Bytes& out, ByteSpan body, ByteSpan moreBody) {
    // Low byte first, so the start marker 0x55AA goes out as AA 55 and a length of 3 as 03 00.
    auto put = [&out](std::size_t value) {
        out.push_back(static_cast<std::uint8_t>(value));
        out.push_back(static_cast<std::uint8_t>(value >> 8));
    };
    put(StartMarker);
    put(body.size() + moreBody.size());
    out.insert(out.end(), body.begin(), body.end());
    out.insert(out.end(), moreBody.begin(), moreBody.end());
    put(EndMarker);
}

bool ZoPacketWriter::Encode(std::uint8_t opcode, ByteSpan payload, Bytes& out) {
    // The 1 is the plain opcode: a payload of 32767 bytes just fits, one of 32768 does not.
    std::size_t wrapping = cipher_ ? TqCryption::OutgoingWrapping : 1;
    if (payload.size() + wrapping > MaxPacketSize) return false;
    // A packet refused above uses up no sequence number.
    if (cipher_)
        AppendFrame(out, cipher_->BuildOutgoingEncryptedBody(opcode, payload, ++sequence_));
    else
        AppendFrame(out, ByteSpan(&opcode, 1), payload);
    return true;
}

void ZoPacketFramer::Feed(ByteSpan received) {
    buffer_.insert(buffer_.end(), received.begin(), received.end());
    std::size_t read = 0;
    try {
        while (std::size_t length = FrameLength(ByteSpan(buffer_).subspan(read))) {
            ReadFrame(ByteSpan(buffer_).subspan(read, length));
            read += length;
        }
    } catch (const DataError& error) {
        // Where the next frame begins can no longer be told.
        read = buffer_.size();
        if (ProtocolError) ProtocolError(error.what());
    }
    buffer_.erase(buffer_.begin(), buffer_.begin() + static_cast<std::ptrdiff_t>(read));
}

std::size_t ZoPacketFramer::FrameLength(ByteSpan data) {
    // 0 can't be mistaken for a frame, as the shortest one has 4 + 1 + 2 = 7 bytes.
    if (data.size() < HeadSize) return 0;
    ByteReader reader(data);
    std::uint16_t head = reader.U16(), bodyLength = reader.U16();
    if (head != StartMarker)
        throw DataError(fmt::format("Gecersiz baslik: 0x{:04X} (beklenen 0x{:04X})", head, StartMarker));
    if (bodyLength == 0) throw DataError("Opcode'suz paket (uzunluk=0)");
    // Checked before the body is waited for, so an excessive length doesn't make the buffer grow.
    if (bodyLength > MaxPacketSize)
        throw DataError(fmt::format("Paket cok buyuk: {} > {}", bodyLength, MaxPacketSize));
    std::size_t length = HeadSize + bodyLength + TailSize;
    return data.size() < length ? 0 : length;
}

void ZoPacketFramer::ReadFrame(ByteSpan frame) {
    std::uint16_t tail = ByteReader(frame.last(TailSize)).U16();
    ByteSpan body = frame.subspan(HeadSize, frame.size() - HeadSize - TailSize);
    // Errors are caught here and not in Feed, so that Feed steps over this frame and keeps the
    // bytes behind it.
    try {
        if (tail != EndMarker)
            throw DataError(fmt::format("Gecersiz sonek: 0x{:04X} (beklenen 0x{:04X})", tail, EndMarker));
        // A plain body has its first byte for certain, since FrameLength refuses a length of 0.
        ZoPacket packet = decoder_ ? decoder_(body) : ZoPacket(body[0], body.subspan(1));
        if (PacketParsed) PacketParsed(std::move(packet));
    } catch (const DataError& error) {
        if (ProtocolError) ProtocolError(error.what());
    }
}

}  // namespace ZoMobile
