#pragma once

#include <cstdint>
#include <optional>

#include "catalogs/skill_catalog.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// What skills look like beside the motions of bodies: plain lights that gather, fly, burst and linger.
class ZoSkillFxRenderer {
public:
    using Skill = ZoSkillCatalog::Skill;

    /// One step of a skill. Caster and target may be null; an area, or where a shot hit the ground, takes the
    /// target's place.
    static void Play(std::uint32_t skillId, SceneObject* caster, SceneObject* target, std::uint8_t stage,
                     std::optional<Vec3> area = {}, std::optional<Vec3> impact = {});
    static float ProjectileFlightSeconds(const Skill& skill, Vec3 from, Vec3 to);
    /// Stays with the object.
    static void PlayPersistentEffect(int effect, SceneObject& object);
};

}  // namespace ZoMobile
