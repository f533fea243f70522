#pragma once

#include "engine/scene/space.h"

namespace ZoMobile {
inline namespace Engine {

/// Where a ray of any length enters a shape; below 0 when it does not, or starts inside.
struct ShapeHit {
    float distance = -1;
    Vec3 normal{0};
};
ShapeHit RayMeetsBox(Vec3 origin, Vec3 direction, Vec3 center, const Quat& turn, Vec3 halfSize);
ShapeHit RayMeetsCapsule(Vec3 origin, Vec3 direction, Vec3 end, Vec3 otherEnd, float radius);

}  // namespace Engine
}  // namespace ZoMobile
