/*
 * Turns each zone plan in the pack into a scene file, along with the meshes, maps and forest data
 * that the scene refers to. AddZones first adds the pictures, trees and solid block that zones
 * share, then runs one ZoneBuilder per plan. The builder collects masonry and plants, works out
 * daylight from both, and uses that light while it makes meshes and scene objects. The objects
 * gather in one list that is written out at the end, so whatever belongs in the scene must join it
 * before then.
 */
#include "tools/zones/zones.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <random>

#include "base/numbers.h"
#include "tools/drawing/painting.h"
#include "tools/zones/daylight.h"
#include "tools/zones/files.h"
#include "tools/zones/forest.h"
#include "tools/zones/ground_maps.h"
#include "tools/zones/ground_pictures.h"
#include "tools/zones/pictures.h"
#include "tools/zones/solids.h"
#include "tools/zones/things.h"
#include "tools/zones/trees.h"
#include "tools/zones/ways.h"

namespace ZoMobile::Tools {

namespace {

constexpr int GroundLayer = 7, MapObjectLayer = 8;
// TreeChunkSize goes into the names of the plant objects and into AddForest, so both have to get
// the same value.
constexpr float TileSize = 128, MeadowSize = 8, TreeChunkSize = 256;

// Serves for a single Build, which leaves the masonry and plants filled and the gathered objects
// moved from. It keeps references to the pack and the plan, so both must outlive it.
class ZoneBuilder {
public:
    // Members are set up in the order of their declaration below: folder_ reads the finished
    // name_, not the parameter that was moved from, and land_ reads plan_.
    ZoneBuilder(Pack& pack, std::string name, const ZonePlan& plan)
        : pack_(pack), name_(std::move(name)), folder_("Zones/" + name_ + "/"), plan_(plan), land_(plan_) {
        // Light travels along the turned z axis, so the opposite direction leads to the sun.
        // AddSun writes the same two angles into the scene, which keeps computed shade and the
        // scene's light in agreement.
        const Quat turn = FromEuler({plan.sun.height, plan.sun.yaw, 0});
        toSun_ = -(turn * Vec3(0, 0, 1));
    }

    // The order matters: things and groves must stand before LookAround gathers what casts shade,
    // SowMeadows needs that daylight, and AddTreeObjects must follow SowMeadows to list its plants
    // too.
    void Build() {
        for (const auto& thing : plan_.things) BuildThing(thing, land_, masonry_);
        PlantGroves();
        const Daylight light = LookAround();
        SowMeadows(light);
        AddSun();
        AddGround(light);
        AddBuildings(light);
        AddTreeObjects();
        AddWater();
        JsonValue scene = JsonValue::Members(), objects = ObjectsWithHeart(plan_);
        for (JsonValue& object : objects_) objects.Add(std::move(object));
        // Whoever puts a streamed zone's things into chunks finds the ways between them.
        if (!name_.ends_with("_Streamed")) pack_.Add(WaysFileOf(name_), FindWays(plan_, objects, pack_));
        // Joins only after FindWays has read the list, and does so for streamed zones as well,
        // whose ways are not made here.
        objects.Add(WaysObject(name_));
        scene.Set("objects", std::move(objects));
        AddJson(pack_, "scenes/" + name_ + ".scene.json", scene);
    }

private:
    // ---- Plants

    void PlantGroves() {
        // The fixed seed plants the same trees on each run, and the standard fixes the numbers of
        // mt19937, so they do not depend on the library.
        std::mt19937 dice(7);
        auto roll = [&] { return float(dice() & 0xFFFF) / 65535; };
        for (const auto& grove : plan_.groves) {
            if (grove.kinds.empty()) throw DataError("a grove needs kinds of trees");
            for (int i = 0; i < grove.count; ++i) {
                // The root spreads plants evenly over the area: a roll of 0.25 gives half the
                // radius, so a quarter of them fall in the inner half, which is a quarter of the
                // area.
                const float around = roll() * 6.2832f, away = std::sqrt(roll());
                const Vec2 at = grove.at + Vec2(std::sin(around), std::cos(around)) * away * grove.radius;
                // A roll can be exactly 1, and the factor keeps the index in range: with three
                // kinds, 0.999 * 3 is cut to 2, the last one.
                const std::string& kind =
                    grove.kinds[std::size_t(roll() * 0.999f * float(grove.kinds.size()))];
                // All five rolls of a plant come before any test can reject it, so a rejected
                // plant does not shift the dice for those after it.
                const float turn = roll() * 360, scale = 0.8f + 0.45f * roll();
                const Tree* tree = FindTree(kind);
                if (!tree) throw DataError("no tree is called '" + kind + "'");
                const float room = tree->trunk > 0 ? 2.2f : 0.8f;
                const bool inside = at.x > 4 && at.y > 4 && at.x < plan_.size - 4 && at.y < plan_.size - 4;
                const bool planted = grove.radius.x < 1;  // by hand, perhaps in a yard
                // A rejected plant is not tried again, so count is an upper limit. A grove with a
                // radius below 1 skips these tests and gets its full count.
                if (!planted && (!inside || !land_.Wild(at, room) || Crowded(at, room * 1.7f))) continue;
                plants_.push_back({tree, land_.On(at), {0, turn, 0}, scale});
            }
        }
    }

