#pragma once

namespace ZoMobile {

inline namespace Engine {
class SceneObject;
}

/// Gives the own character all that it needs to select, strike, cast, rest and fall.
void LetFight(SceneObject& actor);

}  // namespace ZoMobile
