#pragma once

#include <optional>

#include "base/vectors.h"
#include "catalogs/skill_catalog.h"

namespace ZoMobile {

class NetworkTarget;

/// How far skills reach, in metres over the ground: the own weapons and the target's body count too. The
/// target may be null.
class ZoSkillRange {
public:
    using Skill = ZoSkillCatalog::Skill;

    /// Nothing when the skill reaches nobody.
    static std::optional<float> Maximum(const Skill& skill, const NetworkTarget* target);
    static bool Contains(const Skill& skill, const NetworkTarget* target, Vec3 actor, Vec3 destination);
};

}  // namespace ZoMobile