    // Adds the distances along x and z instead of taking a root, so the kept-free area is a
    // diamond. With a room of 3.74, a plant 2 away along both axes counts as 4 and is not crowded.
    // Only the new plant's room matters, not that of its neighbours.
    bool Crowded(Vec2 at, float room) const {
        return std::any_of(plants_.begin(), plants_.end(), [&](const Planted& other) {
            return std::abs(other.place.x - at.x) + std::abs(other.place.z - at.y) < room;
        });
    }

    /// Grass that stands up, where the player is likely to walk.
    void SowMeadows(const Daylight& light) {
        const Rect& heart = plan_.heart;
        for (float x = heart.x; x < heart.x + heart.width; x += MeadowSize)
            for (float z = heart.y; z < heart.y + heart.height; z += MeadowSize) {
                const Vec2 at = Vec2(x, z) + MeadowSize / 2;
                const Vec3 normal = land_.Normal(at);
                // For a normal of length 1, 0.9 means a slope of about 26 degrees; steeper ground
                // stays bare.
                if (normal.y < 0.9f || !land_.Wild(at, MeadowSize * 0.36f)) continue;
                if (light.Sun(land_.On(at)) == 0) continue;  // they would shine in the shade
                // The right-hand turn applies first: quarter turns about the upright axis, then
                // the tilt onto the slope. A lot of 0.6 gives floor(2.4) = 2, so 180 degrees.
                const Quat lying =
                    FromTo({0, 1, 0}, normal) * FromEuler({0, 90 * std::floor(LotOf(at) * 4), 0});
                plants_.push_back(
                    {FindTree(LotOf(at, 1) < 0.75f ? "meadow" : "flowers"), land_.On(at), ToEuler(lying), 1});
            }
    }

    // ---- Light

    Daylight LookAround() {
        // One triangle soup of masonry and tree crowns. Meadows are sown later and so cast no
        // shade in it.
        std::vector<Vec3> vertices;
        std::vector<std::uint32_t> indices;
        for (const auto& [place, chunk] : masonry_.Chunks()) {
            // Each chunk counts its vertices from 0, so its indices are shifted by the number
            // already gathered.
            const auto first = std::uint32_t(vertices.size());
            vertices.insert(vertices.end(), chunk.mesh.vertices.begin(), chunk.mesh.vertices.end());
            for (const auto& triangles : chunk.triangles)
                for (std::uint32_t index : triangles) indices.push_back(first + index);
        }
        for (const Planted& plant : plants_)
            for (const Vec4& ball : plant.tree->crown) {
                // A crown ball holds its middle in xyz and its radius in w, both relative to the
                // unscaled, unturned tree.
                const Vec3 middle = plant.place + FromEuler(plant.turn) * Vec3(ball) * plant.scale;
                const float r = ball.w * plant.scale * 0.9f;
                const auto first = std::uint32_t(vertices.size());
                for (Vec3 tip : {Vec3(0, 1, 0), {1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}, {0, -1, 0}})
                    vertices.push_back(middle + tip * r);
                // Eight triangles make an octahedron: tips 0 and 5 are top and bottom, 1 to 4 the
                // ring between. Side 4 wraps round to tip 1, which closes the ring.
                for (std::uint32_t side = 1; side <= 4; ++side)
                    for (std::uint32_t end : {0u, 5u})
                        indices.insert(indices.end(), {first + end, first + side, first + side % 4 + 1});
            }
        return Daylight(std::move(vertices), std::move(indices), toSun_);
    }

    void AddSun() {
        JsonValue light = JsonValue::Members();
        light.Set("type", "Light");
        light.Set("color", Numbers(Vec4(plan_.sun.color.rgb, 1)));
        light.Set("strength", double(plan_.sun.strength));
        JsonValue sun = Object("Sun", 0, {light});
        sun.Set("rotation", Numbers(Vec3(plan_.sun.height, plan_.sun.yaw, 0)));
        objects_.push_back(std::move(sun));
    }

    // ---- What is seen

