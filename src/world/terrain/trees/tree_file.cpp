/*
 * Checks a file of packed trees and turns its entries into meshes. Open must accept the file
 * first: it proves that the table lies within the data, which Read takes for granted. Read then
 * decodes one entry and copies the vertices and indices it points to. Damage met on the way,
 * whether a bad count or a range outside the file, ends as an empty result and not as an exception
 * for the caller.
 */
#include "world/terrain/trees/tree_file.h"

#include <cstddef>

namespace ZoMobile {

namespace {

using Channel = PackedMeshData::Channel;
using Number = PackedMeshData::Number;
constexpr PackedMeshData::Field Layout[] = {
    {Channel::Place, Number::Float, 3, offsetof(TreeFile::Vertex, position)},
    {Channel::Normal, Number::SignedByte, 4, offsetof(TreeFile::Vertex, normal)},
    {Channel::Uv, Number::Half, 2, offsetof(TreeFile::Vertex, uv)},
    {Channel::Second, Number::Byte, 4, offsetof(TreeFile::Vertex, data)},
    {Channel::Third, Number::Half, 4, offsetof(TreeFile::Vertex, pivot)}};

// Braces evaluate from left to right, which the order of the reads relies on. Corners 2 and 10
// become centre 6 and extent 4.
Bounds ReadBox(ByteReader& in) {
    const Vec3 low{in.F32(), in.F32(), in.F32()}, high{in.F32(), in.F32(), in.F32()};
    return {(low + high) / 2.0f, (high - low) / 2.0f};
}

Bytes Cut(ByteSpan file, std::int64_t offset, std::int64_t size) {
    if (offset < 0 || offset + size > std::int64_t(file.size()))
        throw DataError("data beyond the end of the file");
    return {file.begin() + offset, file.begin() + offset + size};
}

/// How many bytes the entries name, but for those that cannot lie within the file.
std::int64_t Claimed(ByteSpan file, int entries) {
    // One entry begins with 4 bytes of kind and place, two boxes of 24 and a height of 4.
    constexpr std::size_t VertexCount = 56;  // the counts of indices follow
    std::int64_t claimed = 0;
    for (int entry = 0; entry < entries; ++entry) {
        ByteReader in(file);
        in.Seek(TreeFile::HeaderSize + TreeFile::EntrySize * std::size_t(entry) + VertexCount);
        // Read as unsigned, so that a negative count becomes a huge one and cannot lower the sum.
        std::int64_t size = in.U32() * std::int64_t{sizeof(TreeFile::Vertex)};
        for (int part = 0; part < TreeFile::Parts; ++part) size += in.U32() * std::int64_t{2};
        if (size <= std::int64_t(file.size())) claimed += size;
    }
    return claimed;
}

}  // namespace

std::optional<int> TreeFile::Open(ByteSpan file) {
    if (file.size() < HeaderSize || !AsText(file).starts_with(Magic) ||
        ReadAt<std::uint16_t>(file, 4) != Version)
        return std::nullopt;
    const std::uint16_t count = ReadAt<std::uint16_t>(file, 8);
    if (count == 0 || file.size() < HeaderSize + EntrySize * count) return std::nullopt;
    // Entries may share their data, but each gets a copy: a few megabytes could ask for all memory.
    constexpr std::int64_t MostCopies = 8;
    // A file of 5 MB may thus ask for 40 MB of copies.
    if (Claimed(file, count) > MostCopies * std::int64_t(file.size())) return std::nullopt;
    return count;
}

std::optional<TreeFile::SubCell> TreeFile::Read(ByteSpan file, int entry) try {
    ByteReader in(file);
    in.Seek(HeaderSize + EntrySize * std::size_t(entry));
    SubCell cell;
    cell.bark = in.U8() == BarkKind;
    const int x = in.U8(), z = in.U8(), step = ReadAt<std::uint16_t>(file, 10);
    in.Skip(1);
    cell.origin = Vec3(x * step, 0, z * step);
    PackedMeshData data{.layout = Layout, .stride = sizeof(Vertex), .box = ReadBox(in)};
    // The file gives the box in map coordinates, while vertices count from the cell's origin. The
    // pivots stay as they are.
    data.box.center -= cell.origin;
    cell.pivots = ReadBox(in);
    cell.height = in.F32();
    const std::int64_t vertices = in.I32();
    std::int64_t indices = 0;
    for (int part = 0; part < Parts; ++part) {
        const std::int32_t count = in.I32();
        if (count < 0) return std::nullopt;
        // Parts lie one after another: counts of 300, 120 and 40 start at 0, 300 and 420.
        data.parts.push_back({std::uint32_t(indices), std::uint32_t(count)});
        indices += count;
    }
    if (vertices < 1 || vertices > MostVertices || indices < 1) return std::nullopt;
    data.vertices = Cut(file, in.I32(), vertices * std::int64_t{sizeof(Vertex)});
    data.indices = Cut(file, in.I32(), indices * 2);
    cell.mesh = MakeAsset<Mesh>(std::move(data));
    cell.mesh->name =
        "ZoTrees_" + std::to_string(x) + "_" + std::to_string(z) + (cell.bark ? "_bark" : "_leaf");
    return cell;
} catch (const DataError&) {
    return std::nullopt;
}

}  // namespace ZoMobile
