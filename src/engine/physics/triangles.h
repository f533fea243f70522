#pragma once

#include <memory>
#include <optional>

#include "engine/physics/collision_mesh.h"

class btBvhTriangleMeshShape;
class btTriangleIndexVertexArray;

// Between this room's own sources.

namespace ZoMobile {
inline namespace Engine {

class CollisionMesh::Triangles {
public:
    Triangles(std::vector<Vec3> vertices, std::vector<std::uint32_t> indices);
    ~Triangles();

    struct Hit {
        float share;  ///< of the way from one end to the other
        Vec3 normal;  ///< towards the start
    };
    std::optional<Hit> Raycast(Vec3 from, Vec3 to) const;
    /// None without a triangle. The library never changes it, but asks for a plain pointer.
    btBvhTriangleMeshShape* Shape() const { return shape_.get(); }
    const std::vector<Vec3>& Vertices() const { return vertices_; }
    const Bounds& Box() const { return box_; }

private:
    std::vector<Vec3> vertices_;
    std::vector<std::uint32_t> indices_;
    Bounds box_;
    std::unique_ptr<btTriangleIndexVertexArray> view_;
    std::unique_ptr<btBvhTriangleMeshShape> shape_;
};

}  // namespace Engine
}  // namespace ZoMobile
