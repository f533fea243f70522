/*
 * Moves an upright capsule through the colliders of its world. Move cuts the motion into short
 * steps, and after the sideways and the vertical part of each one PushOut frees the capsule from
 * what it stands in. For that, PushOut collects the colliders near by, has Deepest measure them
 * with Bullet's distance test, corrects the deepest overlap alone and looks again. All this works
 * on a Body, a copy of the placement; the object itself is moved once, at the end.
 */
#include "engine/physics/character_controller.h"

#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btConcaveShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btVoronoiSimplexSolver.h>

#include <algorithm>

#include "engine/physics/library_types.h"
#include "engine/physics/physics.h"
#include "engine/physics/solid.h"

namespace ZoMobile {
inline namespace Engine {

// A move is cut into steps in which the capsule cannot pass through a wall.
static constexpr float LongestStep = 0.5f;  ///< of the radius
static constexpr int MostSteps = 64;
static constexpr int Passes = 4;
// Overlaps up to this depth are left alone, and depths that differ by less count as equal.
static constexpr float Touching = 0.001f;

/// The capsule on its way.
struct CharacterController::Body {
    Vec3 center;
    // The length runs between the centres of the round ends, so the whole height is length + 2 *
    // radius.
    float radius, length;
    float Feet() const { return center.y - length / 2 - radius; }
};

namespace {
/// The deepest place at which a capsule stands in something.
struct Deepest {
    const btCapsuleShape& capsule;
    btTransform at;
    float walkable;

    float depth = Touching;
    Vec3 point{0}, normal{0};  ///< on the other, and the way out
    bool flat = false;         ///< the face that it touches can be walked on

    void Meet(const btConvexShape& solid, const btTransform& place, const btVector3* face = nullptr) {
        btVoronoiSimplexSolver simplex;
        btGjkEpaPenetrationDepthSolver overlaps;
        btGjkPairDetector detector(&capsule, &solid, &simplex, &overlaps);
        btDiscreteCollisionDetectorInterface::ClosestPointInput input;
        input.m_transformA = at;
        input.m_transformB = place;
        struct : btStorageResult {
            void setShapeIdentifiersA(int, int) override {}
            void setShapeIdentifiersB(int, int) override {}
        } result;
        detector.getClosestPoints(input, result, nullptr);
        // Bullet gives overlaps as negative distances. When it reports nothing, the distance keeps
        // its huge starting value and the test below returns.
        float found = -result.m_distance;
        // The sign is dropped because a triangle's corners may run either way round.
        bool isFlat = std::abs((face ? *face : result.m_normalOnSurfaceB).y()) >= walkable;
        // At the edge of a step its top and its side are equally deep: the top counts.
        bool deeper = found > depth + Touching || (found > depth - Touching && isFlat && !flat);
        if (found <= Touching || !deeper) return;
        depth = found;
        point = Ours(result.m_closestPointInB);
        normal = Ours(result.m_normalOnSurfaceB);
        flat = isFlat;
    }
    void MeetTriangle(const btVector3& a, const btVector3& b, const btVector3& c, const btTransform& place) {
        btTriangleShape triangle(a, b, c);
        triangle.setMargin(0);
        btVector3 face = (b - a).cross(c - a);
        // A triangle without area has no normal, and normalizing it would divide by zero.
        if (face.fuzzyZero()) return;
        face = place.getBasis() * face.normalized();
        Meet(triangle, place, &face);
    }
    // The box is tested as twelve triangles, two for each side, so that Meet knows the slope of
    // the side itself and not just the direction of the contact.
    void MeetBox(const btVector3& half, const btTransform& place) {
        for (int axis = 0; axis < 3; ++axis) {
            btVector3 out(0, 0, 0), across(0, 0, 0), along(0, 0, 0);
            out[axis] = half[axis];
            across[(axis + 1) % 3] = half[(axis + 1) % 3];
            along[(axis + 2) % 3] = half[(axis + 2) % 3];
            for (const btVector3& face : {out, -out}) {
                MeetTriangle(face - across - along, face + across - along, face + across + along, place);
                MeetTriangle(face - across - along, face + across + along, face - across + along, place);
            }
        }
    }
};

struct EachTriangle final : btTriangleCallback {
    EachTriangle(Deepest& deepest, const btTransform& place) : deepest(deepest), place(place) {}
    void processTriangle(btVector3* corners, int, int) override {
        deepest.MeetTriangle(corners[0], corners[1], corners[2], place);
    }
    Deepest& deepest;
    const btTransform& place;
};
}  // namespace

unsigned CharacterController::PushOut(Body& body) const {
    unsigned touched = NoContact;
    btCapsuleShape capsule(body.radius, body.length);
    // Leaving one obstacle can push the capsule into another, so the search is repeated from the
    // new place, with a new box, until nothing is deep enough or the passes run out.
    for (int pass = 0; pass < Passes; ++pass) {
        Deepest deepest{capsule, btTransform(btQuaternion::getIdentity(), As<btVector3>(body.center)),
                        std::cos(glm::radians(steepest))};
        Bounds box{body.center, {body.radius, body.length / 2 + body.radius, body.radius}};
        auto meet = [&](Collider& other) {
            if (&other == this || other.Trigger()) return;
            const PlacedShape& shape = other.Place();
            auto meetSolid = [&](btCollisionShape& solid, const btTransform& place) {
                if (shape.kind == PlacedShape::Box) {
                    deepest.MeetBox(As<btVector3>(shape.halfSize), place);
                } else if (shape.kind == PlacedShape::Capsule) {
                    deepest.Meet(static_cast<btConvexShape&>(solid), place);
                } else {
                    btVector3 low, high;
                    // The triangle search wants its box in the shape's own space, hence the
                    // capsule's place relative to the shape.
                    capsule.getAabb(place.inverse() * deepest.at, low, high);
                    EachTriangle each(deepest, place);
                    static_cast<btConcaveShape&>(solid).processAllTriangles(&each, low, high);
                }
            };
            AsSolid(shape, std::ref(meetSolid));
        };
        physics_->Within(box, std::ref(meet));
        if (deepest.depth <= Touching) break;

        Vec3 normal = deepest.normal, aside(normal.x, 0, normal.z);
        // The order of the cases matters: ground first, then step edges, which would otherwise
        // count as walls, then walls, and last what is overhead.
        if (normal.y >= deepest.walkable) {
            // Straight up, so that it does not slide down where it can stand.
            body.center.y += deepest.depth / normal.y;
            touched |= BelowContact;
        } else if (normal.y > 0 && deepest.flat && deepest.point.y - body.Feet() <= highestStep) {
            // The edge of a step: the round end of the capsule rests on it.
            Vec3 beside = deepest.point - body.center;
            float far2 = beside.x * beside.x + beside.z * beside.z;
            // Height of the round end's centre above the edge: with a radius of 0.5 and an edge
            // 0.3 from the axis it is 0.4. The max keeps the root valid for an edge farther out
            // than the radius.
            float rise = std::sqrt(std::max(body.radius * body.radius - far2, 0.0f));
            body.center.y = deepest.point.y + rise + body.length / 2;
            touched |= BelowContact;
        } else if (normal.y > -0.5f) {
            // Aside, so that it is not lifted up what is too steep.
            body.center += aside * (deepest.depth / glm::dot(aside, aside));
            touched |= SideContact;
        } else {
            body.center += normal * deepest.depth;
            touched |= AboveContact;
        }
    }
    return touched;
}

unsigned CharacterController::Move(Vec3 motion) {
    // Without a world, as while disabled, the object stays where it is.
    if (!physics_) return contacts_ = NoContact;
    const PlacedShape& placed = Place();
    Body body{placed.center, placed.radius, glm::length(placed.ends[1] - placed.ends[0])};
    Vec3 start = body.center;
    contacts_ = NoContact;
    if (body.radius <= 0) return contacts_;

    float longest = body.radius * LongestStep;
    // A radius of 0.5 allows steps of 0.25, so a motion of length 1 takes 4. At least one step is
    // made, so even a zero motion pushes the capsule out and finds the ground.
    int steps = std::clamp(static_cast<int>(std::ceil(glm::length(motion) / longest)), 1, MostSteps);
    Vec3 step = motion / static_cast<float>(steps);
    // Takes effect when MostSteps is reached: with a radius of 0.5 a move ends after 64 * 0.25 =
    // 16, and the rest of the motion is dropped.
    if (glm::length(step) > longest) step *= longest / glm::length(step);
    Vec3 across(step.x, 0, step.z);
    for (int i = 0; i < steps; ++i) {
        body.center += across;
        unsigned touched = PushOut(body);
        body.center.y += step.y;
        touched |= PushOut(body);
        // Side and above contacts add up over the whole move, but the ground counts from the
        // latest step alone, so walking off a ledge ends Grounded().
        contacts_ = (contacts_ & ~BelowContact) | touched;
    }
    // The difference is added because the capsule's center may lie apart from the object's
    // position.
    Owner().SetPosition(Owner().Position() + body.center - start);
    return contacts_;
}

void CharacterController::Set(Vec3 center, float radius, float height) {
    center_ = center;
    radius_ = radius;
    height_ = height;
    Changed();
}

Collider::Shape CharacterController::LocalShape() const {
    return {.kind = PlacedShape::Capsule, .center = center_, .radius = radius_, .height = height_};
}

}  // namespace Engine
}  // namespace ZoMobile
