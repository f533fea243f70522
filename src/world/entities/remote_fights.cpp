/*
 * Shows blows, skills and server effects by finding the actors for the ids told and handing them
 * to the animation and effect players. NPCs strike through their animator binder, other players
 * through their combat or skill animations. Actors that are not found are mostly passed over.
 * Serials of shown world effects are remembered, so that effects which came too early can be
 * replayed without showing others twice.
 */
#include "actors/network_target.h"
#include "base/clock.h"
#include "catalogs/combat_skill_rules.h"
#include "character/rig/combat_motion.h"
#include "effects/skills/fx_preloader.h"
#include "effects/skills/skill_animation_player.h"
#include "effects/skills/skill_fx.h"
#include "effects/weapons/worn_effects.h"
#include "engine/draw/animator/animator.h"
#include "session/nearby/states.h"
#include "session/self/magic_process.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/ui_canvas.h"
#include "world/entities/npcs/npc_animator_binder.h"
#include "world/entities/players/remote_players.h"
#include "world/entities/remote_entity_mover.h"
#include "world/entities/world_sync.h"

// How blows, skills and the server's effects are shown on the actors of a world.

namespace ZoMobile {

namespace {

/// The own character turns by itself.
void Face(SceneObject& actor, Vec3 place) {
    if (auto* mover = actor.Get<RemoteEntityMover>()) mover->Face(place);
}

void StrikeAsNpc(SceneObject& npc) {
    if (auto* binder = npc.GetBelow<ZoNpcAnimatorBinder>(Among::All)) binder->PlayAttack();
}

// An actor without a NetworkTarget, such as the own character, is no monster.
bool IsMonster(const SceneObject& actor) {
    const auto* target = actor.Get<NetworkTarget>();
    return target && target->IsMonster;
}

/// Each nation has an effect that its own people never show.
bool IsForOtherNation(std::uint32_t effect, std::uint8_t nation) {
    return (effect == 490090 && nation == 1) || (effect == 490161 && nation == 2);
}

}  // namespace

void NetworkWorldSync::HandlePlayerAttacked(std::uint16_t attackerId, std::uint16_t targetId) {
    SceneObject* attacker = FindActor(attackerId);
    if (!attacker || !IsAlive(*attacker)) return;
    // Without a target in view the blow is still shown, only without turning towards it.
    if (const SceneObject* target = FindActor(targetId)) Face(*attacker, target->Position());
    if (attacker == FindNpc(attackerId))
        StrikeAsNpc(*attacker);
    else if (!ZoCleanCombatMotion::TryPlayAttack(attacker, false))
        if (auto* animator = attacker->GetBelow<Animator>()) animator->SetTrigger("Attack");
}

void NetworkWorldSync::HandlePlayerAttackResolved(std::uint16_t attackerId, std::uint16_t targetId,
                                                  std::uint8_t result) {
    SceneObject *attacker = FindActor(attackerId), *target = FindActor(targetId);
    // Only results 1 to 3 show a hit, and both actors have to be there.
    if (result < 1 || result > 3 || !attacker || !target) return;
    const auto* body = target->Get<NetworkTarget>();
    WornEffects::PlayHit(*attacker, *target, body ? body->AimHeight() : 1);
}

void NetworkWorldSync::HandleMagicProcess(const MagicProcessInfo& step) {
    // Comes before the checks below, so the effects are loaded even if the caster is not in view.
    if (step.Stage == SkillStep::Cast) ZoSkillFxPreloader::Skill(step.SkillId);
    // The own character's skills are shown where they are cast.
    const auto casterId = std::uint16_t(step.CasterId);
    SceneObject* caster = casterId == session_->Self().OwnUserId() ? nullptr : FindActor(casterId);
    if (!caster) return;
    const auto* skill = ZoSkillCatalog::TryGet(step.SkillId);
    // The server names everybody whom an area skill has hit.
    const bool report = step.Stage == SkillStep::Effect && step.TargetId != -1 && skill &&
                        skill->Moral == ZoCombatSkillRules::FirstAreaOnGround;
    // A mere report of a hit must not reach TryBeginRemoteSkillVisual, since it starts no new
    // visual.
    if (report || !ZoSkillFxRenderer::TryBeginRemoteSkillVisual(*caster)) return;

    // The race is read with at, which throws for an unknown id, so it is asked only once
    // FindPlayer has given this very caster.
    if (caster == FindPlayer(casterId))
        ZoSkillAnimationPlayer::Play(caster, step.SkillId, step.Stage, players_->All().at(casterId).info.Race,
                                     false);
    else if (step.Stage == SkillStep::Cast || step.Stage == SkillStep::Flight)
        StrikeAsNpc(*caster);
    // Negative ids mean nobody and are sorted out before the cast, which would turn -1 into 65535.
    SceneObject* target = step.TargetId < 0 ? nullptr : FindActor(std::uint16_t(step.TargetId));
    const auto area = ZoSkillFxRenderer::AreaPoint(step);
    // Areas are told in whole metres, so one around the caster seems to lie beside it.
    constexpr float rounding = 0.75f;
    // Half a metre off on both axes is about 0.71, just within the limit. Such an area counts as
    // around the caster, who then does not turn.
    const bool around = area && PlanarDistance(*area, caster->Position()) <= rounding;
    if (step.Stage >= SkillStep::Cast && step.Stage <= SkillStep::Effect && (area || target) && !around)
        Face(*caster, area ? *area : target->Position());
    // Monsters show only their strike; for all other casters the skill's effects are played too.
    if (!IsMonster(*caster))
        ZoSkillFxRenderer::Play(step.SkillId, caster, target, step.Stage, area,
                                ZoSkillFxRenderer::ImpactPoint(step));
}

void NetworkWorldSync::HandleWorldEffect(const WorldEffectInfo& effect) {
    constexpr double Oldest = 30;
    constexpr std::size_t MostRemembered = 256;
    if (playedWorldEffects_.contains(effect.Serial) || Clock::RealSeconds() - effect.ReceivedAt > Oldest)
        return;
    SceneObject* actor = FindActor(effect.UserId);
    // Leaves without remembering the serial, so the effect can still be replayed when its actor
    // appears.
    if (!actor || IsMonster(*actor)) return;
    const auto* other = actor->Get<NetworkTarget>();
    if (!other && ZoUiCanvas::ScreenCovered()) return;  // on the own character: it waits until it is seen
    if (!IsForOtherNation(effect.SkillId, other ? other->Nation : session_->Self().OwnNation()))
        ZoSkillFxRenderer::PlayStandaloneEffect(effect.SkillId, *actor);
    // The session keeps fewer, so the oldest cannot come again.
    if (playedWorldEffects_.size() >= MostRemembered) playedWorldEffects_.erase(playedWorldEffects_.begin());
    // An effect withheld because of the nation is remembered as well, and is not considered again.
    playedWorldEffects_.insert(effect.Serial);
}

// May be called repeatedly for the same id, because HandleWorldEffect drops what was already
// played or is older than 30 seconds.
void NetworkWorldSync::ReplayWorldEffectsFor(std::uint16_t id) {
    for (const WorldEffectInfo& effect : session_->States().RecentWorldEffects())
        if (effect.UserId == id) HandleWorldEffect(effect);
}

}  // namespace ZoMobile
