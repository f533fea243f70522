/*
 * Reads the number lists of a glTF model out of its raw buffers. Vectors and Whole look up an
 * accessor and let Walk cut its bytes into values, which Number or WholeNumber then decode. Walk
 * gets its bytes from BytesOf, and ItemOf checks the indices on the way; what does not fit ends in
 * a DataError.
 */
#pragma once

#include <tiny_gltf.h>

#include "base/bytes.h"
#include "base/errors.h"
#include "base/vectors.h"

// Included by sources that read glTF files only.

namespace ZoMobile {
inline namespace Engine {

// Also catches -1, with which tinygltf marks a reference that the file does not give.
template <class T>
const T& ItemOf(const std::vector<T>& list, int index, const char* what) {
    if (index < 0 || std::size_t(index) >= list.size())
        throw DataError(std::string("a model refers to a missing ") + what);
    return list[std::size_t(index)];
}

/// The numbers of a glTF file. Every step is checked against the bytes that are there.
class GltfLists {
public:
    // Keeps a reference, so the model must outlive this object and the spans that BytesOf returns.
    explicit GltfLists(const tinygltf::Model& file) : file_(file) {}

    ByteSpan BytesOf(int viewIndex) const {
        const tinygltf::BufferView& view = ItemOf(file_.bufferViews, viewIndex, "buffer view");
        const ByteSpan buffer = ItemOf(file_.buffers, view.buffer, "buffer").data;
        // Compared by subtraction, as offset plus length could overflow. In a buffer of 100 bytes,
        // offset 90 leaves 10, so a length of 20 is refused; the first test keeps the difference
        // from going below zero.
        if (view.byteOffset > buffer.size() || view.byteLength > buffer.size() - view.byteOffset)
            throw DataError("a model's buffer is too short");
        return buffer.subspan(view.byteOffset, view.byteLength);
    }

    /// Calls `take` with the bytes of each value.
    template <class Take>
    void Walk(const tinygltf::Accessor& accessor, Take take) const {
        if (accessor.sparse.isSparse) throw DataError("a model with sparse data");
        const ByteSpan bytes = BytesOf(accessor.bufferView);
        const int single = tinygltf::GetComponentSizeInBytes(std::uint32_t(accessor.componentType));
        const int parts = tinygltf::GetNumComponentsInType(std::uint32_t(accessor.type));
        // The view's index needs no check here, since BytesOf has just made it. ByteStride gives
        // -1 for a stride that it finds invalid, which the next test refuses.
        const int stride = accessor.ByteStride(file_.bufferViews[std::size_t(accessor.bufferView)]);
        if (single <= 0 || parts <= 0 || stride < single * parts)
            throw DataError("a model with unknown data");
        const std::size_t size = std::size_t(single) * std::size_t(parts);
        // The last value needs its own size but no full stride: three values of 12 bytes at a
        // stride of 16 take 2 * 16 + 12 = 44 bytes. Limiting the count first keeps the product
        // small, and a count of 0 skips the sum, where count - 1 would wrap round.
        if (accessor.byteOffset > bytes.size() || accessor.count > bytes.size() ||
            (accessor.count > 0 &&
             (accessor.count - 1) * std::size_t(stride) + size > bytes.size() - accessor.byteOffset))
            throw DataError("a model's data reaches beyond its buffer");
        for (std::size_t i = 0; i < accessor.count; ++i)
            take(bytes.subspan(accessor.byteOffset + i * std::size_t(stride), size));
    }

    // Reads one number and moves the reader past it, so repeated calls give the parts of a value
    // in turn. Normalized integers become shares of their greatest value.
    static float Number(ByteReader& in, const tinygltf::Accessor& accessor) {
        const bool share = accessor.normalized;
        switch (accessor.componentType) {
            case TINYGLTF_COMPONENT_TYPE_FLOAT:
                return in.F32();
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
                return float(in.U8()) / (share ? 255.0f : 1.0f);
            case TINYGLTF_COMPONENT_TYPE_BYTE:
                // The lowest byte, -128, would give about -1.008 as a share, so it is held at -1.
                return std::max(float(in.I8()) / (share ? 127.0f : 1.0f), share ? -1.0f : -128.0f);
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
                return float(in.U16()) / (share ? 65535.0f : 1.0f);
            case TINYGLTF_COMPONENT_TYPE_SHORT:
                return std::max(float(in.I16()) / (share ? 32767.0f : 1.0f), share ? -1.0f : -32768.0f);
            default:
                throw DataError("a model with numbers of an unknown kind");
        }
    }

    /// Values of up to four numbers; what a value lacks is taken from `rest`.
    std::vector<Vec4> Vectors(int accessorIndex, Vec4 rest = Vec4(0)) const {
        const tinygltf::Accessor& accessor = ItemOf(file_.accessors, accessorIndex, "list");
        const int parts = std::min(tinygltf::GetNumComponentsInType(std::uint32_t(accessor.type)), 4);
        std::vector<Vec4> values;
        Walk(accessor, [&](ByteSpan bytes) {
            ByteReader in(bytes);
            Vec4 value = rest;
            // A value of three numbers with a `rest` of (0, 0, 0, 1) ends up with 1 as its fourth.
            // Of a matrix the first four numbers are taken.
            for (int i = 0; i < parts; ++i) value[i] = Number(in, accessor);
            values.push_back(value);
        });
        return values;
    }

    // Gives all numbers in one flat list: ten values of four parts each become 40 entries, and the
    // caller has to group them.
    std::vector<std::uint32_t> Whole(int accessorIndex) const {
        const tinygltf::Accessor& accessor = ItemOf(file_.accessors, accessorIndex, "list");
        std::vector<std::uint32_t> values;
        Walk(accessor, [&](ByteSpan bytes) {
            ByteReader in(bytes);
            while (!in.AtEnd()) values.push_back(WholeNumber(in, accessor.componentType));
        });
        return values;
    }
    // Takes the unsigned types alone; signed and floating numbers are refused rather than
    // converted.
    static std::uint32_t WholeNumber(ByteReader& in, int type) {
        switch (type) {
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
                return in.U8();
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
                return in.U16();
            case TINYGLTF_COMPONENT_TYPE_UNSIGNED_INT:
                return in.U32();
            default:
                throw DataError("a model with indices of an unknown kind");
        }
    }

private:
    const tinygltf::Model& file_;
};

}  // namespace Engine
}  // namespace ZoMobile
