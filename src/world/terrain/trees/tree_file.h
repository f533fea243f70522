#pragma once

#include <optional>

#include "engine/draw/mesh.h"

namespace ZoMobile {

/// The trees of one square of a map, ready for the graphics card: "ZOTR", a table of sub-cells, and their
/// vertices and indices. Bark and leaves are sub-cells of their own; each has three parts, of which farther
/// ones draw fewer.
namespace TreeFile {

constexpr std::string_view Magic = "ZOTR";
constexpr std::uint16_t Version = 1;
constexpr std::size_t HeaderSize = 16, EntrySize = 80;
constexpr std::uint8_t BarkKind = 1;
constexpr int Parts = 3, MostVertices = 0xFFFF;

struct Vertex {
    Vec3 position;  ///< from the sub-cell's origin
    std::array<std::int8_t, 4> normal;
    std::array<std::uint16_t, 2> uv;  ///< 16-bit floats, like the pivot
    std::array<std::uint8_t, 4> data;
    std::array<std::uint16_t, 4> pivot;
};
static_assert(sizeof(Vertex) == 32);

struct SubCell {
    Ref<Mesh> mesh;
    Vec3 origin{0};
    Bounds pivots;  ///< around the feet of its trees, in the world
    float height = 0;
    bool bark = false;
};

/// The number of its entries; nothing for a file that is none of these.
std::optional<int> Open(ByteSpan file);
/// Of a file that opened; nothing for a damaged entry.
std::optional<SubCell> Read(ByteSpan file, int entry);

}  // namespace TreeFile

}  // namespace ZoMobile
