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
#include "tools/zones/pictures.h"
#include "tools/zones/things.h"
#include "tools/zones/trees.h"
#include "tools/zones/ways.h"

namespace ZoMobile::Tools {

namespace {

constexpr int GroundLayer = 7, MapObjectLayer = 8;
constexpr float TileSize = 128, GroundStep = 4, MeadowSize = 8;

struct Planted {
    const Tree* tree;
    Vec3 place, turn;
    float scale;
};

class ZoneBuilder {
public:
    ZoneBuilder(Pack& pack, std::string name, const ZonePlan& plan)
        : pack_(pack), name_(std::move(name)), folder_("Zones/" + name_ + "/"), plan_(plan), land_(plan_) {
        const Quat turn = FromEuler({plan.sun.height, plan.sun.yaw, 0});
        toSun_ = -(turn * Vec3(0, 0, 1));
    }

    void Build() {
        for (const auto& thing : plan_.things) BuildThing(thing, land_, masonry_);
        PlantGroves();
        const Daylight light = LookAround();
        SowMeadows();
        AddSun();
        AddGround(light);
        AddBuildings(light);
        AddTreeObjects();
        AddWater();
        JsonValue scene = JsonValue::Members(), objects = plan_.objects;
        for (JsonValue& object : objects_) objects.Add(std::move(object));
        objects.Add(AddWays(pack_, folder_ + "ways", land_, plan_.size, objects));
        scene.Set("objects", std::move(objects));
        AddJson(pack_, "scenes/" + name_ + ".scene.json", scene);
    }

private:
    // ---- Plants

    void PlantGroves() {
        std::mt19937 dice(7);
        auto roll = [&] { return float(dice() & 0xFFFF) / 65535; };
        for (const auto& grove : plan_.groves) {
            if (grove.kinds.empty()) throw DataError("a grove needs kinds of trees");
            for (int i = 0; i < grove.count; ++i) {
                const float around = roll() * 6.2832f, away = std::sqrt(roll());
                const Vec2 at = grove.at + Vec2(std::sin(around), std::cos(around)) * away * grove.radius;
                const std::string& kind =
                    grove.kinds[std::size_t(roll() * 0.999f * float(grove.kinds.size()))];
                const float turn = roll() * 360, scale = 0.8f + 0.45f * roll();
                const Tree* tree = FindTree(kind);
                if (!tree) throw DataError("no tree is called '" + kind + "'");
                const float room = tree->trunk > 0 ? 2.2f : 0.8f;
                const bool inside = at.x > 4 && at.y > 4 && at.x < plan_.size - 4 && at.y < plan_.size - 4;
                const bool planted = grove.radius.x < 1;  // by hand, perhaps in a yard
                if (!planted && (!inside || !land_.Wild(at, room) || Crowded(at, room * 1.7f))) continue;
                plants_.push_back({tree, land_.On(at), {0, turn, 0}, scale});
            }
        }
    }

    bool Crowded(Vec2 at, float room) const {
        return std::any_of(plants_.begin(), plants_.end(), [&](const Planted& other) {
            return std::abs(other.place.x - at.x) + std::abs(other.place.z - at.y) < room;
        });
    }

    /// Grass that stands up, where the player is likely to walk.
    void SowMeadows() {
        const Rect& heart = plan_.heart;
        for (float x = heart.x; x < heart.x + heart.width; x += MeadowSize)
            for (float z = heart.y; z < heart.y + heart.height; z += MeadowSize) {
                const Vec2 at = Vec2(x, z) + MeadowSize / 2;
                const Vec3 normal = land_.Normal(at);
                if (normal.y < 0.9f || !land_.Wild(at, MeadowSize * 0.36f)) continue;
                const Quat lying =
                    FromTo({0, 1, 0}, normal) * FromEuler({0, 90 * std::floor(LotOf(at) * 4), 0});
                plants_.push_back(
                    {FindTree(LotOf(at, 1) < 0.75f ? "meadow" : "flowers"), land_.On(at), ToEuler(lying), 1});
            }
    }

