#pragma once

#include <string>

#include "engine/scene/component.h"

namespace ZoMobile {

/// Lets the own character hold its weapon ready while an enemy is selected. It stands on that character.
class CombatStance final : public Component {
public:
    void OnAfterAnimation() override;

private:
    std::string Wanted() const;

    std::string shown_;  ///< the way of standing that this set, or empty
    float nextCheck_ = 0;
};

}  // namespace ZoMobile
