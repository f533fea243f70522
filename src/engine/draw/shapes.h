#pragma once

#include "engine/draw/mesh.h"

namespace ZoMobile {
inline namespace Engine {

/// Simple bodies around their centre, made once and shared.
namespace Shapes {

Ref<Mesh> Cube();      ///< 1 m along each edge
Ref<Mesh> Sphere();    ///< 1 m across
Ref<Mesh> Cylinder();  ///< 1 m across, 2 m high
Ref<Mesh> Capsule();   ///< 1 m across, 2 m high
Ref<Mesh> Quad();      ///< 1 m across and up; its front looks along -z

}  // namespace Shapes

}  // namespace Engine
}  // namespace ZoMobile
