#pragma once

#include <glm/gtc/quaternion.hpp>
#include <glm/mat4x4.hpp>

#include "base/vectors.h"

namespace ZoMobile {
inline namespace Engine {

using Quat = glm::quat;
using Mat4 = glm::mat4;

// Angles are in degrees. Yaw 0 looks along +z and grows clockwise from above; Euler angles apply z, then
// x, then y.
Quat FromEuler(Vec3 degrees);
Vec3 ToEuler(const Quat& rotation);  ///< each 0 to 360
/// Looks along `forward`; `up` is where the top points as far as possible.
Quat LookRotation(Vec3 forward, Vec3 up = {0, 1, 0});
/// The shortest turn that takes one direction to the other.
Quat FromTo(Vec3 from, Vec3 to);
Quat RotateTowards(const Quat& from, const Quat& to, float mostDegrees);
/// A share of the short way from one turn to the other.
inline Quat Between(const Quat& from, const Quat& to, float share) {
    // Between turns as near as two frames of a motion, the straight way is less than 0.02 degrees off.
    const float cosine = glm::dot(from, to);
    if (std::abs(cosine) < 0.99f) return glm::slerp(from, to, share);
    const Quat turn = from * (1 - share) + to * std::copysign(share, cosine);
    return turn * (1 / glm::length(turn));
}
float AngleBetween(const Quat& a, const Quat& b);
/// The way from one yaw to another, -180 to 180.
float DeltaAngle(float from, float to);

/// Zero for a vector shorter than 0.00001.
Vec3 Normalized(Vec3 vector);
/// Over the ground: heights don't count.
float PlanarDistance(Vec3 a, Vec3 b);
Vec3 MoveTowards(Vec3 from, Vec3 to, float most);
float MoveTowards(float from, float to, float most);
/// Follows a target like a damped spring; `velocity` is kept by the caller.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float frameTime,
                 float fastest = 1e9f);
Vec3 SmoothDamp(Vec3 current, Vec3 target, Vec3& velocity, float smoothTime, float frameTime);

inline Mat4 Placement(Vec3 position, const Quat& rotation, Vec3 scale) {
    const glm::mat3 axes = glm::mat3_cast(rotation);
    return {Vec4(axes[0] * scale.x, 0), Vec4(axes[1] * scale.y, 0), Vec4(axes[2] * scale.z, 0),
            Vec4(position, 1)};
}
/// outer * inner, for an inner one that only moves, turns and scales. Crowds need it for every joint.
inline Mat4 Within(const Mat4& outer, const Mat4& inner) {
    auto axis = [&](const Vec4& v) { return outer[0] * v.x + outer[1] * v.y + outer[2] * v.z; };
    return {axis(inner[0]), axis(inner[1]), axis(inner[2]), axis(inner[3]) + outer[3]};
}
Vec3 TransformPoint(const Mat4& matrix, Vec3 point);
Vec3 TransformDirection(const Mat4& matrix, Vec3 direction);

/// Where something stands in its parent.
struct LocalPlacement {
    Quat rotation{1, 0, 0, 0};
    Vec3 position{0}, scale{1};

    Mat4 Matrix() const { return Placement(position, rotation, scale); }
};

struct Bounds {
    Vec3 center{0}, extents{0};
    Vec3 Min() const { return center - extents; }
    Vec3 Max() const { return center + extents; }
    void Include(Vec3 point);
    void Include(const Bounds& other);
    /// The box around this one after it was moved, turned and scaled.
    Bounds Moved(const Mat4& matrix) const;
};

struct Ray {
    Vec3 origin{0}, direction{0, 0, 1};
    Vec3 At(float distance) const { return origin + direction * distance; }
};

}  // namespace Engine
}  // namespace ZoMobile
