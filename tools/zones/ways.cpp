/*
 * Works out where a walker can go in a zone and writes it as a file of square tiles. Survey first
 * flattens the tree of scene objects and their templates into a list of boxes. For each tile, Soup
 * then joins the ground with the boxes near it, and MakeTile lets Recast turn these triangles into
 * polygons, which WritePolygons stores. The tiles only read the land and the finished list, so
 * they do not depend on one another; FindWays puts them together in order behind a header.
 */
#include "tools/zones/ways.h"

#include <recastnavigation/Recast.h>

#include "engine/physics/ways_file.h"
#include "tools/zones/daylight.h"
#include "tools/zones/files.h"

namespace ZoMobile::Tools {

namespace {

using namespace WaysFile;

// A tile has to be a whole number of ground steps and of cells of each size below, as the
// divisions drop any remainder: 32 is 8 steps, and 128, 64 or 32 cells.
constexpr float TileSize = 32, GroundStep = 4, CellHeight = 0.1f;
/// As the character walks.
constexpr float Steepest = 45, HighestStep = 0.3f;
/// Most of a zone is open land, and what a tile costs goes with its cells.
constexpr float BetweenWalls = 0.25f, BetweenTrees = 0.5f, InTheOpen = 1;

// A box in the zone's space, perhaps turned. Low and high bound it along the axes; they start
// inside out, so that the first corner sets both. The cell is the coarsest that suits this kind of
// obstacle.
struct Obstacle {
    std::array<Vec3, 8> corners;
    Vec3 low{1e9f}, high{-1e9f};
    float cell = BetweenWalls;
};

/// Finds what stands in the way.
class Survey {
public:
    explicit Survey(const Pack& pack) : pack_(pack) {}

    // Goes down through the objects, each placed within its parent: scaled first, then turned,
    // then moved. Anything but an array ends the descent.
    void Walk(const JsonValue& objects, const Mat4& parent) {
        if (!objects.IsArray()) return;
        for (const JsonValue& object : objects.Items()) {
            const Mat4 place = glm::scale(glm::translate(parent, Vector(object, "position", 0)) *
                                              glm::mat4_cast(FromEuler(Vector(object, "rotation", 0))),
                                          Vector(object, "scale", 1));
            Take(object, place);
            // The template's parts and children are set at the object's place; a position,
            // rotation or scale of the template's own is not read.
            if (object["template"].IsText()) Take(Template(object["template"].AsString()), place);
        }
    }

    std::vector<Obstacle> obstacles;

private:
    static Vec3 Vector(const JsonValue& json, const char* name, float fallback) {
        Vec3 vector(fallback);
        if (const JsonValue* found = json.Find(name)) FromJson(*found, vector);
        return vector;
    }

    // Parses each template once. The reference stays good while the walk below it adds more
    // templates, because a std::map does not move its values. A path without a file keeps an empty
    // value.
    const JsonValue& Template(const std::string& path) {
        const auto [known, fresh] = templates_.try_emplace(path);
        const auto file = pack_.Files().find(path + ".object.json");
        if (fresh && file != pack_.Files().end()) known->second = ParseJson(AsText(file->second));
        return known->second;
    }

    void Take(const JsonValue& object, const Mat4& place) {
        // Comes before the check for doors, so what hangs below a door still counts.
        Walk(object["children"], place);
        if (!object["components"].IsArray()) return;
        const auto& parts = object["components"].Items();
        // Doors open.
        if (std::ranges::any_of(
                parts, [](const JsonValue& part) { return part["type"].AsString() == "ZoCswMapObject"; }))
            return;
        for (const JsonValue& part : parts) {
            const std::string& type = part["type"].AsString();
            // The presence of the key is enough, whatever its value.
            if (part.Find("trigger")) continue;
            if (type == "BoxCollider")
                Add(place, Vector(part, "center", 0), Vector(part, "size", 1), BetweenWalls);
            if (type != "CapsuleCollider") continue;
            // A capsule becomes an upright box as wide as its diameter: a radius of 0.5 gives 1 by
            // 1.
            const double across = 2 * part["radius"].AsNumber();
            Add(place, Vector(part, "center", 0), Vec3(across, part["height"].AsNumber(), across),
                BetweenTrees);
        }
    }