    // ---- Light

    Daylight LookAround() {
        std::vector<Vec3> vertices;
        std::vector<std::uint32_t> indices;
        for (const auto& [place, chunk] : masonry_.Chunks()) {
            const auto first = std::uint32_t(vertices.size());
            vertices.insert(vertices.end(), chunk.mesh.vertices.begin(), chunk.mesh.vertices.end());
            for (const auto& triangles : chunk.triangles)
                for (std::uint32_t index : triangles) indices.push_back(first + index);
        }
        for (const Planted& plant : plants_)
            for (const Vec4& ball : plant.tree->crown) {
                const Vec3 middle = plant.place + FromEuler(plant.turn) * Vec3(ball) * plant.scale;
                const float r = ball.w * plant.scale * 0.9f;
                const auto first = std::uint32_t(vertices.size());
                for (Vec3 tip : {Vec3(0, 1, 0), {1, 0, 0}, {0, 0, 1}, {-1, 0, 0}, {0, 0, -1}, {0, -1, 0}})
                    vertices.push_back(middle + tip * r);
                for (std::uint32_t side = 1; side <= 4; ++side)
                    for (std::uint32_t end : {0u, 5u})
                        indices.insert(indices.end(), {first + end, first + side, first + side % 4 + 1});
            }
        return Daylight(std::move(vertices), std::move(indices), toSun_);
    }

    /// Earth, paving, open sky and sun of a part of the ground.
    void AddGroundMap(const std::string& file, const Rect& area, int size, const Daylight& light) {
        const float step = area.width / float(size);
        auto place = [&](int x, int y) { return Vec2(area.x, area.y) + (Vec2(x, y) + 0.5f) * step; };
        // The sky changes slowly.
        constexpr int coarse = 4;
        const int skies = size / coarse + 1;
        std::vector<float> sky(std::size_t(skies * skies)), sun(std::size_t(size * size));
        Spread(skies, [&](int y) {
            for (int x = 0; x < skies; ++x)
                sky[std::size_t(y * skies + x)] =
                    light.Sky(land_.On(place(x * coarse, y * coarse)) + Vec3(0, 0.15f, 0), {0, 1, 0});
        });
        Painting map(size, size);
        Spread(size, [&](int y) {
            for (int x = 0; x < size; ++x) {
                const Vec2 at = place(x, y);
                sun[std::size_t(y * size + x)] = light.Sun(land_.On(at) + Vec3(0, 0.12f, 0));
                const Land::Cover cover = land_.CoverAt(at);
                const Vec2 in(float(x % coarse) / coarse, float(y % coarse) / coarse);
                const std::size_t corner = std::size_t(y / coarse * skies + x / coarse),
                                  above = corner + std::size_t(skies);
                const float open = glm::mix(glm::mix(sky[corner], sky[corner + 1], in.x),
                                            glm::mix(sky[above], sky[above + 1], in.x), in.y);
                map.At(x, y) = {cover.earth, cover.paving, open, 0};
            }
        });
        // The sun is no point: shadows have soft borders.
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) {
                float sum = 0, count = 0;
                for (int j = std::max(y - 1, 0); j <= std::min(y + 1, size - 1); ++j)
                    for (int i = std::max(x - 1, 0); i <= std::min(x + 1, size - 1); ++i, ++count)
                        sum += sun[std::size_t(j * size + i)];
                map.At(x, y).a = sum / count;
            }
        pack_.Add(folder_ + file + ".png", map.Png());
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
        const Rect whole{0, 0, plan_.size, plan_.size};
        AddGroundMap("map", whole, 512, light);
        AddGroundMap("heart", plan_.heart, 1024, light);
        JsonValue material = JsonValue::Members(), values = plan_.colors;
        for (const char* picture : {"earth", "paving", "rock"})
            values.Set(std::string("_") + char(std::toupper(picture[0])) + (picture + 1),
                       std::string("Zones/Pictures/") + picture);
        values.Set("_BaseMap", "Zones/Pictures/grass");
        values.Set("_Spots", "Zones/Pictures/clouds");
        values.Set("_Map", folder_ + "map");
        values.Set("_NearMap", folder_ + "heart");
        values.Set("_MapRect", Numbers(Vec4(whole.x, whole.y, whole.width, whole.height)));
        values.Set("_NearRect",
                   Numbers(Vec4(plan_.heart.x, plan_.heart.y, plan_.heart.width, plan_.heart.height)));
        values.Set("_Shore", double(plan_.water + 0.25f));
        material.Set("shader", "World/Ground");
        material.Set("values", values);
        AddJson(pack_, folder_ + "ground.material.json", material);

