#pragma once

namespace ZoMobile {
inline namespace Engine {

class SceneObject;

/// Whether an element is shown, and neither it nor what it lies in is faded out. A window that waits for its
/// pictures is not seen yet.
bool IsSeen(const SceneObject& element);

}  // namespace Engine
}  // namespace ZoMobile
