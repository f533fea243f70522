/*
 * Turns the raw bytes of a glTF file into vectors, matrices and whole numbers. Each list is read
 * through Walk, which finds its bytes with BytesOf, checks that the values fit in them and hands
 * them on one by one. The readers add what they make to a common total by Count, which stops a
 * file that grows too large. Anything that does not fit ends in a DataError.
 */
#include "engine/draw/models/gltf_lists.h"

#include <tiny_gltf.h>

#include <algorithm>

namespace ZoMobile {
inline namespace Engine {

namespace {

/// Calls `take` with the bytes of each value.
template <class Take>
void Walk(const tinygltf::Model& file, const tinygltf::Accessor& accessor, Take take) {
    if (accessor.sparse.isSparse) throw DataError("a model with sparse data");
    // This also checks the view's index, so it must come before the view is looked up directly for
    // the stride.
    const ByteSpan bytes = GltfLists(file).BytesOf(accessor.bufferView);
    const int single = tinygltf::GetComponentSizeInBytes(std::uint32_t(accessor.componentType));
    const int parts = tinygltf::GetNumComponentsInType(std::uint32_t(accessor.type));
    const int stride = accessor.ByteStride(file.bufferViews[std::size_t(accessor.bufferView)]);
    // The library answers -1 for sizes and strides it cannot tell, and that is caught here as
    // well.
    if (single <= 0 || parts <= 0 || stride < single * parts) throw DataError("a model with unknown data");
    const std::size_t size = std::size_t(single) * std::size_t(parts);
    // The last value needs no padding after it: three values of 12 bytes, 16 apart, take 2 * 16 +
    // 12 = 44 bytes. The offset is checked first so that the subtraction cannot wrap, and the
    // count so that a huge one is not multiplied.
    if (accessor.byteOffset > bytes.size() || accessor.count > bytes.size() ||
        (accessor.count > 0 &&
         (accessor.count - 1) * std::size_t(stride) + size > bytes.size() - accessor.byteOffset))
        throw DataError("a model's data reaches beyond its buffer");
    for (std::size_t i = 0; i < accessor.count; ++i)
        take(bytes.subspan(accessor.byteOffset + i * std::size_t(stride), size));
}

float Number(ByteReader& in, const tinygltf::Accessor& accessor) {
    const bool share = accessor.normalized;
    switch (accessor.componentType) {
        case TINYGLTF_COMPONENT_TYPE_FLOAT:
            return in.F32();
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_BYTE:
            return float(in.U8()) / (share ? 255.0f : 1.0f);
        case TINYGLTF_COMPONENT_TYPE_BYTE:
            // Signed bytes reach one farther down than up: -128 / 127 is a little below -1 and is
            // raised to it. Without `share` the bound changes nothing.
            return std::max(float(in.I8()) / (share ? 127.0f : 1.0f), share ? -1.0f : -128.0f);
        case TINYGLTF_COMPONENT_TYPE_UNSIGNED_SHORT:
            return float(in.U16()) / (share ? 65535.0f : 1.0f);
        case TINYGLTF_COMPONENT_TYPE_SHORT:
            return std::max(float(in.I16()) / (share ? 32767.0f : 1.0f), share ? -1.0f : -32768.0f);
        default:
            throw DataError("a model with numbers of an unknown kind");
    }
}

std::uint32_t WholeNumber(ByteReader& in, int type) {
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

}  // namespace

void GltfLists::Count(std::size_t numbers) const {
    // A file of 100,000 bytes may make 1,048,576 + 6,400,000 = 7,448,576 numbers; from 1,032,192
    // bytes on, the fixed limit of 67,108,864 holds. The total runs on over all lists read through
    // this object.
    constexpr std::size_t Always = 1 << 20, ForAByte = 64, Most = 64 << 20;
    if ((counted_ += numbers) > std::min(Always + ForAByte * fileBytes, Most))
        throw DataError("a model that unfolds too far");
}

ByteSpan GltfLists::BytesOf(int viewIndex) const {
    const tinygltf::BufferView& view = ItemOf(file_.bufferViews, viewIndex, "buffer view");
    const ByteSpan buffer = ItemOf(file_.buffers, view.buffer, "buffer").data;
    // Compared in two steps, since the sum of offset and length could wrap. The result points into
    // the file's buffer and must not outlive it.
    if (view.byteOffset > buffer.size() || view.byteLength > buffer.size() - view.byteOffset)
        throw DataError("a model's buffer is too short");
    return buffer.subspan(view.byteOffset, view.byteLength);
}

std::vector<Vec4> GltfLists::Vectors(int list, Vec4 rest) const {
    const tinygltf::Accessor& accessor = ItemOf(file_.accessors, list, "list");
    const int parts = std::min(tinygltf::GetNumComponentsInType(std::uint32_t(accessor.type)), 4);
    std::vector<Vec4> values;
    Walk(file_, accessor, [&](ByteSpan bytes) {
        ByteReader in(bytes);
        // Four are counted even for shorter values, as a whole Vec4 is stored. A value of three
        // numbers keeps the fourth of `rest`.
        Count(4);
        Vec4 value = rest;
        for (int i = 0; i < parts; ++i) value[i] = Number(in, accessor);
        values.push_back(value);
    });
    return values;
}

std::vector<Mat4> GltfLists::Matrices(int list) const {
    std::vector<Mat4> values;
    Walk(file_, ItemOf(file_.accessors, list, "list"), [&](ByteSpan bytes) {
        ByteReader in(bytes);
        Count(16);
        Mat4& value = values.emplace_back();
        // glTF stores matrices column by column, as they are indexed here: number 13 goes to
        // column 3, row 1.
        for (int i = 0; i < 16; ++i) value[i / 4][i % 4] = in.F32();
    });
    return values;
}

std::vector<std::uint32_t> GltfLists::Whole(int list) const {
    const tinygltf::Accessor& accessor = ItemOf(file_.accessors, list, "list");
    std::vector<std::uint32_t> values;
    Walk(file_, accessor, [&](ByteSpan bytes) {
        ByteReader in(bytes);
        // A value may hold several numbers, and they are strung together: ten values of four give
        // forty entries.
        for (; !in.AtEnd(); Count(1)) values.push_back(WholeNumber(in, accessor.componentType));
    });
    return values;
}
}  // namespace Engine
}  // namespace ZoMobile
