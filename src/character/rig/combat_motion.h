#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// Chooses the blow that fits what a character holds in its hands.
class ZoCleanCombatMotion final : public Component {
public:
    /// False when the actor has no figure that could strike. `skill` asks for the motion of a skill.
    static bool TryPlayAttack(SceneObject* actor, bool skill);

private:
    bool Play(bool skill);
    unsigned takes_ = 0;  ///< each blow has two takes, which alternate
};

}  // namespace ZoMobile
