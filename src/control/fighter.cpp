/*
 * Equips the own character with its fighting components. Each is added only where it is missing,
 * so a second call, or a scene that already holds some of them, brings no duplicates.
 */
#include "control/fighter.h"

#include "control/respawn.h"
#include "control/skills/skill_casting.h"
#include "control/targets/combat_controller.h"
#include "control/targets/combat_stance.h"
#include "control/targets/target_selector.h"
#include "control/targets/world_taps.h"
#include "control/walking/sit_controller.h"

namespace ZoMobile {

void LetFight(SceneObject& actor) {
    actor.GetOrAdd<TargetSelector>();
    actor.GetOrAdd<WorldTaps>();
    actor.GetOrAdd<SkillCasting>();
    actor.GetOrAdd<CombatController>();
    actor.GetOrAdd<CombatStance>();
    actor.GetOrAdd<PlayerSitController>();
    actor.GetOrAdd<PlayerRespawn>();
}

}  // namespace ZoMobile
