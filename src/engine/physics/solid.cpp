/*
 * Builds a Bullet shape on the stack and lends it to `use` for the length of the call, so neither
 * the shape nor its place may be kept. For a mesh without triangles `use` is not called.
 */
#include "engine/physics/solid.h"

#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>

#include "engine/physics/library_types.h"
#include "engine/physics/triangles.h"

namespace ZoMobile {
inline namespace Engine {

void AsSolid(const PlacedShape& shape,
             const std::function<void(btCollisionShape& solid, const btTransform& place)>& use) {
    btTransform place(As<btQuaternion>(shape.turn), As<btVector3>(shape.center));
    if (shape.kind == PlacedShape::Box) {
        btBoxShape box(As<btVector3>(shape.halfSize));
        box.setMargin(0);  // else its edges are round
        use(box, place);
    } else if (shape.kind == PlacedShape::Capsule) {
        Vec3 axis = shape.ends[1] - shape.ends[0];
        // Bullet's capsule stands along y around its middle, so center must lie midway between the
        // ends. Its height leaves out the round ends: an axis of 2 with radius 0.5 is 3 tall.
        place.setRotation(As<btQuaternion>(FromTo({0, 1, 0}, axis)));
        btCapsuleShape capsule(shape.radius, glm::length(axis));
        use(capsule, place);
    } else if (shape.triangles && shape.triangles->Shape()) {
        btScaledBvhTriangleMeshShape mesh(shape.triangles->Shape(), As<btVector3>(shape.scale));
        mesh.setMargin(0);
        use(mesh, place);
    }
}

}  // namespace Engine
}  // namespace ZoMobile
