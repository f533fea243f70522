#pragma once

#include <memory>

#include "engine/physics/collision_mesh.h"

namespace ZoMobile {
inline namespace Engine {

/// The shape of a collider as it stands in the world.
struct PlacedShape {
    enum Kind { Box, Capsule, Mesh } kind = Box;
    Vec3 center{0}, halfSize{0};  ///< of a box
    Quat turn{1, 0, 0, 0};
    Vec3 ends[2]{};  ///< of a capsule's axis
    float radius = 0;
    std::shared_ptr<const CollisionMesh::Triangles> triangles;
    Mat4 toWorld{1}, toLocal{1};  ///< of a mesh
    Vec3 scale{1};
    Bounds bounds;
};

}  // namespace Engine
}  // namespace ZoMobile
