#pragma once

#include <string>
#include <string_view>
#include <type_traits>

#include "base/bytes.h"

namespace ZoMobile {

/// Texts of a payload, behind a 16-bit length: Latin for names, game text (with the six Turkish letters
/// at their places of code page 1254) for what people write. The Short forms have an 8-bit length.
struct LatinText {
    std::string_view text;
};
struct GameText {
    std::string_view text;
};
struct ShortLatinText {
    std::string_view text;
};
struct ShortGameText {
    std::string_view text;
};

/// Game text that fills its field; zeros at its end are no part of it.
std::string ReadGameText(ByteSpan field);

/// The byte container of the game protocol: requests are written into it, replies are read from it.
/// Little-endian; the read position is its own. Reading past the end throws ShortRead.
class ZoByteBuffer {
public:
    explicit ZoByteBuffer(std::size_t reserve = 32) { storage_.reserve(reserve < 32 ? 32 : reserve); }
    explicit ZoByteBuffer(ByteSpan bytes) : storage_(bytes.begin(), bytes.end()) {}
    explicit ZoByteBuffer(Bytes&& bytes) : storage_(std::move(bytes)) {}

    /// A payload of these fields, in order: ZoByteBuffer::Of(std::uint8_t{3}, LatinText{name}).
    template <class... Fields>
    static ZoByteBuffer Of(const Fields&... fields) {
        ZoByteBuffer buffer;
        (buffer.Write(fields), ...);
        return buffer;
    }

    int ReadPos() const { return static_cast<int>(rpos_); }
    int WritePos() const { return Size(); }
    int Size() const { return static_cast<int>(storage_.size()); }
    int Remaining() const { return Size() - ReadPos(); }
    /// Back to the start, for the next reader of the same packet.
    void Rewind() { rpos_ = 0; }
    void Skip(int count) { Take(static_cast<std::size_t>(count)); }
    /// All bytes held, read ones included; valid until the next write.
    ByteSpan View() const { return storage_; }
    /// The unread bytes; the read position does not move.
    ByteSpan PeekRemaining() const { return ByteSpan(storage_).subspan(rpos_); }

    /// Length prefixes of the Zo strings from now on: one byte, or two (the default).
    void SByte() { wideLength_ = false; }
    void DByte() { wideLength_ = true; }

    template <class T>
        requires std::is_arithmetic_v<T>
    void Write(T value) {
        auto at = storage_.size();
        storage_.resize(at + sizeof(T));
        std::memcpy(storage_.data() + at, &value, sizeof(T));
    }
    template <class T>
        requires std::is_enum_v<T>
    void Write(T value) {
        Write(static_cast<std::underlying_type_t<T>>(value));
    }
    void Write(LatinText text);
    void Write(GameText text);
    void Write(ShortLatinText text);
    void Write(ShortGameText text);
    void Write(ByteSpan bytes) { Append(bytes); }
    void Append(ByteSpan bytes) { storage_.insert(storage_.end(), bytes.begin(), bytes.end()); }

    void WriteUInt8(std::uint8_t value) { Write(value); }
    void WriteInt8(std::int8_t value) { Write(value); }
    void WriteBool(bool value) { Write(value); }
    void WriteUInt16(std::uint16_t value) { Write(value); }
    void WriteInt16(std::int16_t value) { Write(value); }
    void WriteUInt32(std::uint32_t value) { Write(value); }
    void WriteInt32(std::int32_t value) { Write(value); }
    void WriteUInt64(std::uint64_t value) { Write(value); }
    void WriteInt64(std::int64_t value) { Write(value); }
    void WriteFloat(float value) { Write(value); }
    void WriteZoString(std::string_view text);
    void WriteZoText(std::string_view text);

    Bytes ReadBytes(int count);
    std::uint8_t ReadUInt8() { return Read<std::uint8_t>(); }
    std::int8_t ReadInt8() { return Read<std::int8_t>(); }
    std::uint16_t ReadUInt16() { return Read<std::uint16_t>(); }
    std::int16_t ReadInt16() { return Read<std::int16_t>(); }
    std::uint32_t ReadUInt32() { return Read<std::uint32_t>(); }
    std::int32_t ReadInt32() { return Read<std::int32_t>(); }
    std::uint64_t ReadUInt64() { return Read<std::uint64_t>(); }
    std::int64_t ReadInt64() { return Read<std::int64_t>(); }
    float ReadFloat() { return Read<float>(); }
    std::string ReadZoString();
    std::string ReadZoText();

private:
    template <class T>
    T Read() {
        T value;
        std::memcpy(&value, Take(sizeof(T)).data(), sizeof(T));
        return value;
    }
    ByteSpan Take(std::size_t count);
    void WriteEncoded(const std::string& bytes, bool wideLength);
    ByteSpan ReadEncoded();

    Bytes storage_;
    std::size_t rpos_ = 0;
    bool wideLength_ = true;
};

}  // namespace ZoMobile
