#pragma once

#include <memory>
#include <span>

#include "engine/draw/renderers/mesh_renderer.h"

namespace ZoMobile {

/// The heights of a square map at the corners of its cells, as its ground meshes have them.
struct ZoTerrainGrid {
    int Cells = 0;
    float CellSize = 0;
    Vec3 Corner{0};
    std::vector<float> Heights;  ///< rows along x, one more than cells each way

    /// None when a mesh cannot be read, is turned or scaled, or a point has no vertex.
    static std::shared_ptr<const ZoTerrainGrid> Build(std::span<const Ref<MeshRenderer>> grounds, int cells,
                                                      float mapSize);

    float At(int i, int j) const { return Heights[std::size_t(i) + std::size_t(Cells + 1) * j]; }

    /// For shaders, which read it at (place - rect.xy) * rect.z + rect.w.
    Ref<Texture> HeightTexture(std::string name) const;
    Vec4 HeightRect(float mapSize) const;
};

}  // namespace ZoMobile
