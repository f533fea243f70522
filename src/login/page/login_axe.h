#pragma once

namespace ZoMobile {

inline namespace Engine {
class SceneObject;
}

/// Puts the axe into the hand of the warrior on the login page, if the content has one. Throws when its
/// description is broken.
void AttachLoginAxe(SceneObject& figure);

}  // namespace ZoMobile