    void AddGround(const Daylight& light) {
        AddGroundMaps(pack_, folder_, MapKeyOf(name_, plan_), plan_, land_, light);
        JsonValue marker = JsonValue::Members(), tiles = JsonValue::Array();
        marker.Set("type", "WorldTerrainMarker");
        // Rounds up, so a size of 300 takes 3 tiles a side and the last ones reach 384, past the
        // plan's edge.
        const int across = int(std::ceil(plan_.size / TileSize));
        for (int x = 0; x < across; ++x)
            for (int z = 0; z < across; ++z) {
                const std::string tile = "ground_" + std::to_string(x) + "_" + std::to_string(z);
                AddMesh(pack_, folder_ + tile, GroundTile(Vec2(x, z) * TileSize));
                JsonValue walked = JsonValue::Members();
                walked.Set("type", "MeshCollider");
                walked.Set("mesh", folder_ + tile);
                JsonValue drawn = Drawn(folder_ + tile, {folder_ + "ground"});
                drawn.Set("castsShadows", false);
                tiles.Add(Object(tile, GroundLayer, {drawn, walked}));
            }
        JsonValue ground = Object(plan_.ground, GroundLayer, {marker});
        ground.Set("children", tiles);
        objects_.push_back(std::move(ground));
    }

    // Vertices hold positions in the zone, not in the tile, so the tile objects need no position
    // of their own. Neighbours repeat the vertices of their shared edge.
    MeshData GroundTile(Vec2 corner) const {
        MeshData mesh;
        // GroundCell has to divide TileSize evenly, or a tile would end short of the next one.
        constexpr int steps = int(TileSize / GroundCell), line = steps + 1;
        for (int z = 0; z < line; ++z)
            for (int x = 0; x < line; ++x) {
                const Vec2 at = corner + Vec2(x, z) * GroundCell;
                // Round numbers make small files.
                mesh.vertices.push_back(glm::round(land_.On(at) * 256.0f) / 256.0f);
                mesh.normals.push_back(glm::round(land_.Normal(at) * 64.0f) / 64.0f);
                mesh.uvs.push_back(at / plan_.size);
            }
        Weave(mesh, steps, steps, [](int, int) { return true; });
        return mesh;
    }

    /// The triangles between the vertices of a grid.
    template <class Test>
    static void Weave(MeshData& mesh, int columns, int rows, Test wanted) {
        // Expects columns + 1 vertices in each row, row after row. With 2 columns, cell (1, 0)
        // starts at vertex 1 and gives the triangles 1, 4, 5 and 1, 5, 2.
        const auto line = std::uint32_t(columns + 1);
        for (int z = 0; z < rows; ++z)
            for (int x = 0; x < columns; ++x) {
                if (!wanted(x, z)) continue;
                const std::uint32_t at = std::uint32_t(z) * line + std::uint32_t(x);
                for (std::uint32_t corner : {at, at + line, at + line + 1, at, at + line + 1, at + 1})
                    mesh.indices.push_back(corner);
            }
    }

    void AddBuildings(const Daylight& light) {
        JsonValue chunks = JsonValue::Array(), solids = JsonValue::Array();
        for (auto& [place, chunk] : masonry_.Chunks()) {
            MeshData& mesh = chunk.mesh;
            // Each part writes only its own 64 vertices, so parts do not depend on one another.
            // 130 vertices make 3 parts, the last with 2; 128 also make 3, the last empty.
            Spread(int(mesh.vertices.size() / 64 + 1), [&](int part) {
                for (std::size_t i = std::size_t(part) * 64;
                     i < std::min<std::size_t>(std::size_t(part + 1) * 64, mesh.vertices.size()); ++i) {
                    // Lifted off the surface, so that the wall a vertex belongs to does not shade
                    // it.
                    const Vec3 normal = mesh.normals[i], from = mesh.vertices[i] + normal * 0.09f;
                    const float sky =
                        from.y < land_.Height({from.x, from.z}) ? 0.3f : light.Sky(from, normal);
                    // Sky light darkens the colour by half at most: 0.3 leaves 0.65 of it. Alpha
                    // is replaced by the sunlight, which is 0 on sides turned away. PartOf reads
                    // the mesh below, so the tints must be done by then.
                    mesh.tints[i] = Color(Vec3(mesh.tints[i]) * glm::mix(0.5f, 1.0f, sky),
                                          glm::dot(normal, toSun_) > 0 ? light.Sun(from) : 0);
                }
            });
            // The high-detail ground dresses only what has a single material.
            for (std::size_t surface = 0; surface < chunk.triangles.size(); ++surface) {
                if (chunk.triangles[surface].empty()) continue;
                // A triangle list and its material share an index, so the order of SurfaceNames
                // must match that of the lists.
                const std::string material = SurfaceNames[surface];
                const std::string name = "buildings_" + std::to_string(place.first) + "_" +
                                         std::to_string(place.second) + "_" + material;
                AddMesh(pack_, folder_ + name, PartOf(mesh, chunk.triangles[surface]));
                chunks.Add(
                    Object(name, MapObjectLayer, {Drawn(folder_ + name, {"Zones/Materials/" + material})}));
            }
        }
        // What is drawn above carries no collider; the solids stand as objects of their own and
        // must be in the list before FindWays reads it.
        for (const Masonry::Solid& solid : masonry_.Solids()) solids.Add(SolidObject(solid, MapObjectLayer));
        AddGroup("Buildings", chunks);
        AddGroup("Solids", solids);
    }