        JsonValue marker = JsonValue::Members(), tiles = JsonValue::Array();
        marker.Set("type", "WorldTerrainMarker");
        const int across = int(std::ceil(plan_.size / TileSize));
        for (int x = 0; x < across; ++x)
            for (int z = 0; z < across; ++z) {
                const std::string tile = "ground_" + std::to_string(x) + "_" + std::to_string(z);
                AddMesh(pack_, folder_ + tile, GroundTile(Vec2(x, z) * TileSize));
                JsonValue walked = JsonValue::Members();
                walked.Set("type", "MeshCollider");
                walked.Set("mesh", folder_ + tile);
                tiles.Add(Object(tile, GroundLayer, {Drawn(folder_ + tile, {folder_ + "ground"}), walked}));
            }
        JsonValue ground = Object(plan_.ground, GroundLayer, {marker});
        ground.Set("children", tiles);
        objects_.push_back(std::move(ground));
    }

    MeshData GroundTile(Vec2 corner) const {
        MeshData mesh;
        constexpr int steps = int(TileSize / GroundStep), line = steps + 1;
        for (int z = 0; z < line; ++z)
            for (int x = 0; x < line; ++x) {
                const Vec2 at = corner + Vec2(x, z) * GroundStep;
                mesh.vertices.push_back(land_.On(at));
                mesh.normals.push_back(land_.Normal(at));
            }
        Weave(mesh, steps, steps, [](int, int) { return true; });
        return mesh;
    }

    /// The triangles between the vertices of a grid.
    template <class Test>
    static void Weave(MeshData& mesh, int columns, int rows, Test wanted) {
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
            Spread(int(mesh.vertices.size() / 64 + 1), [&](int part) {
                for (std::size_t i = std::size_t(part) * 64;
                     i < std::min<std::size_t>(std::size_t(part + 1) * 64, mesh.vertices.size()); ++i) {
                    const Vec3 normal = mesh.normals[i], from = mesh.vertices[i] + normal * 0.09f;
                    const float sky =
                        from.y < land_.Height({from.x, from.z}) ? 0.3f : light.Sky(from, normal);
                    mesh.tints[i] = Color(Vec3(mesh.tints[i]) * glm::mix(0.5f, 1.0f, sky),
                                          glm::dot(normal, toSun_) > 0 ? light.Sun(from) : 0);
                }
            });
            std::vector<std::string> materials;
            for (std::size_t surface = 0; surface < chunk.triangles.size(); ++surface) {
                const auto& triangles = chunk.triangles[surface];
                if (triangles.empty()) continue;
                mesh.parts.push_back({std::uint32_t(mesh.indices.size()), std::uint32_t(triangles.size())});
                mesh.indices.insert(mesh.indices.end(), triangles.begin(), triangles.end());
                materials.push_back(std::string("Zones/Materials/") + SurfaceNames[surface]);
            }
            if (materials.empty()) continue;
            const std::string name =
                "buildings_" + std::to_string(place.first) + "_" + std::to_string(place.second);
            AddMesh(pack_, folder_ + name, mesh);
            chunks.Add(Object(name, MapObjectLayer, {Drawn(folder_ + name, materials)}));
        }
        for (const Masonry::Solid& solid : masonry_.Solids()) solids.Add(SolidObject(solid));
        AddGroup("Buildings", chunks);
        AddGroup("Solids", solids);
    }

