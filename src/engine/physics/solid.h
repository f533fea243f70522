#pragma once

#include <functional>

#include "engine/physics/placed_shape.h"

class btCollisionShape;
class btTransform;

// Between this room's own sources.

namespace ZoMobile {
inline namespace Engine {

/// Hands a collider's shape to `use` as a solid of the library, together with its place. Pass std::ref(...),
/// which needs no memory.
void AsSolid(const PlacedShape& shape,
             const std::function<void(btCollisionShape& solid, const btTransform& place)>& use);

}  // namespace Engine
}  // namespace ZoMobile
