#pragma once

#include <cstdint>
#include <optional>

#include "catalogs/skill_catalog.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

struct MagicProcessInfo;

/// What skills look like beside the motions of bodies: effects at the caster, in flight and on the target.
class ZoSkillFxRenderer {
public:
    using Skill = ZoSkillCatalog::Skill;

    /// One step of a skill. Caster and target may be null; an area, or where a shot hit the ground, takes the
    /// target's place.
    static void Play(std::uint32_t skillId, SceneObject* caster, SceneObject* target, std::uint8_t stage,
                     std::optional<Vec3> area = {}, std::optional<Vec3> impact = {});
    static float ProjectileFlightSeconds(const Skill& skill, Vec3 from, Vec3 to);
    /// Where a step of a skill for an area lands; nothing for all others.
    static std::optional<Vec3> AreaPoint(const MagicProcessInfo& step);
    /// Where a shot without a target hit the ground; nothing for all other steps.
    static std::optional<Vec3> ImpactPoint(const MagicProcessInfo& step);
    /// Whether what somebody does is near enough to be shown, and this frame has room for it. Counts it if
    /// so.
    static bool TryBeginRemoteSkillVisual(const SceneObject& caster);

    /// A blow lands, so high over the target's feet: with the weapon's own effect, or else the usual one.
    static void PlayHit(SceneObject* attacker, SceneObject& target, float height, int weaponHit = 0);
    /// What the server plays on somebody without a cast: a skill's effect, or one by its own number.
    static void PlayStandaloneEffect(std::uint32_t id, SceneObject& actor);
    /// 0 an item was lost, 1 it was upgraded.
    static void PlayAnvilResult(std::uint8_t result, Vec3 place);
    /// Hangs below the actor until the caller destroys it. `targeting` is the player's own mark on the
    /// ground.
    static SceneObject& PlayPersistentEffect(int effect, SceneObject& actor, bool targeting = false);
};

}  // namespace ZoMobile
