#include "control/fighter.h"

#include "control/combat_controller.h"
#include "control/combat_stance.h"
#include "control/respawn.h"
#include "control/sit_controller.h"
#include "control/skill_casting.h"
#include "control/target_selector.h"
#include "control/world_taps.h"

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
