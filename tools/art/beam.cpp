/*
 * Builds a cube of side 1 around the origin and packs it as a timber model. Each face has four
 * vertices of its own, 24 in all, so that its normal stays flat and its texture runs from 0 to 2.
 */
#include <glm/geometric.hpp>

#include "engine/draw/mesh.h"
#include "tools/drawing/model.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

void AddBeam(Pack& pack) {
    MeshData cube;
    for (const Vec3 out :
         {Vec3(1, 0, 0), Vec3(-1, 0, 0), Vec3(0, 1, 0), Vec3(0, -1, 0), Vec3(0, 0, 1), Vec3(0, 0, -1)}) {
        // Rotating the coordinates gives a direction square to out: (1, 0, 0) gets across (0, 0,
        // 1) and along (0, -1, 0). The cross product of across and along is out again, so the
        // corners run counterclockwise seen from outside.
        const Vec3 across(out.y, out.z, out.x), along = glm::cross(out, across);
        const auto first = static_cast<std::uint32_t>(cube.vertices.size());
        for (const Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
            cube.vertices.push_back(out / 2.0f + across * (corner.x - 0.5f) + along * (corner.y - 0.5f));
            cube.normals.push_back(out);
            cube.uvs.push_back(corner * 2.0f);
            cube.tints.push_back({0.62f, 0.46f, 0.32f, 1});
        }
        for (const std::uint32_t corner : {0, 1, 2, 0, 2, 3}) cube.indices.push_back(first + corner);
    }
    Model model;
    model.AddMesh(model.AddNode({.name = "Beam"}), cube, {model.AddMaterial({.name = "Timber"})});
    pack.Add("Zones/Props/beam.glb", model.Glb());
}

}  // namespace ZoMobile::Tools
