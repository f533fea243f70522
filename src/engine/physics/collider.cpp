/*
 * Places colliders in the world and tests rays against them. Each kind describes itself in its
 * object's own space through LocalShape; Place turns that into world measures and keeps them until
 * Changed marks them stale, so the work waits for the next question. Raycast and WorldBounds both
 * rely on Place. Enabling ties a collider to the Physics of its world, which hears of later
 * changes through Await.
 */
#include "engine/physics/collider.h"

#include <algorithm>

#include "engine/physics/physics.h"
#include "engine/physics/ray_shapes.h"
#include "engine/physics/triangles.h"

namespace ZoMobile {
inline namespace Engine {

static constexpr int NoAxis = -1;

SceneObject& RayHit::Object() const { return collider->Owner(); }

void Collider::OnEnabled() {
    physics_ = &Physics::Of(InWorld());
    physics_->Await(*this);
}

void Collider::OnDisabled() {
    physics_->Remove(*this);
    // From here on Raycast finds nothing and Changed no longer calls Await.
    physics_ = nullptr;
}

void Collider::Changed() {
    // Marked even while disabled, so that the old place is not used after enabling. One that
    // already waits is not announced again.
    stale_ = true;
    if (physics_ && !waiting_) physics_->Await(*this);
}

static Bounds Around(Vec3 a, Vec3 b, float radius) {
    return {(a + b) * 0.5f, glm::abs(b - a) * 0.5f + radius};
}

const PlacedShape& Collider::Place() const {
    if (!stale_) return placed_;
    stale_ = false;
    Shape shape = LocalShape();
    const SceneObject& object = Owner();
    Vec3 scale = glm::abs(object.WorldScale());
    // Starting from a fresh value drops the triangles of a mesh that has since been taken away.
    placed_ = {.kind = shape.kind, .turn = object.Rotation()};
    placed_.center = TransformPoint(object.ToWorld(), shape.center);
    switch (shape.kind) {
        case PlacedShape::Box:
            placed_.halfSize = glm::abs(shape.halfSize) * scale;
            placed_.bounds = Bounds{Vec3(0), placed_.halfSize}.Moved(
                ZoMobile::Placement(placed_.center, placed_.turn, Vec3(1)));
            break;
        case PlacedShape::Capsule: {
            Vec3 across = scale, along(0);
            if (shape.axis != NoAxis) {
                across[shape.axis] = 0;
                along[shape.axis] = 1;
            }
            // With scale (2, 3, 1), axis 1, radius 0.5 and height 2, the radius becomes 1 and the
            // height 6, so the ends lie 2 from the center. A capsule too short for its radius
            // becomes a sphere, as does one without an axis, whose reach is zero.
            placed_.radius = shape.radius * std::max({across.x, across.y, across.z});
            float height = glm::dot(along, scale) * shape.height;
            Vec3 reach = placed_.turn * along * std::max(height / 2 - placed_.radius, 0.0f);
            placed_.ends[0] = placed_.center - reach;
            placed_.ends[1] = placed_.center + reach;
            placed_.bounds = Around(placed_.ends[0], placed_.ends[1], placed_.radius);
            break;
        }
        case PlacedShape::Mesh:
            placed_.bounds = {placed_.center, Vec3(0)};
            // An object flattened to nothing along an axis has no inverse matrix. It keeps no
            // triangles, so Hit finds nothing, and its bounds are a point.
            if (!shape.mesh || std::abs(glm::determinant(glm::mat3(object.ToWorld()))) < 1e-12f) break;
            placed_.triangles = shape.mesh->Data();
            placed_.toWorld = object.ToWorld();
            placed_.toLocal = object.ToLocal();
            placed_.scale = object.WorldScale();
            placed_.bounds = placed_.triangles->Box().Moved(placed_.toWorld);
            break;
    }
    return placed_;
}

Bounds Collider::WorldBounds() const { return Place().bounds; }

RayHit Collider::Raycast(const Ray& ray, float distance) const {
    return physics_ ? Hit(ray.origin, Normalized(ray.direction), distance) : RayHit{};
}

RayHit Collider::Hit(Vec3 origin, Vec3 direction, float distance) const {
    const PlacedShape& placed = Place();
    ShapeHit hit;
    switch (placed.kind) {
        case PlacedShape::Box:
            hit = RayMeetsBox(origin, direction, placed.center, placed.turn, placed.halfSize);
            break;
        case PlacedShape::Capsule:
            hit = RayMeetsCapsule(origin, direction, placed.ends[0], placed.ends[1], placed.radius);
            break;
        case PlacedShape::Mesh: {
            if (!placed.triangles) return {};
            // The ray is taken into the mesh's space instead of moving the triangles. The share of
            // the way is the same in both spaces: 0.25 of a distance of 8 is 2 in the world.
            auto found =
                placed.triangles->Raycast(TransformPoint(placed.toLocal, origin),
                                          TransformPoint(placed.toLocal, origin + direction * distance));
            if (!found) return {};
            hit.distance = found->share * distance;
            // The transposed inverse keeps the normal upright on its face under uneven scale.
            hit.normal = Normalized(glm::transpose(glm::mat3(placed.toLocal)) * found->normal);
            break;
        }
    }
    if (hit.distance < 0 || hit.distance > distance) return {};
    return {origin + direction * hit.distance, hit.normal, hit.distance, const_cast<Collider*>(this)};
}

// ---- The shapes

void BoxCollider::Set(Vec3 center, Vec3 size) {
    center_ = center;
    size_ = size;
    Changed();
}
Collider::Shape BoxCollider::LocalShape() const {
    return {.kind = PlacedShape::Box, .center = center_, .halfSize = size_ * 0.5f};
}

void SphereCollider::Set(Vec3 center, float radius) {
    center_ = center;
    radius_ = radius;
    Changed();
}
Collider::Shape SphereCollider::LocalShape() const {
    return {.kind = PlacedShape::Capsule, .center = center_, .radius = radius_, .axis = NoAxis};
}

void CapsuleCollider::Set(Vec3 center, float radius, float height, int axis) {
    center_ = center;
    radius_ = radius;
    height_ = height;
    axis_ = axis;
    Changed();
}
Collider::Shape CapsuleCollider::LocalShape() const {
    // Place uses the axis as an index into a vector, so it is limited here whatever was set: 7
    // counts as 2.
    return {.kind = PlacedShape::Capsule,
            .center = center_,
            .radius = radius_,
            .height = height_,
            .axis = std::clamp(axis_, 0, 2)};
}

void MeshCollider::SetMesh(Ref<CollisionMesh> mesh) {
    mesh_ = std::move(mesh);
    Changed();
}
Collider::Shape MeshCollider::LocalShape() const { return {.kind = PlacedShape::Mesh, .mesh = mesh_.Get()}; }

}  // namespace Engine
}  // namespace ZoMobile
