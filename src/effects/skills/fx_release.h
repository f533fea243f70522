#pragma once

#include <optional>

#include "catalogs/skill_catalog.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// A skill leaves its caster: for a target, for an area, or for where a shot hit the ground.
struct SkillRelease {
    const ZoSkillCatalog::Skill& skill;
    SceneObject& caster;
    SceneObject* target;
    std::optional<Vec3> area, impact;

    /// True when something flies; its arrival then plays the target's effect.
    bool Spawn() const;

private:
    float AimHeight() const;
    /// The aim, and the places beside it for so many projectiles; `beside` is 0 for the aim itself.
    Vec3 LandingPoint(int beside) const;
    void SpawnFallbackArrows(int count) const;
};

}  // namespace ZoMobile
