#pragma once

#include "engine/scene/space.h"

namespace ZoMobile {
inline namespace Engine {

// Vectors and turns for the collision library and back. The type is named by the caller, As<btVector3>(v), so
// that no header needs the library's.
template <class Vector>
Vector As(Vec3 v) {
    return Vector(v.x, v.y, v.z);
}
template <class Turn>
Turn As(const Quat& q) {
    return Turn(q.x, q.y, q.z, q.w);
}
template <class Vector>
Vec3 Ours(const Vector& v) {
    return {v.x(), v.y(), v.z()};
}

}  // namespace Engine
}  // namespace ZoMobile
