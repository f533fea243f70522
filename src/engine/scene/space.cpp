/*
 * Holds the arithmetic for turns, directions, gradual movement and boxes. Angles go in and out in
 * degrees and become radians only for glm and the standard functions. Normalized gives zero for
 * vectors that are too short, and LookRotation and FromTo test for that zero to detect a missing
 * direction.
 */
#include "engine/scene/space.h"

#include <glm/geometric.hpp>
#include <glm/gtc/matrix_transform.hpp>

#include "base/numbers.h"

namespace ZoMobile {
inline namespace Engine {

static constexpr float ShortestVector = 0.00001f;

// fmod keeps the sign, so -90 becomes 270 and 725 becomes 5.
static float Positive(float degrees) {
    float turned = std::fmod(degrees, 360.0f);
    return turned < 0 ? turned + 360.0f : turned;
}

Quat FromEuler(Vec3 degrees) {
    Vec3 angles = glm::radians(degrees);
    // The rightmost factor acts first: roll, then pitch, then yaw. ToEuler relies on this order.
    return glm::angleAxis(angles.y, Vec3(0, 1, 0)) * glm::angleAxis(angles.x, Vec3(1, 0, 0)) *
           glm::angleAxis(angles.z, Vec3(0, 0, 1));
}

Vec3 ToEuler(const Quat& rotation) {
    Vec3 forward = rotation * Vec3(0, 0, 1), right = rotation * Vec3(1, 0, 0), up = rotation * Vec3(0, 1, 0);
    // Pitch x takes forward.y to -sin(x). Rounding can push it just past 1, where asin would give
    // NaN, hence the clamp.
    float x = std::asin(Clamp(-forward.y, -1.0f, 1.0f));
    // Looking straight up or down, yaw and roll are one turn: it counts as yaw.
    if (std::abs(forward.y) > 0.99999f)
        return {Positive(glm::degrees(x)), Positive(glm::degrees(std::atan2(-right.z, right.x))), 0};
    // right.y and up.y are the sine and cosine of the roll, both times cos(x), which cancels in
    // atan2.
    return {Positive(glm::degrees(x)), Positive(glm::degrees(std::atan2(forward.x, forward.z))),
            Positive(glm::degrees(std::atan2(right.y, up.y)))};
}

Quat LookRotation(Vec3 forward, Vec3 up) {
    Vec3 z = Normalized(forward);
    if (z == Vec3(0)) return {1, 0, 0, 0};
    Vec3 x = Normalized(glm::cross(up, z));
    // The cross product vanishes when forward is parallel to up, so no side axis exists and the
    // shortest turn from +z is used.
    if (x == Vec3(0)) return FromTo({0, 0, 1}, z);
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

Quat FromTo(Vec3 from, Vec3 to) {
    Vec3 a = Normalized(from), b = Normalized(to);
    if (a == Vec3(0) || b == Vec3(0)) return {1, 0, 0, 0};
    float cosine = glm::dot(a, b);
    // For opposite directions the formula below would normalize almost nothing. Any axis at right
    // angles to a serves for a half turn; the test on a.y avoids crossing a with a nearly parallel
    // one.
    if (cosine < -0.99999f) {
        Vec3 axis = std::abs(a.y) < 0.9f ? glm::cross(a, Vec3(0, 1, 0)) : glm::cross(a, Vec3(1, 0, 0));
        return glm::angleAxis(glm::radians(180.0f), glm::normalize(axis));
    }
    Vec3 axis = glm::cross(a, b);
    // 1 + cosine and the cross product are the half-angle quaternion before scaling. At 90 degrees
    // that is 1 and a unit axis, normalized to 0.707 each, the cosine and sine of 45.
    return glm::normalize(Quat(1 + cosine, axis.x, axis.y, axis.z));
}

float AngleBetween(const Quat& a, const Quat& b) {
    // q and -q are the same turn, so the sign is dropped.
    float cosine = std::min(std::abs(glm::dot(a, b)), 1.0f);
    // The arc cosine cannot tell such small angles from rounding.
    return cosine > 0.999999f ? 0 : glm::degrees(2 * std::acos(cosine));
}

Quat RotateTowards(const Quat& from, const Quat& to, float mostDegrees) {
    float angle = AngleBetween(from, to);
    return angle <= mostDegrees || angle == 0 ? to : glm::slerp(from, to, mostDegrees / angle);
}

float DeltaAngle(float from, float to) {
    // From 350 to 10 gives 20; from 10 to 350 gives 340 and so -20.
    float turn = Positive(to - from);
    return turn > 180 ? turn - 360 : turn;
}

Vec3 Normalized(Vec3 vector) {
    float length = glm::length(vector);
    return length < ShortestVector ? Vec3(0) : vector / length;
}

float PlanarDistance(Vec3 a, Vec3 b) { return glm::length(Vec2(a.x - b.x, a.z - b.z)); }

Vec3 MoveTowards(Vec3 from, Vec3 to, float most) {
    float distance = glm::distance(from, to);
    return distance <= most || distance == 0 ? to : from + (to - from) * (most / distance);
}

float MoveTowards(float from, float to, float most) {
    return std::abs(to - from) <= most ? to : from + std::copysign(most, to - from);
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float frameTime,
                 float fastest) {
    // Without elapsed time the velocity stays as it is, too.
    if (frameTime <= 0) return current;
    smoothTime = std::max(smoothTime, 0.0001f);
    // A critically damped spring; the polynomial stands for exp(-x).
    float omega = 2 / smoothTime, x = omega * frameTime;
    float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    float farthest = fastest * smoothTime;
    // A target farther off than `farthest` is replaced by a nearer one, which bounds the speed.
    float change = Clamp(current - target, -farthest, farthest);
    float limited = current - change;
    // From 0 to 10 at rest, with smoothTime 0.2 and frameTime 0.02: omega is 10, decay about 0.82,
    // step -2, the new velocity about 16.4 and the result about 0.17.
    float step = (velocity + omega * change) * frameTime;
    velocity = (velocity - omega * step) * decay;
    float next = limited + (change + step) * decay;
    if ((target > current) == (next > target)) {  // never beyond the target
        next = target;
        velocity = 0;
    }
    return next;
}

Vec3 SmoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float smoothTime, float frameTime) {
    for (int axis = 0; axis < 3; ++axis)
        current[axis] = SmoothDamp(current[axis], target[axis], velocity[axis], smoothTime, frameTime);
    return current;
}

Vec3 TransformPoint(const Mat4& matrix, Vec3 point) { return Vec3(matrix * Vec4(point, 1)); }
Vec3 TransformDirection(const Mat4& matrix, Vec3 direction) { return glm::mat3(matrix) * direction; }

void Bounds::Include(Vec3 point) { Include(Bounds{point, Vec3(0)}); }

void Bounds::Include(const Bounds& other) {
    // Both corners are read before center changes, as Min and Max depend on it. A default Bounds
    // is a point at the origin, so including into it keeps the origin inside.
    Vec3 low = glm::min(Min(), other.Min()), high = glm::max(Max(), other.Max());
    center = (low + high) * 0.5f;
    extents = (high - low) * 0.5f;
}

Bounds Bounds::Moved(const Mat4& matrix) const {
    Vec3 reach(0);
    // Absolute values let each box axis reach outward whatever its sign. A box with extents 1
    // turned 45 degrees about y reaches 0.707 + 0.707 = 1.414 along x.
    for (int axis = 0; axis < 3; ++axis) reach += glm::abs(Vec3(matrix[axis])) * extents[axis];
    return {TransformPoint(matrix, center), reach};
}

}  // namespace Engine
}  // namespace ZoMobile
