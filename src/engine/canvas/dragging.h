#pragma once

namespace ZoMobile {
inline namespace Engine {

class SceneObject;

/// A drag that began on that element, or below it, is under way.
bool Dragging(const SceneObject& element);

}  // namespace Engine
}  // namespace ZoMobile
