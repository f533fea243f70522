/*
 * Moves texts and raw bytes in and out of a payload. Reads go through Take, which checks the
 * bounds before it advances rpos_; texts are encoded first and then written behind their length.
 * The Zo strings take the width of that length from wideLength_, so reader and writer must have
 * chosen the same one.
 */
#include "net/byte_buffer.h"

#include <fmt/core.h>

#include "base/text.h"

namespace ZoMobile {

ByteSpan ZoByteBuffer::Take(std::size_t count) {
    // Comparing with what is left avoids a sum that could wrap. A negative count arrives here as a
    // huge one and throws too, with the position unmoved.
    std::size_t left = storage_.size() - rpos_;
    if (count > left)
        throw ShortRead(
            fmt::format("ZoByteBuffer: {} bayt okunmak istendi ama yalniz {} bayt kaldi (rpos={}, size={}).",
                        static_cast<std::int64_t>(count), left, rpos_, storage_.size()));
    // A view into storage_, good only until the next write; ReadBytes copies it for callers who
    // keep the bytes.
    ByteSpan taken = ByteSpan(storage_).subspan(rpos_, count);
    rpos_ += count;
    return taken;
}

Bytes ZoByteBuffer::ReadBytes(int count) {
    ByteSpan taken = Take(static_cast<std::size_t>(count));
    return Bytes(taken.begin(), taken.end());
}

// The length counts encoded bytes, not characters: 300 bytes behind an 8-bit length are cut to
// 255.
void ZoByteBuffer::WriteEncoded(const std::string& bytes, bool wideLength) {
    // A text longer than its length can tell is cut, so that what follows stays readable.
    std::string_view fitting = std::string_view(bytes).substr(0, wideLength ? 0xFFFF : 0xFF);
    if (wideLength)
        Write(static_cast<std::uint16_t>(fitting.size()));
    else
        Write(static_cast<std::uint8_t>(fitting.size()));
    Append(AsBytes(fitting));
}

void ZoByteBuffer::Write(LatinText text) { WriteEncoded(LatinFromText(text.text), true); }
void ZoByteBuffer::Write(GameText text) { WriteEncoded(TurkishFromText(text.text), true); }
void ZoByteBuffer::Write(ShortLatinText text) { WriteEncoded(LatinFromText(text.text), false); }
void ZoByteBuffer::Write(ShortGameText text) { WriteEncoded(TurkishFromText(text.text), false); }
void ZoByteBuffer::WriteZoString(std::string_view text) { WriteEncoded(LatinFromText(text), wideLength_); }
void ZoByteBuffer::WriteZoText(std::string_view text) { WriteEncoded(TurkishFromText(text), wideLength_); }

ByteSpan ZoByteBuffer::ReadEncoded() {
    std::size_t length = wideLength_ ? ReadUInt16() : ReadUInt8();
    return Take(length);
}

std::string ZoByteBuffer::ReadZoString() { return TextFromLatin(AsText(ReadEncoded())); }

std::string ZoByteBuffer::ReadZoText() { return ReadGameText(ReadEncoded()); }

std::string ReadGameText(ByteSpan field) {
    // Only zeros at the end go; one between other bytes stays in the text.
    std::string_view bytes = AsText(field);
    while (bytes.ends_with('\0')) bytes.remove_suffix(1);
    return TextFromTurkish(bytes);
}

}  // namespace ZoMobile
