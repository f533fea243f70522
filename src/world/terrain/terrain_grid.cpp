/*
 * Turns the vertices of ground meshes into a regular grid of heights and offers it to shaders as a
 * texture. Build goes over the meshes twice: first to check them and find the lowest corner, then
 * to put each vertex on its nearest grid point. HeightTexture and HeightRect belong together, as
 * the rectangle leads places to the texture's pixel centres.
 */
#include "world/terrain/terrain_grid.h"

#include <glm/gtc/packing.hpp>

#include "base/numbers.h"
#include "engine/physics/collider.h"

namespace ZoMobile {

namespace {

/// Those that are walked on, or else those that are drawn.
const std::vector<Vec3>* TerrainMesh(const MeshRenderer& ground) {
    if (const auto* collider = ground.Owner().Get<MeshCollider>(); collider && collider->Mesh())
        return &collider->Mesh()->Vertices();
    return ground.mesh && !ground.mesh->Packed() ? &ground.mesh->Data().vertices : nullptr;
}

// Compares the three axes only, so a shift of any length passes. NaN fails, as the test is
// negated.
bool OnlyMoved(const Mat4& toWorld) {
    for (int axis = 0; axis < 3; ++axis)
        if (!(glm::distance(toWorld[axis], Mat4(1)[axis]) <= 0.001f)) return false;
    return true;
}

}  // namespace

std::shared_ptr<const ZoTerrainGrid> ZoTerrainGrid::Build(std::span<const Ref<MeshRenderer>> grounds,
                                                          int cells, float mapSize) {
    // The height texture is cells + 1 pixels across, so cells itself has to stay below the limit.
    if (grounds.empty() || cells <= 1 || cells >= Texture::MostPixelsAcross) return nullptr;
    Vec2 corner(INFINITY);
    std::size_t vertexCount = 0;
    for (const auto& ground : grounds) {
        const auto* vertices = ground ? TerrainMesh(*ground) : nullptr;
        if (!vertices || !OnlyMoved(ground->Owner().ToWorld())) return nullptr;
        const Vec3 place = ground->Owner().Position();
        for (const Vec3& vertex : *vertices)
            corner = glm::min(corner, Vec2(place.x + vertex.x, place.z + vertex.z));
        vertexCount += vertices->size();
    }
    // The number of cells comes with a download; it must not decide alone how much is allocated.
    const std::size_t line = std::size_t(cells) + 1, points = line * line;
    // Each point needs a vertex of its own: 256 cells call for at least 257 * 257 = 66049.
    if (vertexCount < points) return nullptr;

    auto grid = std::make_shared<ZoTerrainGrid>();
    *grid = {cells, mapSize / float(cells), {corner.x, 0, corner.y}, std::vector<float>(points)};
    std::vector<bool> filled(points);
    for (const auto& ground : grounds) {
        const Vec3 place = ground->Owner().Position();
        for (const Vec3& vertex : *TerrainMesh(*ground)) {
            // With cells of 2, a vertex 5.9 from the corner lands on point 3. Where several land
            // on one point, the last one counts.
            const int i = RoundToInt((place.x + vertex.x - corner.x) / grid->CellSize),
                      j = RoundToInt((place.z + vertex.z - corner.y) / grid->CellSize);
            if (i < 0 || j < 0 || i > cells || j > cells) continue;
            grid->Heights[i + line * j] = place.y + vertex.y;
            filled[i + line * j] = true;
        }
    }
    return std::find(filled.begin(), filled.end(), false) == filled.end() ? grid : nullptr;
}

Ref<Texture> ZoTerrainGrid::HeightTexture(std::string name) const {
    ByteWriter pixels;
    for (float height : Heights) pixels.Put(glm::packHalf1x16(height));
    auto texture = Texture::Make(Cells + 1, Cells + 1, pixels.Release(), TextureFormat::Half);
    texture->name = std::move(name);
    texture->ReleasePixels();
    return texture;
}

// Point i has its pixel centre at (i + 0.5) / points. With 4 cells and a mapSize of 100, z is
// 0.008 and w is 0.1, so the far edge reads at 0.9, which is 4.5 / 5. mapSize must be the one
// given to Build.
Vec4 ZoTerrainGrid::HeightRect(float mapSize) const {
    const auto points = float(Cells + 1);
    return {Corner.x, Corner.z, float(Cells) / (points * mapSize), 0.5f / points};
}

}  // namespace ZoMobile
