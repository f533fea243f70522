/*
 * Makes props that can be copied about the map: a tent, a campfire, a flag, or something that
 * BuildThing makes. AddChunkProp builds the standing part with a Masonry, bakes it into one shaded
 * mesh through AddBuilt, and writes an object with moving parts and solids as its children. Flames
 * and cloth are flat cards whose pictures an animator changes. AddMovingPictures paints these once
 * for all props and Moving refers to them by name, so a pack with fires or flags needs both calls.
 */
#include "tools/zones/chunk_props.h"

#include <glm/common.hpp>
#include <glm/gtc/constants.hpp>

#include "base/numbers.h"
#include "tools/drawing/painting.h"
#include "tools/zones/daylight.h"
#include "tools/zones/files.h"
#include "tools/zones/solids.h"
#include "tools/zones/things.h"

namespace ZoMobile::Tools {

namespace {

using Members = JsonValue::Members;
using Array = JsonValue::Array;

// Frames sets both how many pictures are painted and how many the animator names; the two must
// agree.
constexpr int MapObjectLayer = 8, Frames = 8;
constexpr float Turn = glm::two_pi<float>();
constexpr Vec3 Wood{0.62f, 0.45f, 0.30f}, Linen{1, 0.94f, 0.8f};

// ---- What stands still

void Tent(Vec3 color, Masonry& m) {
    constexpr int Sides = 12;
    constexpr float Radius = 3, Eaves = 2.1f, Top = 4.6f;
    auto at = [](int side, float radius, float y) {
        // The half step centres the last side on angle 0, which faces negative z; that side
        // becomes the door.
        const float angle = Turn * (float(side) + 0.5f) / Sides;
        return Vec3(std::sin(angle) * radius, y, -std::cos(angle) * radius);
    };
    for (int side = 0; side < Sides; ++side) {
        auto band = [&](float radius, float y, float topRadius, float top, Vec3 paint) {
            m.Face(Surface::Cloth, at(side, radius, y), at(side, topRadius, top),
                   at(side + 1, topRadius, top), at(side + 1, radius, y), paint);
        };
        const bool door = side == Sides - 1;
        band(Radius + 0.2f, -0.3f, Radius, Eaves, door ? Vec3(0.1f) : Linen * (side % 2 ? 0.92f : 1));
        band(Radius + 0.25f, Eaves - 0.35f, Radius + 0.25f, Eaves, color);
        band(Radius + 0.25f, Eaves, 0.05f, Top, side % 2 ? color : Linen);
        if (side % 2 == 0)
            m.Beam(Surface::Cloth, at(side, Radius + 1.7f, -0.1f), at(side, Radius, Eaves), 0.04f, Linen);
    }
    m.Column(Surface::Timber, {0, Top - 0.2f, 0}, 0.9f, 0.07f, 0.02f, 5, Wood);
    m.Wall("Collision_Tent", {-2.4f, 0, -2.4f}, {2.4f, 2.6f, 2.4f});
}

void Campfire(Masonry& m) {
    for (int i = 0; i < 10; ++i) {
        const Vec3 way(std::sin(Turn * float(i) / 10), 0, std::cos(Turn * float(i) / 10));
        m.Column(Surface::Stone, way * 0.95f - Vec3(0, 0.1f, 0), 0.32f, 0.3f, 0.18f, 5, Vec3(0.6f));
        // Every second stone gets a log, and each log ends 0.08 past the middle, so that the five
        // cross.
        if (i % 2) m.Beam(Surface::Timber, way * 0.7f, Vec3(0, 0.7f, 0) - way * 0.08f, 0.15f, Wood * 0.4f);
    }
    m.Wall("Fire", {-0.8f, 0, -0.8f}, {0.8f, 1, 0.8f});
}

/// All that was built as one mesh, shaded by itself. The sun reaches all of it, since copies are turned.
JsonValue AddBuilt(Pack& pack, const std::string& path, Masonry& masonry) {
    MeshData mesh;
    std::array<std::vector<std::uint32_t>, SurfaceNames.size()> triangles;
    for (const auto& [place, chunk] : masonry.Chunks()) {
        // Indices are shifted by the vertices gathered so far, so this must come before the
        // chunk's own are appended: after 100 vertices, its index 3 becomes 103.
        for (std::size_t surface = 0; surface < triangles.size(); ++surface)
            for (std::uint32_t index : chunk.triangles[surface])
                triangles[surface].push_back(std::uint32_t(mesh.vertices.size()) + index);
        auto append = [&](auto list) { std::ranges::copy(chunk.mesh.*list, std::back_inserter(mesh.*list)); };
        append(&MeshData::vertices), append(&MeshData::normals), append(&MeshData::uvs),
            append(&MeshData::tints);
    }
    std::vector<std::string> materials;
    for (std::size_t surface = 0; surface < triangles.size(); ++surface) {
        // An unused surface gets neither part nor material, which keeps the two lists in step:
        // part n wears material n.
        if (triangles[surface].empty()) continue;
        mesh.parts.push_back({std::uint32_t(mesh.indices.size()), std::uint32_t(triangles[surface].size())});
        std::ranges::copy(triangles[surface], std::back_inserter(mesh.indices));
        materials.push_back(std::string("Zones/Materials/") + SurfaceNames[surface]);
    }
    const Daylight light(mesh.vertices, mesh.indices, {0, 1, 0});
    for (std::size_t i = 0; i < mesh.vertices.size(); ++i) {
        // Starting 0.09 off the surface keeps a point from being shaded by its own triangle.
        const Vec3 from = mesh.vertices[i] + mesh.normals[i] * 0.09f;
        const float sky = from.y < 0 ? 0.3f : light.Sky(from, mesh.normals[i]);
        // No sky halves the tint, and 0.3, the fixed value for points under the ground, gives a
        // factor of 0.65.
        mesh.tints[i] = Color(Vec3(mesh.tints[i]) * glm::mix(0.5f, 1.0f, sky), 1);
    }
    AddMesh(pack, path, mesh);
    return Drawn(path, materials);
}

// ---- What moves

Color Flame(Vec2 at, float time) {
    // The pattern is read further down as time passes, so it seems to climb.
    const float rising = Clouds({at.x * 4, at.y * 2 + (1 - time) * 4}, 4, 3, 11) - 0.5f;
    // The flame is widest about a third of the way up and narrows to nothing at the top.
    const float width = 0.42f * std::sqrt(at.y + 0.02f) * (1 - at.y) * 2.4f;
    const float heat = Clamp01((width - std::abs(at.x - 0.5f + rising * at.y * 0.5f)) * 3 +
                               rising * at.y * 1.6f - at.y * 0.2f);
    return {Mixed({1, 0.25f, 0.04f}, {1, 0.8f, 0.3f}, heat * heat), Clamp01(heat * 1.6f) * 0.8f};
}

/// A swallow's tail in the wind, white so that it takes any colour.
Color Pennant(Vec2 at, float time) {
    // Time takes the wave through one whole turn, so the last picture runs on into the first. The
    // sway is multiplied by at.x, which holds the edge at the pole still.
    const float wave = Turn * (at.x * 1.4f - time),
                y = std::abs(at.y - 0.56f - at.x * 0.11f * (std::sin(wave) - 0.6f));
    // Adding y cuts the swallow's tail: the cloth ends at 0.72 on its centre line and near 0.98
    // along its edges.
    const bool cloth = y < 0.34f - at.x * 0.08f && at.x < 0.72f + y;
    const bool sign = y > 0.28f - at.x * 0.08f || y + std::abs(at.x - 0.33f) * 1.5f < 0.18f;
    return {Vec3((sign ? 1.0f : 0.6f) * (0.85f + 0.15f * std::cos(wave))), cloth ? 1 : 0};
}

/// Upright cards, 1 m each way, through a common middle.
MeshData Cards(int count) {
    MeshData mesh;
    for (int card = 0; card < count; ++card) {
        // Half a turn is shared out, since a card already reaches both ways from the middle: three
        // stand at 0, 60 and 120 degrees.
        const Quat turn = FromEuler({0, 180 * float(card) / float(count), 0});
        for (std::uint32_t corner : {0, 1, 2, 0, 2, 3})
            mesh.indices.push_back(std::uint32_t(card) * 4 + corner);
        // The origin is the middle of the lower edge, so the positions given to Moving refer to
        // that point.
        for (Vec2 uv : {Vec2(0, 0), {0, 1}, {1, 1}, {1, 0}}) {
            mesh.vertices.push_back(turn * Vec3(uv.x - 0.5f, uv.y, 0));
            mesh.normals.push_back(turn * Vec3(0, 0, -1));
            mesh.uvs.push_back(uv);
        }
    }
    return mesh;
}

JsonValue Moving(const std::string& name, const std::string& material, Vec3 place, Vec3 size, double rate) {
    Array frames;
    for (int frame = 0; frame < Frames; ++frame)
        frames.emplace_back(ChunkPropPath(name + std::to_string(frame)));
    JsonValue object =
        Object(name, MapObjectLayer,
               {Drawn(ChunkPropPath(name), {material}), Members{{"type", "GrestanTextureAnimator"},
                                                                {"target", name},
                                                                {"frames", frames},
                                                                {"framesPerSecond", rate}}});
    object.Set("position", Numbers(place));
    object.Set("scale", Numbers(size));
    return object;
}

}  // namespace

std::string ChunkPropPath(const std::string& name) { return "GrestanChunks/Props/" + name; }

void AddMovingPictures(Pack& pack) {
    constexpr int Size = 128;
    for (const auto& [name, paint] : {std::pair("fire_tongues", &Flame), {"flag_cloth", &Pennant}}) {
        AddMesh(pack, ChunkPropPath(name), Cards(paint == Flame ? 3 : 1));
        for (int frame = 0; frame < Frames; ++frame) {
            Painting picture(Size, Size);
            // Pixels are sampled at their centres, and time stops at 7/8, because at 1 the cycle
            // starts again.
            for (int y = 0; y < Size; ++y)
                for (int x = 0; x < Size; ++x)
                    picture.At(x, y) = paint((Vec2(x, y) + 0.5f) / float(Size), float(frame) / Frames);
            pack.Add(ChunkPropPath(name + std::to_string(frame)) + ".png", picture.Png());
        }
    }
}

void AddChunkProp(Pack& pack, const std::string& name, const ZonePlan::Thing& thing) {
    const std::string path = ChunkPropPath(name);
    const ZonePlan level{.rolling = 0};
    Masonry masonry;
    masonry.Stand({0, 0, 0}, 0);
    Array children;
    if (thing.kind == "tent") {
        Tent(thing.color.rgb, masonry);
    } else if (thing.kind == "campfire") {
        Campfire(masonry);
        AddJson(
            pack, path + ".material.json",
            Members{{"shader", "Effect"}, {"values", Members{{"_BaseMap", ChunkPropPath("fire_tongues0")}}}});
        // Eight pictures at 12 a second make a cycle of two thirds of a second.
        children.push_back(Moving("fire_tongues", path, {0, 0.1f, 0}, {1.6f, 2.2f, 1.6f}, 12));
    } else if (thing.kind == "flag") {
        BuildThing({.kind = "pole", .height = thing.height}, Land(level), masonry);
        // Alpha testing suits a cloth whose alpha is either 0 or 1, and without culling its single
        // card shows from behind too.
        const Members values{{"_BaseMap", ChunkPropPath("flag_cloth0")},
                             {"_BaseColor", Numbers(Vec4(thing.color.rgb * 1.4f, 1))},
                             {"_Cull", 0}};
        AddJson(pack, path + ".material.json",
                Members{{"shader", "Unlit"},
                        {"keywords", Array{"_ALPHATEST_ON"}},
                        {"order", 2450},
                        {"values", values}});
        // The card is 3.2 wide and centred, so at x 1.7 it reaches from 0.1 to 3.3 and starts
        // right beside the pole.
        children.push_back(Moving("flag_cloth", path, {1.7f, thing.height - 2.2f, 0}, {3.2f, 2.3f, 1}, 10));
    } else {
        BuildThing(thing, Land(level), masonry);
    }
    // This must follow the building above, as solids added later would get no child object.
    for (const Masonry::Solid& solid : masonry.Solids())
        children.push_back(SolidObject(solid, MapObjectLayer));
    JsonValue object = Object(name, MapObjectLayer, {AddBuilt(pack, path + "_mesh", masonry)});
    object.Set("children", std::move(children));
    AddJson(pack, path + ".object.json", object);
}

}  // namespace ZoMobile::Tools
