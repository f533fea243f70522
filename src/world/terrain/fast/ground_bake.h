#pragma once

#include "engine/draw/material.h"
#include "engine/draw/mesh.h"

namespace ZoMobile {

/// What the fast ground is made of. Both throw DataError with the reason why the classic ground must stay.
namespace GroundBake {

struct Vertex {
    Vec3 position;
    std::array<std::int8_t, 4> normal;
    /// Of each of the cell's two tiles: its low byte, then two more bits and its three flags. The first
    /// tile's two highest bits tell which corner of the cell this is.
    std::array<std::uint8_t, 4> tiles;
    Vec2 uv;
};
static_assert(sizeof(Vertex) == 28);

/// With each tile of the atlas as a slice of its own.
Ref<Material> CreateMaterial(const Material& classic, const Shader& shader);
/// Four vertices for each cell, which carry its tiles. `index` is the classic picture of tiles, one pixel for
/// each cell.
Ref<Mesh> CreateMesh(const Mesh& classic, const Texture& index, int validTiles);

}  // namespace GroundBake

}  // namespace ZoMobile
