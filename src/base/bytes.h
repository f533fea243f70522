/*
 * Reads and writes numbers in raw bytes at any alignment. ByteReader walks a view it does not own;
 * its reads go through Take and Need, so a failed check throws before the position moves.
 * ByteWriter owns a growing buffer. memcpy keeps the machine's byte order, so the little-endian
 * format rests on a little-endian machine.
 */
#pragma once

#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/errors.h"

namespace ZoMobile {

using Bytes = std::vector<std::uint8_t>;
using ByteSpan = std::span<const std::uint8_t>;

// Both conversions share the memory they are given, which must outlive the view.
inline ByteSpan AsBytes(std::string_view text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}
inline std::string_view AsText(ByteSpan bytes) {
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

/// The little-endian value at this place; ShortRead when it does not lie inside the data.
template <class T>
    requires std::is_arithmetic_v<T>
T ReadAt(ByteSpan data, std::size_t offset) {
    // Compared by subtraction, because offset + sizeof(T) could overflow. Four bytes at offset 4
    // of 6 find only 2 left and throw.
    if (offset > data.size() || data.size() - offset < sizeof(T))
        throw ShortRead("no value at byte " + std::to_string(offset) + " of " + std::to_string(data.size()));
    T value;
    std::memcpy(&value, data.data() + offset, sizeof(T));
    return value;
}

/// Reads little-endian data from outside. Every step is checked; reading past the end throws ShortRead
/// and leaves the position where it was.
class ByteReader {
public:
    explicit ByteReader(ByteSpan data) : data_(data) {}

    template <class T>
        requires std::is_arithmetic_v<T>
    T Read() {
        static_assert(std::endian::native == std::endian::little);
        T value;
        std::memcpy(&value, Take(sizeof(T)).data(), sizeof(T));
        return value;
    }
    std::uint8_t U8() { return Read<std::uint8_t>(); }
    std::int8_t I8() { return Read<std::int8_t>(); }
    std::uint16_t U16() { return Read<std::uint16_t>(); }
    std::int16_t I16() { return Read<std::int16_t>(); }
    std::uint32_t U32() { return Read<std::uint32_t>(); }
    std::int32_t I32() { return Read<std::int32_t>(); }
    std::uint64_t U64() { return Read<std::uint64_t>(); }
    std::int64_t I64() { return Read<std::int64_t>(); }
    float F32() { return Read<float>(); }

    // The result points into the source data and stays valid only as long as that does.
    ByteSpan Take(std::size_t count) {
        Need(count);
        ByteSpan taken = data_.subspan(position_, count);
        position_ += count;
        return taken;
    }
    void Skip(std::size_t count) { Take(count); }

    /// A count from outside, refused when so many records of that size cannot follow any more.
    /// Call it before anything is allocated for them.
    std::size_t Count(std::uint64_t count, std::size_t smallestRecord) const {
        // Dividing avoids an overflow in count times size: 10 bytes left hold at most two records
        // of 4, so 3 is refused. A size of 0 counts as 1.
        if (count > Remaining() / (smallestRecord ? smallestRecord : 1))
            throw DataError("a count of " + std::to_string(count) + " does not fit into the data");
        return static_cast<std::size_t>(count);
    }

    std::size_t Position() const { return position_; }
    void Seek(std::size_t position) {
        // The end itself is allowed. The position must not pass the size, or Remaining would wrap
        // round to a huge number.
        if (position > data_.size()) throw ShortRead("position beyond the end of the data");
        position_ = position;
    }
    std::size_t Remaining() const { return data_.size() - position_; }
    bool AtEnd() const { return position_ == data_.size(); }

private:
    void Need(std::size_t count) const {
        if (count > Remaining())
            throw ShortRead(std::to_string(count) + " bytes asked, " + std::to_string(Remaining()) + " left");
    }

    ByteSpan data_;
    std::size_t position_ = 0;
};

/// Appends little-endian data.
class ByteWriter {
public:
    template <class T>
        requires std::is_arithmetic_v<T>
    ByteWriter& Put(T value) {
        auto at = data_.size();
        data_.resize(at + sizeof(T));
        std::memcpy(data_.data() + at, &value, sizeof(T));
        return *this;
    }
    ByteWriter& Append(ByteSpan bytes) {
        // The bytes must not be a view of this writer's own data, as growing may move the buffer
        // under them.
        data_.insert(data_.end(), bytes.begin(), bytes.end());
        return *this;
    }
    const Bytes& Data() const { return data_; }
    // Hands over the buffer and leaves the writer empty.
    Bytes Release() { return std::move(data_); }

private:
    Bytes data_;
};

}  // namespace ZoMobile
