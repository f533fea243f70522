/*
 * Keeps triangles together with a Bullet search tree for casting rays at them. Prepare checks the
 * input and builds all of it into one constant object, which a CollisionMesh then shares by
 * pointer. No triangles at all is valid: there is no tree then, and rays find nothing.
 */
#include "engine/physics/collision_mesh.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include "base/errors.h"
#include "engine/physics/library_types.h"
#include "engine/physics/triangles.h"

namespace ZoMobile {
inline namespace Engine {

static constexpr std::size_t MostTriangles = 1 << 21;  // what the search tree can number

std::shared_ptr<const CollisionMesh::Triangles> CollisionMesh::Prepare(std::vector<Vec3> vertices,
                                                                       std::vector<std::uint32_t> indices) {
    return std::make_shared<const Triangles>(std::move(vertices), std::move(indices));
}

const std::vector<Vec3>& CollisionMesh::Vertices() const { return triangles_->Vertices(); }

Bounds CollisionMesh::LocalBounds() const { return triangles_->Box(); }

CollisionMesh::Triangles::Triangles(std::vector<Vec3> vertices, std::vector<std::uint32_t> indices)
    : vertices_(std::move(vertices)), indices_(std::move(indices)) {
    if (indices_.size() % 3 != 0) throw DataError("a triangle has three corners");
    if (indices_.size() / 3 > MostTriangles) throw DataError("too many triangles for one collision mesh");
    // Checked before building, because Bullet follows the indices without checks of its own.
    for (std::uint32_t index : indices_)
        if (index >= vertices_.size()) throw DataError("a triangle's corner is beyond the vertices");
    // One infinite or undefined coordinate makes the whole sum so, which saves testing three.
    for (Vec3 vertex : vertices_)
        if (!std::isfinite(vertex.x + vertex.y + vertex.z)) throw DataError("a vertex is nowhere");
    if (indices_.empty()) return;

    box_ = {vertices_[indices_[0]], Vec3(0)};
    // Only vertices that a triangle uses count, so stray ones do not widen the box.
    for (std::uint32_t index : indices_) box_.Include(vertices_[index]);
    btIndexedMesh mesh;
    mesh.m_numTriangles = static_cast<int>(indices_.size() / 3);
    // Bullet keeps these pointers and copies nothing, so both vectors must stay unchanged for as
    // long as the shape lives, and so must the view.
    mesh.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(indices_.data());
    mesh.m_triangleIndexStride = 3 * sizeof(std::uint32_t);
    mesh.m_numVertices = static_cast<int>(vertices_.size());
    mesh.m_vertexBase = reinterpret_cast<const unsigned char*>(vertices_.data());
    mesh.m_vertexStride = sizeof(Vec3);
    mesh.m_vertexType = PHY_FLOAT;
    view_ = std::make_unique<btTriangleIndexVertexArray>();
    view_->addIndexedMesh(mesh, PHY_INTEGER);
    shape_ = std::make_unique<btBvhTriangleMeshShape>(view_.get(), true);
    shape_->setMargin(0);
}

CollisionMesh::Triangles::~Triangles() = default;

std::optional<CollisionMesh::Triangles::Hit> CollisionMesh::Triangles::Raycast(Vec3 from, Vec3 to) const {
    struct Nearest final : btTriangleRaycastCallback {
        using btTriangleRaycastCallback::btTriangleRaycastCallback;
        btScalar reportHit(const btVector3& normal, btScalar share, int, int) override {
            hit = {share, Ours(normal)};
            // The returned share becomes the new limit of the search, so that only nearer
            // triangles are reported afterwards and the last hit kept is the nearest.
            return share;
        }
        std::optional<Hit> hit;
    };
    if (!shape_) return {};
    Nearest nearest(As<btVector3>(from), As<btVector3>(to));
    shape_->performRaycast(&nearest, nearest.m_from, nearest.m_to);
    return nearest.hit;
}

}  // namespace Engine
}  // namespace ZoMobile
