/*
 * Turns the bytes of a ways file into a Detour mesh of walkable polygons and answers two questions
 * on it: the nearest point one can stand on, and the way between two points. Read builds the tiles
 * one after another with a TileReader, which checks the indices and then lends its arrays to
 * Detour, and at last opens the query on the finished mesh. Both questions go through Tiles::Snap,
 * which ties a point to a polygon. Searches write into the query's own node pool although the
 * methods are const, so one Tiles serves one search at a time.
 */
#include "engine/physics/navigation.h"

#include <recastnavigation/DetourNavMesh.h>
#include <recastnavigation/DetourNavMeshBuilder.h>
#include <recastnavigation/DetourNavMeshQuery.h>

#include <array>
#include <bit>

#include "base/errors.h"
#include "engine/physics/ways_file.h"
#include "engine/scene/component_types.h"

namespace ZoMobile {
inline namespace Engine {

// The query keeps a pointer to the mesh, so both live in one object that stays at its address
// behind a shared_ptr.
struct NavigationMesh::Tiles {
    dtNavMesh mesh;
    dtNavMeshQuery query;
    dtQueryFilter all;

    /// The nearest polygon, 0 for none; the point is put onto it.
    dtPolyRef Snap(Vec3& point, float within) const {
        // Polygons are searched by their corners, between which the ground rises and falls.
        constexpr float swell = 6;
        // The box searched is taller than asked, and the true distance decides afterwards: within
        // 0.5 looks 6.5 up and down, but a point found 2 m away still gives 0. The point has been
        // moved even then, so callers pass a copy of their own.
        const Vec3 around(within, within + swell, within), asked = point;
        dtPolyRef polygon = 0;
        query.findNearestPoly(&asked.x, &around.x, &all, &polygon, &point.x);
        return polygon && glm::distance(asked, point) <= within ? polygon : 0;
    }
};

namespace {

using namespace WaysFile;

/// A search gives up after so many polygons.
constexpr int MostSearched = 2048, LongestWay = 256;
/// What the library has for naming a tile and a polygon in it.
constexpr int NameBits = 22, MostAcross = 128;

void Require(bool holds) {
    if (!holds) throw DataError("the ways do not fit together");
}

// NaN and infinity fail the comparison too, so they are turned away with the numbers that are too
// large.
float ReadMetres(ByteReader& in) {
    const float metres = in.F32();
    Require(std::abs(metres) < 1e5f);
    return metres;
}

/// The library trusts what it is given, so every index is checked here.
class TileReader {
public:
    TileReader(ByteReader& in, float side, int across, int mostPolygons) : in_(in) {
        tile_.tileX = in.U16();
        tile_.tileY = in.U16();
        tile_.cs = ReadMetres(in);
        tile_.ch = ReadMetres(in);
        tile_.bmin[1] = ReadMetres(in);
        tile_.bmax[1] = ReadMetres(in);
        tile_.walkableClimb = ReadMetres(in);
        // The bounds in x and z follow from the tile's number: tile 3 with a side of 32 reaches
        // from 96 to 128.
        tile_.bmax[0] = (tile_.bmin[0] = float(tile_.tileX) * side) + side;
        tile_.bmax[2] = (tile_.bmin[2] = float(tile_.tileY) * side) + side;
        Require(tile_.tileX < across && tile_.tileY < across && tile_.cs > 0 && tile_.ch > 0);

        tile_.vertCount = int(in.Count(in.U16(), 6));
        for (int i = 0; i < 3 * tile_.vertCount; ++i) vertices_.push_back(in.U16());
        // Set before the polygons are read, because a neighbour may have a higher number than the
        // polygon that names it.
        tile_.polyCount = in.U16();
        Require(tile_.polyCount <= mostPolygons);
        for (int i = 0; i < tile_.polyCount; ++i) ReadSurface(ReadPolygon());
    }

    // Detour copies the arrays into one block, so the local flags and areas need to last only
    // until then. The flags are 1 because the default filter passes over polygons without any
    // flag. A tile without vertices or polygons is refused here, and so is a second tile at the
    // same place.
    void AddTo(dtNavMesh& mesh) {
        const std::vector<std::uint16_t> flags(std::size_t(tile_.polyCount), 1);
        const Bytes areas(flags.size());
        tile_.verts = vertices_.data();
        tile_.polys = polygons_.data();
        tile_.polyFlags = flags.data();
        tile_.polyAreas = areas.data();
        tile_.nvp = Corners;
        tile_.detailMeshes = surfaces_.data();
        tile_.detailVerts = surfaceVertices_.data();
        tile_.detailVertsCount = int(surfaceVertices_.size() / 3);
        tile_.detailTris = triangles_.data();
        tile_.detailTriCount = int(triangles_.size() / 4);
        tile_.walkableHeight = WalkerHeight;
        tile_.walkableRadius = WalkerRadius;
        std::uint8_t* data = nullptr;
        int size = 0;
        Require(dtCreateNavMeshData(&tile_, &data, &size));
        // With DT_TILE_FREE_DATA the mesh owns the block once it is added. Until then it is ours,
        // so it is freed before Require throws.
        const bool added = dtStatusSucceed(mesh.addTile(data, size, DT_TILE_FREE_DATA, 0, nullptr));
        if (!added) dtFree(data);
        Require(added);
    }

private:
    /// Gives the number of its corners.
    unsigned ReadPolygon() {
        unsigned corners = 0;
        for (unsigned i = 0; i < Corners; ++i) {
            const std::uint16_t vertex = polygons_.emplace_back(in_.U16());
            // Vertices must fill the front places without a gap: 5, 9, 7, None is a triangle, but
            // after 5, None the 7 finds corners at 1 and i at 2 and is refused.
            Require(vertex == None || (vertex < tile_.vertCount && corners++ == i));
        }
        for (int i = 0; i < Corners; ++i) {
            const std::uint16_t neighbour = polygons_.emplace_back(in_.U16());
            // Besides None and a polygon of this tile, only 0x8000 to 0x8003 pass, one for each
            // side of the tile.
            Require(neighbour == None || neighbour < tile_.polyCount || (neighbour & ~3) == TileSide);
        }
        Require(corners >= 3);
        return corners;
    }

    // Triangles count the polygon's corners first and its further vertices after them: with 4
    // corners and 2 further ones, 0 to 5 are valid. The corners take up room in the list all the
    // same, since Detour skips that many places from firstVertex on.
    void ReadSurface(unsigned corners) {
        const auto firstVertex = unsigned(surfaceVertices_.size() / 3),
                   firstTriangle = unsigned(triangles_.size() / 4);
        const unsigned further = in_.U8();
        surfaceVertices_.resize(surfaceVertices_.size() + 3 * corners);  // places that the library skips
        for (unsigned i = 0; i < 3 * further; ++i) surfaceVertices_.push_back(ReadMetres(in_));
        const unsigned count = in_.U8();
        // Each edge of a triangle has two bits of flags, and the lower one marks the rim. A
        // surface without triangles is refused as well, as hasRim then stays false.
        constexpr unsigned onRim = 0b010101;
        bool hasRim = false;
        for (unsigned i = 0; i < count; ++i) {
            for (int corner = 0; corner < 3; ++corner)
                Require(triangles_.emplace_back(in_.U8()) < corners + further);
            hasRim |= (triangles_.emplace_back(in_.U8()) & onRim) != 0;
        }
        Require(hasRim);
        surfaces_.insert(surfaces_.end(), {firstVertex, corners + further, firstTriangle, count});
    }

    ByteReader& in_;
    dtNavMeshCreateParams tile_{};
    std::vector<std::uint16_t> vertices_, polygons_;
    std::vector<unsigned> surfaces_;
    std::vector<float> surfaceVertices_;
    Bytes triangles_;
};

}  // namespace

std::shared_ptr<NavigationMesh::Tiles> NavigationMesh::Read(ByteSpan file) {
    ByteReader in(file);
    Require(AsText(in.Take(Magic.size())) == Magic);
    const float side = ReadMetres(in);
    const int across = in.U16();
    Require(side >= 1 && across >= 1 && across <= MostAcross);
    // The origin stays zero, which agrees with the bounds that TileReader works out from tile
    // numbers.
    dtNavMeshParams grid{};
    grid.tileWidth = grid.tileHeight = side;
    // Tiles and polygons share the bits of a name: 10 across needs 100 tiles, rounded to 128 and
    // raised to 256, which leaves 16384 polygons a tile; 128 across leaves 256. A polygon number
    // so stays below TileSide.
    grid.maxTiles = std::max(int(std::bit_ceil(unsigned(across * across))), 1 << 8);
    grid.maxPolys = (1 << NameBits) / grid.maxTiles;

    auto tiles = std::make_shared<Tiles>();
    Require(dtStatusSucceed(tiles->mesh.init(&grid)));
    while (!in.AtEnd()) TileReader(in, side, across, grid.maxPolys).AddTo(tiles->mesh);
    Require(dtStatusSucceed(tiles->query.init(&tiles->mesh, MostSearched)));
    return tiles;
}

std::optional<Vec3> NavigationMesh::NearestPoint(Vec3 point, float within) const {
    return tiles_->Snap(point, within) ? std::optional(point) : std::nullopt;
}

std::optional<Way> NavigationMesh::FindWay(Vec3 from, Vec3 to) const {
    constexpr float onIt = 0.5f;
    const dtNavMeshQuery& query = tiles_->query;
    const dtPolyRef first = tiles_->Snap(from, onIt), last = tiles_->Snap(to, onIt);
    if (!first || !last) return std::nullopt;

    // The search goes from edge to edge, and so would bend even in the open.
    std::array<dtPolyRef, LongestWay> polygons;
    int count = 0;
    float reached = 0;
    Vec3 wall;
    query.raycast(first, &from.x, &to.x, &tiles_->all, &reached, &wall.x, polygons.data(), &count,
                  LongestWay);
    // The ray is followed in x and z only, so it can end above or below the goal. Only when its
    // last polygon is the goal's is the straight line the way.
    if (reached >= 1 && count > 0 && polygons[std::size_t(count - 1)] == last) return Way{{from, to}, true};

    // Where the goal cannot be reached, or the polygons outnumber the room, this gives the part of
    // the way it has, and its last polygon is not the goal's.
    query.findPath(first, last, &from.x, &to.x, &tiles_->all, polygons.data(), &count, LongestWay);
    if (count < 1) return std::nullopt;
    std::array<Vec3, LongestWay> corners;
    int found = 0;
    // The end is drawn onto the last polygon, so an incomplete way stops there and not at `to`.
    // Corners are written as bare floats, which needs Vec3 to be three floats without gaps.
    query.findStraightPath(&from.x, &to.x, polygons.data(), count, &corners[0].x, nullptr, nullptr, &found,
                           LongestWay);
    return Way{{corners.begin(), corners.begin() + found}, polygons[std::size_t(count - 1)] == last};
}

void RegisterNavigation() {
    ComponentTypes::Register<Navigation>("Navigation");
    // The file is read when the loader runs; the function it gives back only wraps the finished
    // tiles.
    AssetStore::Register<NavigationMesh>({".ways"}, [](const AssetFile& file) {
        return [tiles = NavigationMesh::Read(file.bytes)] { return MakeAsset<NavigationMesh>(tiles); };
    });
}

}  // namespace Engine
}  // namespace ZoMobile
