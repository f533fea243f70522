/*
 * Bakes a cheaper form of the classic ground. CreateMaterial cuts the tile atlas into a texture
 * array with its own mip levels; CreateMesh writes four vertices for each cell, with the numbers
 * of its two tiles, their flags and the corner packed into bytes. CreateMesh relies on
 * CreateMaterial having accepted the same index picture, since it reads the pixels without a look
 * at their format or the picture's height. Input that fails a check throws DataError, and nothing
 * is returned.
 */
#include "world/terrain/fast/ground_bake.h"

#include <cstddef>

#include "base/numbers.h"
#include "engine/draw/texture_array.h"
#include "world/terrain/layers/material_swaps.h"

namespace ZoMobile {

namespace {

constexpr int TilesInARow = 16, MostLevels = 12, NoTile = 1023;
// Six indices go with four vertices, so 98304 indices stand for 65536 vertices, as many as 16 bits
// can number.
constexpr std::size_t MostShortIndices = 98304;

using Channel = PackedMeshData::Channel;
using Number = PackedMeshData::Number;
constexpr PackedMeshData::Field Layout[] = {
    {Channel::Place, Number::Float, 3, offsetof(GroundBake::Vertex, position)},
    {Channel::Normal, Number::SignedByte, 4, offsetof(GroundBake::Vertex, normal)},
    {Channel::Tint, Number::Byte, 4, offsetof(GroundBake::Vertex, tiles)},
    {Channel::Uv, Number::Float, 2, offsetof(GroundBake::Vertex, uv)}};

bool HasColors(const Ref<Texture>& picture) {
    return picture && picture->Readable() && picture->Format() == TextureFormat::Rgba8 &&
           picture->Slices() == 0;
}

/// The atlas counts its rows of tiles from the top.
Bytes Sliced(const Texture& atlas, int rows, int levels) {
    std::size_t width = std::size_t(atlas.Width() / TilesInARow), height = std::size_t(atlas.Height() / rows);
    Bytes pixels;
    pixels.reserve(atlas.Pixels().size() * 4 / 3);
    const std::size_t slices = std::size_t(rows) * TilesInARow;
    for (std::size_t slice = 0; slice < slices; ++slice)
        for (std::size_t y = 0; y < height; ++y) {
            // With 4 rows of tiles 64 pixels high, slice 18 is column 2 of the second row from the
            // top, whose lines begin at (4 - 1 - 1) * 64 = 128.
            const std::size_t line = (rows - 1 - slice / TilesInARow) * height + y;
            const std::uint8_t* from =
                &atlas.Pixels()[(line * TilesInARow + slice % TilesInARow) * width * 4];
            pixels.insert(pixels.end(), from, from + width * 4);
        }
    std::size_t finer = 0;
    for (int level = 1; level < levels; ++level, width /= 2, height /= 2) {
        const std::size_t start = pixels.size(), line = width * 4;
        // A level takes a quarter of the finer one's bytes. The buffer must grow before the
        // pointers below are taken, as growing may move the pixels.
        pixels.resize(start + (start - finer) / 4);
        std::uint8_t* to = &pixels[start];
        // Takes two lines at a time through all slices of the finer level. CreateMaterial picks
        // the number of levels so that the height is even here, and thus no pair of lines spans
        // two tiles. The 2 rounds the mean: 10, 10, 11, 11 sum to 42 and give 11.
        for (const std::uint8_t *row = &pixels[finer], *end = to; row < end; row += 2 * line)
            for (std::size_t x = 0; x < line; x += 8)
                for (const std::uint8_t* at = row + x; at < row + x + 4; ++at)
                    *to++ = std::uint8_t((at[0] + at[4] + at[line] + at[line + 4] + 2) / 4);
        finer = start;
    }
    return pixels;
}

void Require(bool holds) {
    if (!holds) throw DataError("zemin ağı hücre düzenine uymuyor");
}

/// The cell of each triangle, and its corners. Reading a model reorders them, so the two of a cell are
/// brought together again.
std::vector<std::pair<int, const std::uint32_t*>> TrianglesByCell(const std::vector<std::uint32_t>& indices,
                                                                  const std::vector<glm::ivec2>& points,
                                                                  int cells) {
    std::vector<std::pair<int, const std::uint32_t*>> triangles;
    for (std::size_t i = 0; i < indices.size(); i += 3) {
        const std::uint32_t* corners = &indices[i];
        // The least x and the least y together name the cell, even where no corner lies on that
        // point: (4, 5), (4, 6) and (3, 6) belong to cell (3, 5).
        const glm::ivec2 cell =
            glm::min(points[corners[0]], glm::min(points[corners[1]], points[corners[2]]));
        Require(cell.x >= 0 && cell.y >= 0 && cell.x < cells && cell.y < cells);
        triangles.emplace_back(cell.x + cells * cell.y, corners);
    }
    // Orders by cell, then by place in the index list. The pointers lead into `indices`, which
    // must outlive the result.
    std::sort(triangles.begin(), triangles.end());
    return triangles;
}

}  // namespace

Ref<Material> GroundBake::CreateMaterial(const Material& classic, const Shader& shader) {
    const auto atlas = classic.Picture("_Tiles"), index = classic.Picture("_TileIndex");
    const int rows = RoundToInt(classic.Number("_TileRows")), cells = RoundToInt(classic.Number("_Cells"));
    if (!HasColors(atlas) || !HasColors(index) || rows <= 0 || atlas->Width() % TilesInARow != 0 ||
        atlas->Height() % rows != 0 || index->Width() != cells || index->Height() != cells)
        throw DataError("atlas ya da indeks dokusu beklenen düzende değil");
    const int width = atlas->Width() / TilesInARow, height = atlas->Height() / rows,
              slices = rows * TilesInARow;
    const float mipLimit = classic.Number("_TileMipLimit");
    // Each further level needs both sides to halve evenly. A tile of 96 by 64 with a limit of 6
    // starts at 7 levels and drops to 6, since 96 divides by 32 but not by 64. The loop ends at
    // one level at the latest.
    int levels = Clamp(RoundToInt(mipLimit), 0, MostLevels - 1) + 1;
    while ((width | height) % (1 << (levels - 1)) != 0) --levels;
    if (slices > TextureArray::MostSlices) throw DataError("doku dizisi dilim sınırı yetmiyor");

    const Ref<Texture> array =
        MakeAsset<TextureArray>(width, height, slices, Sliced(*atlas, rows, levels), levels);
    array->name = atlas->name + " (Fast)";
    auto material = DerivedMaterial(
        classic, shader, classic.name + " (Fast)",
        {"_TileIndex", "_LightMap", "_Cells", "_ValidTileCount", "_SeamBlend", "_Ambient", "_SunStrength"});
    material->Set("_TileArray", array);
    material->Set("_TileMipLimit", std::min(mipLimit, float(levels - 1)));
    material->Set("_TilePixels", Vec4(width, height, 0, 0));
    return material;
}

Ref<Mesh> GroundBake::CreateMesh(const Mesh& classic, const Texture& index, int validTiles) {
    if (classic.Packed() || classic.Parts().size() != 1) throw DataError("zemin ağı okunamıyor");
    const MeshData& from = classic.Data();
    if (from.normals.size() != from.vertices.size() || from.uvs.size() != from.vertices.size() ||
        from.indices.size() % 6 != 0)
        throw DataError("zemin ağı beklenen düzende değil");
    const int cells = index.Width();
    std::vector<glm::ivec2> points;
    for (const Vec2& uv : from.uvs)
        points.emplace_back(RoundToInt(uv.x * float(cells)), RoundToInt(uv.y * float(cells)));
    const auto triangles = TrianglesByCell(from.indices, points, cells);

    PackedMeshData baked{.layout = Layout,
                         .stride = sizeof(Vertex),
                         .shortIndices = from.indices.size() < MostShortIndices,
                         .parts = {{0, std::uint32_t(from.indices.size())}},
                         .box = classic.Box()};
    baked.vertices.resize(triangles.size() * 2 * sizeof(Vertex));
    ByteWriter indices;
    for (std::size_t quad = 0; quad < triangles.size() / 2; ++quad) {
        const int cell = triangles[2 * quad].first;
        const std::uint8_t* texel = &index.Pixels()[std::size_t(cell) * 4];
        // There are two bits for the high part of a tile's number, and validTiles may not pass
        // 1023, so that NoTile never stands for a valid tile.
        Require(texel[2] >> 3 <= 3 && validTiles <= NoTile);
        int second = texel[1] + 256 * (texel[3] >> 3);
        if (second >= validTiles) second = NoTile;
        unsigned written = 0;
        for (std::size_t i = 0; i < 6; ++i) {
            const std::uint32_t source = triangles[2 * quad + i / 3].second[i % 3];
            const int x = points[source].x - cell % cells, z = points[source].y - cell / cells;
            Require(x >= 0 && x <= 1 && z >= 0 && z <= 1);
            const int corner = x + 2 * z;
            const std::size_t number = 4 * quad + std::size_t(corner);
            baked.shortIndices ? indices.Put(std::uint16_t(number)) : indices.Put(std::uint32_t(number));
            // The two triangles share corners: a vertex is written at its first use only, while
            // each use gets its index, in the order of the triangle's corners.
            if (written >> corner & 1) continue;
            written |= 1u << corner;
            // With 13 in texel[2] and corner 3, the second byte is 1 | 5 << 2 | 3 << 6 = 213: the
            // first tile's high bits, its three flags and the corner.
            Vertex vertex{from.vertices[source],
                          {},
                          {texel[0], std::uint8_t(texel[2] >> 3 | (texel[2] & 7) << 2 | corner << 6),
                           std::uint8_t(second), std::uint8_t(second >> 8 | (texel[3] & 7) << 2)},
                          from.uvs[source]};
            for (int axis = 0; axis < 3; ++axis)
                vertex.normal[axis] =
                    std::int8_t(RoundToInt(Clamp(from.normals[source][axis], -1.0f, 1.0f) * 127));
            std::memcpy(&baked.vertices[number * sizeof vertex], &vertex, sizeof vertex);
        }
        // Both triangles together must have touched all four corners, or a vertex would stay
        // unwritten.
        Require(written == 0xF);
    }
    baked.indices = indices.Release();
    auto mesh = MakeAsset<Mesh>(std::move(baked));
    mesh->name = classic.name + " (Fast)";
    return mesh;
}

}  // namespace ZoMobile
