/*
 * Works out where a ray enters a turned box or a capsule, without the collision library. Distances
 * are in lengths of the direction, which the capsule needs to be 1. A miss, a start inside and a
 * shape behind the start all come out below 0.
 */
#include "engine/physics/ray_shapes.h"

#include <algorithm>
#include <limits>

namespace ZoMobile {
inline namespace Engine {

// In the box's own space each axis gives a stretch between two faces. From x = -5 along +x, half
// size 1 gives 4 to 6. The ray hits if the last entry comes before the first exit, and the face of
// that entry gives the normal.
ShapeHit RayMeetsBox(Vec3 origin, Vec3 direction, Vec3 center, const Quat& turn, Vec3 halfSize) {
    Quat back = glm::conjugate(turn);
    Vec3 from = back * (origin - center), along = back * direction;
    float enters = -1, leaves = std::numeric_limits<float>::max();
    int face = 0;
    for (int axis = 0; axis < 3; ++axis) {
        // A ray parallel to these faces would divide by zero; it misses if it runs outside them.
        if (along[axis] == 0) {
            if (std::abs(from[axis]) > halfSize[axis]) return {};
            continue;
        }
        float near = (-std::copysign(halfSize[axis], along[axis]) - from[axis]) / along[axis];
        float far = (std::copysign(halfSize[axis], along[axis]) - from[axis]) / along[axis];
        if (near > enters) {
            enters = near;
            face = axis;
        }
        leaves = std::min(leaves, far);
    }
    if (enters < 0 || enters > leaves) return {};
    Vec3 normal(0);
    normal[face] = -std::copysign(1.0f, along[face]);
    return {enters, turn * normal};
}

// In double precision: long rays against small figures would lose the radius among the squares.
using DVec3 = glm::dvec3;

static double MeetsSphere(DVec3 from, DVec3 along, double radius) {
    double b = glm::dot(from, along), c = glm::dot(from, from) - radius * radius;
    double h = b * b - c;
    return h < 0 || c < 0 ? -1 : -b - std::sqrt(h);
}

ShapeHit RayMeetsCapsule(Vec3 origin, Vec3 direction, Vec3 end, Vec3 otherEnd, float radius) {
    DVec3 along(direction), axis = DVec3(otherEnd) - DVec3(end), from = DVec3(origin) - DVec3(end);
    double length2 = glm::dot(axis, axis), share = 0, distance = -1;

    // The side: a circle, seen along the axis.
    double turned = glm::dot(axis, along), start = glm::dot(axis, from);
    // Nearly 0 when the ray runs along the axis. The side then has no usable solution, and only an
    // end can be hit.
    double a = length2 - turned * turned;
    if (a > length2 * 1e-9) {
        double b = length2 * glm::dot(from, along) - start * turned;
        double c = length2 * (glm::dot(from, from) - double(radius) * radius) - start * start;
        double h = b * b - a * c;
        if (h < 0) return {};
        distance = (-b - std::sqrt(h)) / a;
        share = (start + distance * turned) / length2;
    } else {
        share = turned > 0 ? 0 : 1;  // along the axis, the end that it comes to first counts
    }
    // Beyond the side, the rounded end decides: a share of 1.3 tests the sphere at otherEnd. An
    // axis without length leaves a single sphere.
    if (length2 == 0 || share <= 0 || share >= 1 || a <= length2 * 1e-9) {
        share = share > 0.5 && length2 > 0 ? 1 : 0;
        distance = MeetsSphere(from - axis * share, along, radius);
    }
    if (distance < 0) return {};
    DVec3 normal = (from + along * distance - axis * share) / std::max(double(radius), 1e-9);
    return {static_cast<float>(distance), Vec3(normal)};
}

}  // namespace Engine
}  // namespace ZoMobile