    void AddGroup(const std::string& name, JsonValue children) {
        JsonValue group = JsonValue::Members();
        group.Set("name", name);
        group.Set("layer", MapObjectLayer);
        group.Set("children", std::move(children));
        objects_.push_back(std::move(group));
    }

    void AddTreeObjects() {
        JsonValue trees = JsonValue::Array();
        for (const Planted& plant : plants_) {
            JsonValue object = JsonValue::Members();
            object.Set("name", ObjectNameOf(plant, TreeChunkSize));
            object.Set("template", "Zones/Trees/" + plant.tree->name);
            object.Set("position", Numbers(plant.place));
            object.Set("rotation", Numbers(plant.turn));
            if (plant.scale != 1) object.Set("scale", Numbers(Vec3(plant.scale)));
            trees.Add(std::move(object));
        }
        AddGroup("Trees", trees);
        AddForest(pack_, MapKeyOf(name_, plan_), plants_, TreeChunkSize, plan_.heart);
    }

    // Lays a flat grid at water level and keeps only cells that touch water. Alpha holds the
    // depth: ground 1 below the surface gives 0.25, 4 or more gives 1, and dry land 0.
    void AddWater() {
        constexpr float step = 8, clear = 4;  // where the ground is that deep, one sees no ground
        const int steps = int(plan_.size / step);
        // A sea that reaches the zone's edge goes on past it, further than anybody sees.
        auto beyond = [&](int i) { return i == 0 ? -600.0f : i == steps ? 600.0f : 0; };
        MeshData mesh;
        for (int z = 0; z <= steps; ++z)
            for (int x = 0; x <= steps; ++x) {
                const Vec2 at = Vec2(x, z) * step;
                const float depth = Clamp01((plan_.water - land_.Height(at)) / clear);
                // Only border vertices under water are pulled outwards; a dry border stays where
                // it is.
                const Vec2 end = depth > 0 ? at + Vec2(beyond(x), beyond(z)) : at;
                mesh.vertices.emplace_back(end.x, plan_.water, end.y);
                mesh.normals.emplace_back(0, 1, 0);
                mesh.tints.emplace_back(1, 1, 1, depth);
            }
        // One wet corner is enough to keep a cell, so the water fades to alpha 0 inside the shore
        // cells instead of stopping at a hard edge. Corners 0 to 3 count along x first, then z.
        Weave(mesh, steps, steps, [&](int x, int z) {
            for (int corner = 0; corner < 4; ++corner)
                if (mesh.tints[std::size_t((z + corner / 2) * (steps + 1) + x + corner % 2)].a > 0)
                    return true;
            return false;
        });
        if (mesh.indices.empty()) return;
        AddMesh(pack_, folder_ + "water", mesh);
        objects_.push_back(Object("Water", 0, {Drawn(folder_ + "water", {"Zones/Materials/water"})}));
    }

    Pack& pack_;
    const std::string name_, folder_;
    const ZonePlan& plan_;
    const Land land_;
    Vec3 toSun_;
    Masonry masonry_;
    std::vector<Planted> plants_;
    std::vector<JsonValue> objects_;
};

}  // namespace

void AddZones(Pack& pack) {
    constexpr std::string_view folder = "plans/zones/", ending = ".zone.json";
    // Paths are copied out first, because the calls below add files to the pack this loop walks
    // through.
    std::vector<std::string> plans;
    for (const auto& [path, content] : pack.Files())
        if (path.starts_with(folder) && path.ends_with(ending)) plans.push_back(path);
    // Without a plan the pack gets none of the shared pictures and trees either.
    if (plans.empty()) return;
    AddZonePictures(pack);
    AddHighDetailPictures(pack);
    AddTrees(pack);
    AddSolidBlock(pack);
    AddTreeAtlas(pack);
    for (const std::string& path : plans) {
        // Cuts off both ends: plans/zones/harbor.zone.json has 28 characters, less 12 and 10
        // leaves the 6 of harbor.
        const std::string name = path.substr(folder.size(), path.size() - folder.size() - ending.size());
        try {
            const auto plan = ReadJson<ZonePlan>(AsText(pack.Files().at(path)));
            ZoneBuilder(pack, name, plan).Build();
        } catch (const DataError& error) {
            // Puts the plan's path before the message, then passes the error on, so the first bad
            // plan ends the whole run.
            throw DataError(path + ": " + error.what());
        }
    }
}

}  // namespace ZoMobile::Tools