    void Add(const Mat4& place, Vec3 center, Vec3 size, float cell) {
        Obstacle& box = obstacles.emplace_back();
        box.cell = cell;
        for (std::size_t i = 0; i < box.corners.size(); ++i) {
            // Numbered by bits as in AddSolidBlock: x, y, z from the lowest. The index list in
            // Soup relies on this order.
            box.corners[i] = place * Vec4(center + (Vec3(i & 1, i >> 1 & 1, i >> 2) - 0.5f) * size, 1);
            box.low = glm::min(box.low, box.corners[i]);
            box.high = glm::max(box.high, box.corners[i]);
        }
    }

    const Pack& pack_;
    std::map<std::string, JsonValue> templates_;
};

/// The triangles of a tile and of a rim around it.
struct Soup {
    std::vector<Vec3> vertices;
    std::vector<int> indices;
    float cell = InTheOpen;

    Soup(Vec2 corner, const Land& land, const std::vector<Obstacle>& obstacles) {
        // 32 / 4 = 8 squares and one more on each side make 10, which need 11 lines of points.
        constexpr int line = int(TileSize / GroundStep) + 3;
        const Vec2 low = corner - GroundStep, high = corner + TileSize + GroundStep;
        for (int z = 0; z < line; ++z)
            for (int x = 0; x < line; ++x) {
                const int at = int(vertices.size());
                vertices.push_back(land.On(low + Vec2(x, z) * GroundStep));
                // The last row and column only supply points. The triangles wind so that their
                // normals point up; Recast would not mark them walkable otherwise.
                if (x + 1 < line && z + 1 < line)
                    indices.insert(indices.end(), {at, at + line, at + line + 1, at, at + line + 1, at + 1});
            }
        for (const Obstacle& box : obstacles) {
            // The y of these plane vectors is z in space. Boxes outside the rim cannot matter to
            // this tile.
            if (box.high.x < low.x || box.low.x > high.x || box.high.z < low.y || box.low.z > high.y)
                continue;
            // The finest need decides for the whole tile: one wall among trees brings 0.5 down to
            // 0.25.
            cell = std::min(cell, box.cell);
            // The indices go in before the corners, while the vertex count still is the number of
            // the box's first corner. The top faces up, so a flat one can be walked on.
            for (int index : {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                              2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5})
                indices.push_back(int(vertices.size()) + index);
            vertices.insert(vertices.end(), box.corners.begin(), box.corners.end());
        }
    }
};

// Ties what Recast allocates to its matching free function, so that every return releases it.
template <class T>
auto Owned(T* made, void (*free)(T*)) {
    return std::unique_ptr<T, void (*)(T*)>(made, free);
}

void WritePolygons(ByteWriter& out, const rcPolyMesh& mesh, const rcPolyMeshDetail& surface) {
    out.Put(std::uint16_t(mesh.nverts));
    for (int i = 0; i < 3 * mesh.nverts; ++i) out.Put(mesh.verts[i]);
    out.Put(std::uint16_t(mesh.npolys));
    for (int i = 0; i < mesh.npolys; ++i) {
        // The first half holds the polygon's corners, the second what lies across each edge.
        const std::span polygon(mesh.polys + 2 * Corners * i, 2 * Corners);
        for (std::uint16_t index : polygon) out.Put(index);
        // Polygons with fewer corners fill the unused places with None.
        const auto corners = unsigned(Corners - std::ranges::count(polygon.first(Corners), None));
        const unsigned* part = surface.meshes + 4 * i;
        // The detailed surface starts with the polygon's own corners, already written above, so
        // only the points added after them follow: 7 points on 5 corners leave 2.
        out.Put(std::uint8_t(part[1] - corners));
        for (unsigned at = 3 * (part[0] + corners); at < 3 * (part[0] + part[1]); ++at)
            out.Put(surface.verts[at]);
        out.Put(std::uint8_t(part[3])).Append({surface.tris + 4 * part[2], 4 * part[3]});
    }
}

/// Empty where one cannot walk at all.
Bytes MakeTile(int x, int z, const Land& land, const std::vector<Obstacle>& obstacles) {
    const Vec2 corner = Vec2(x, z) * TileSize;
    const Soup soup(corner, land, obstacles);
    const float cell = soup.cell, step = std::max(HighestStep, cell);  // a slope is a step from cell to cell
    // The walkable area is eroded by the radius, and the border with its two spare cells keeps the
    // outer edge of the grid from biting into the tile itself.
    const int radius = int(std::ceil(WalkerRadius / cell)), border = radius + 2,
              cells = int(TileSize / cell) + 2 * border;
    // In levels of 0.1 the step is 3 between walls, 5 between trees and 10 in the open. Rounding
    // keeps a quotient just under a whole number from losing a level.
    const int height = int(WalkerHeight / CellHeight), climb = int(std::lround(step / CellHeight));
    const auto [lowest, highest] =
        std::ranges::minmax(soup.vertices, {}, [](Vec3 vertex) { return vertex.y; });
    const Vec2 from = corner - float(border) * cell, to = from + float(cells) * cell;
    // The bottom is a whole number, 11 for a lowest point of 12.7, so that the height levels of
    // neighbouring tiles coincide.
    const Vec3 low(from.x, std::floor(lowest.y) - 1, from.y), high(to.x, highest.y + 1, to.y);

    rcContext context(false);
    const float* vertices = &soup.vertices[0].x;
    const int vertexCount = int(soup.vertices.size()), triangles = int(soup.indices.size() / 3);
    Bytes areas(std::size_t(triangles), RC_NULL_AREA);
    rcMarkWalkableTriangles(&context, Steepest, vertices, vertexCount, soup.indices.data(), triangles,
                            areas.data());
    const auto solid = Owned(rcAllocHeightfield(), rcFreeHeightField);
    bool made = rcCreateHeightfield(&context, *solid, cells, cells, &low.x, &high.x, cell, CellHeight) &&
                rcRasterizeTriangles(&context, vertices, vertexCount, soup.indices.data(), areas.data(),
                                     triangles, *solid, climb);

    // In cells, so the area goes with their size: 1 square metre between walls, 16 in the open.
    constexpr int smallestIsland = 16;
    constexpr float edgeError = 1.1f, sampleEvery = 4, heightError = 0.3f;
    const auto open = Owned(rcAllocCompactHeightfield(), rcFreeCompactHeightfield);
    const auto outlines = Owned(rcAllocContourSet(), rcFreeContourSet);
    const auto mesh = Owned(rcAllocPolyMesh(), rcFreePolyMesh);
    const auto surface = Owned(rcAllocPolyMeshDetail(), rcFreePolyMeshDetail);
    // Each step feeds on the one before, and the first failure skips the rest. Erosion comes
    // before the regions, so that a walker's middle may go right up to the edge of a polygon.
    made = made && rcBuildCompactHeightfield(&context, height, climb, *solid, *open) &&
           rcErodeWalkableArea(&context, radius, *open) &&
           rcBuildRegionsMonotone(&context, *open, border, smallestIsland, 0) &&
           rcBuildContours(&context, *open, edgeError, 0, *outlines) &&
           rcBuildPolyMesh(&context, *outlines, Corners, *mesh) &&
           rcBuildPolyMeshDetail(&context, *mesh, *open, sampleEvery, heightError, *surface);
    if (!made || mesh->npolys == 0) return {};

    ByteWriter out;
    // The tile carries its own place, because empty tiles leave no trace in the file.
    out.Put(std::uint16_t(x))
        .Put(std::uint16_t(z))
        .Put(cell)
        .Put(CellHeight)
        .Put(mesh->bmin[1])
        .Put(mesh->bmax[1]);
    out.Put(InTheOpen);  // the step to a neighbour, whose cells may be larger
    WritePolygons(out, *mesh, *surface);
    return out.Release();
}

}  // namespace

Bytes FindWays(const ZonePlan& plan, const JsonValue& objects, const Pack& templates) {
    const Land land(plan);
    Survey survey(templates);
    survey.Walk(objects, Mat4(1));
    // Rounded up, so the last tiles may reach past the edge: a size of 100 gives 4 across, 16 in
    // all.
    const int across = int(std::ceil(plan.size / TileSize));
    std::vector<Bytes> tiles(std::size_t(across * across));
    // Each call fills only its own slot, row by row: with 4 across, number 6 is x = 2, z = 1.
    Spread(across * across,
           [&](int i) { tiles[std::size_t(i)] = MakeTile(i % across, i / across, land, survey.obstacles); });

    ByteWriter out;
    out.Append(AsBytes(Magic)).Put(TileSize).Put(std::uint16_t(across));
    for (const Bytes& tile : tiles) out.Append(tile);
    return out.Release();
}

// The scene object names this path bare, the file adds its ending; both must come from here to
// match.
static std::string WaysOf(const std::string& scene) { return "Zones/" + scene + "/ways"; }

std::string WaysFileOf(const std::string& scene) { return WaysOf(scene) + ".ways"; }

JsonValue WaysObject(const std::string& scene) {
    return Object("Ways", 0, {JsonValue::Members{{"type", "Navigation"}, {"mesh", WaysOf(scene)}}});
}

}  // namespace ZoMobile::Tools
