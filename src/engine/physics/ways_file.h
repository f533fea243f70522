#pragma once

#include <cstdint>
#include <string_view>

/// The file of a NavigationMesh, little-endian. Tiles count from x = z = 0.
///
///   "WAYS", f32 side of a tile, u16 tiles across; then to the end, for each tile on which one can walk:
///     u16 x and z of the tile; f32 side and height of a cell, lowest and highest y, highest step
///     u16 count, and for each vertex u16 x, y and z in cells
///     u16 count, and for each polygon
///       u16 × Corners vertices, then u16 × Corners neighbours across the edges
///       u8 count, and f32 x, y and z of further vertices that follow the ground
///       u8 count, and for each triangle u8 × 3 vertices (corners first), u8 flags of the edges on the rim
namespace ZoMobile::WaysFile {

constexpr std::string_view Magic = "WAYS";
constexpr int Corners = 6;
/// In place of a vertex or a neighbour.
constexpr std::uint16_t None = 0xFFFF;
/// A neighbour with this bit is a side of the tile.
constexpr std::uint16_t TileSide = 0x8000;
/// Who walks, in metres.
constexpr float WalkerHeight = 1.8f, WalkerRadius = 0.4f;

}  // namespace ZoMobile::WaysFile