    /// What hides others has a mesh beside its box: sight asks for meshes alone.
    JsonValue SolidObject(const Masonry::Solid& solid) {
        JsonValue box = JsonValue::Members();
        box.Set("type", "BoxCollider");
        box.Set("size", Numbers(Vec3(1)));
        JsonValue object;
        if (solid.name.starts_with("Collision_")) {
            JsonValue mesh = JsonValue::Members();
            mesh.Set("type", "MeshCollider");
            mesh.Set("mesh", Block());
            object = Object(solid.name, MapObjectLayer, {box, mesh});
        } else {
            object = Object(solid.name, MapObjectLayer, {box});
        }
        const Vec3 turn(0, solid.turn, 0);
        object.Set("position", Numbers(solid.place + FromEuler(turn) * solid.center));
        object.Set("rotation", Numbers(turn));
        object.Set("scale", Numbers(solid.size));
        return object;
    }
    /// 1 m along each edge.
    std::string Block() {
        const std::string path = folder_ + "block";
        if (std::exchange(hasBlock_, true)) return path;
        MeshData mesh;
        for (int corner = 0; corner < 8; ++corner)
            mesh.vertices.push_back(Vec3(corner & 1, corner >> 1 & 1, corner >> 2) - 0.5f);
        mesh.indices = {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                        2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5};
        mesh.ComputeNormals();
        mesh.uvs.resize(8);
        AddMesh(pack_, path, mesh);
        return path;
    }

    void AddGroup(const std::string& name, JsonValue children) {
        JsonValue group = JsonValue::Members();
        group.Set("name", name);
        group.Set("children", std::move(children));
        objects_.push_back(std::move(group));
    }

    void AddTreeObjects() {
        JsonValue trees = JsonValue::Array();
        for (const Planted& plant : plants_) {
            JsonValue object = JsonValue::Members();
            object.Set("template", "Zones/Trees/" + plant.tree->name);
            object.Set("position", Numbers(plant.place));
            object.Set("rotation", Numbers(plant.turn));
            if (plant.scale != 1) object.Set("scale", Numbers(Vec3(plant.scale)));
            trees.Add(std::move(object));
        }
        AddGroup("Trees", trees);
    }

    void AddWater() {
        constexpr float step = 8, clear = 4;  // where the ground is that deep, one sees no ground
        const int steps = int(plan_.size / step);
        MeshData mesh;
        for (int z = 0; z <= steps; ++z)
            for (int x = 0; x <= steps; ++x) {
                const Vec2 at = Vec2(x, z) * step;
                mesh.vertices.emplace_back(at.x, plan_.water, at.y);
                mesh.normals.emplace_back(0, 1, 0);
                mesh.tints.emplace_back(1, 1, 1, Clamp01((plan_.water - land_.Height(at)) / clear));
            }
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
    bool hasBlock_ = false;
};

}  // namespace

void AddZones(Pack& pack) {
    constexpr std::string_view folder = "plans/zones/", ending = ".zone.json";
    std::vector<std::string> plans;
    for (const auto& [path, content] : pack.Files())
        if (path.starts_with(folder) && path.ends_with(ending)) plans.push_back(path);
    if (plans.empty()) return;
    AddZonePictures(pack);
    AddTrees(pack);
    for (const std::string& path : plans) {
        const std::string name = path.substr(folder.size(), path.size() - folder.size() - ending.size());
        try {
            const auto plan = ReadJson<ZonePlan>(AsText(pack.Files().at(path)));
            ZoneBuilder(pack, name, plan).Build();
        } catch (const DataError& error) {
            throw DataError(path + ": " + error.what());
        }
    }
}

}  // namespace ZoMobile::Tools
