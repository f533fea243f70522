/*
 * Turns a solid of masonry into a scene object with colliders, and makes the unit block that its
 * mesh collider names. Both go by one path, so a pack holding such objects needs AddSolidBlock as
 * well.
 */
#include "tools/zones/solids.h"

#include "tools/zones/files.h"

namespace ZoMobile::Tools {

static constexpr const char* Block = "Zones/block";

JsonValue SolidObject(const Masonry::Solid& solid, int layer) {
    JsonValue::Array shapes{JsonValue::Members{{"type", "BoxCollider"}, {"size", Numbers(Vec3(1))}}};
    if (solid.name.starts_with("Collision_"))
        shapes.push_back(JsonValue::Members{{"type", "MeshCollider"}, {"mesh", Block}});
    JsonValue object = Object(solid.name, layer, shapes);
    const Vec3 turn(0, solid.turn, 0);
    object.Set("position", Numbers(solid.place + FromEuler(turn) * solid.center));
    object.Set("rotation", Numbers(turn));
    object.Set("scale", Numbers(solid.size));
    return object;
}

void AddSolidBlock(Pack& pack) {
    MeshData block;
    // The bits of the number choose x, y and z: corner 5 lies at (0.5, -0.5, 0.5).
    for (int corner = 0; corner < 8; ++corner)
        block.vertices.push_back(Vec3(corner & 1, corner >> 1 & 1, corner >> 2) - 0.5f);
    block.indices = {0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                     2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5};
    block.ComputeNormals();
    block.uvs.resize(8);
    AddMesh(pack, Block, block);
}

}  // namespace ZoMobile::Tools
