/*
 * Builds the fires, dust and beams as three models of loose upright quads. AddSheet appends one
 * quad to a mesh, and AddModel packs the finished mesh under its name.
 */
#include "base/numbers.h"
#include "tools/drawing/model.h"
#include "tools/drawing/painting.h"
#include "tools/pack/pack.h"

// What floats in the halls of the character selection, as upright sheets that look at the camera. The
// shaders of login/characters/hall_air.h make fire, dust and beams of light of them; tints say how.

namespace ZoMobile::Tools {

static void AddSheet(MeshData& mesh, Vec3 middle, Vec2 size, const Color& tint) {
    // Indices count from the vertices already there, so many quads can share a mesh: the second
    // one starts at 4.
    const auto first = static_cast<std::uint32_t>(mesh.vertices.size());
    for (Vec2 uv : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
        mesh.vertices.push_back(middle + Vec3((uv - 0.5f) * size, 0));
        mesh.uvs.push_back(uv);
        mesh.tints.push_back(tint);
    }
    for (std::uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.indices.push_back(first + corner);
}

static void AddModel(Pack& pack, const std::string& name, const MeshData& mesh) {
    Model model;
    model.AddMesh(model.AddNode({.name = name}), mesh, {model.AddMaterial({.name = name})});
    pack.Add("ZoChrSelect/Halls/" + name + ".glb", model.Glb());
}

void BuildHallAir(Pack& pack) {
    MeshData fires;
    float number = 0;
    // These places match the fire bowls in halls.cpp and have to move with them. The first tint
    // number differs from fire to fire, 0.21 to 0.84; the second is 1 on the wide sheet and 0 on
    // the narrow one.
    for (float z : {2.7f, 6.6f})
        for (float side : {-1.95f, 1.95f}) {
            number += 0.21f;
            AddSheet(fires, {side, 1.5f, z - 0.1f}, {2.9f, 2.9f}, {number, 1, 0, 1});
            AddSheet(fires, {side, 1.58f, z}, {0.85f, 1.2f}, {number, 0, 0, 1});
        }
    AddModel(pack, "fires", fires);

    MeshData dust;
    for (int i = 0; i < 260; ++i) {
        // Draws depend only on the mote and the purpose, so each build gives the same dust.
        auto random = [i](int what) { return Noise(Vec2(i * 7 + 1, what), 4096, 11); };
        const float size = 0.008f + 0.02f * random(5) * random(6);
        AddSheet(dust, {random(1) * 8 - 4, random(2) * 3.6f, random(3) * 7.5f - 2.2f}, Vec2(size),
                 {random(7), random(8), 0.3f + 0.7f * random(9), 1});
    }
    AddModel(pack, "dust", dust);

    MeshData beams;
    // Listed from the far end of the hall to the near one.
    for (float z : {9.5f, 6.0f, 2.4f}) AddSheet(beams, {0, 3.6f, z}, {9, 8}, {z / 10, 0, 0, 1});
    AddModel(pack, "beams", beams);
}

}  // namespace ZoMobile::Tools
