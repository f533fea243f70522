/*
 * Takes the own character through death and back. Creation notes the place to return to and
 * listens to the stats: OnDied leads to Fall, OnRevived to Rise. Where no server owns the stats,
 * Fall also starts a countdown that revives the character at home.
 */
#include "control/respawn.h"

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "character/rig/character_rig.h"
#include "control/skills/skill_casting.h"
#include "control/targets/combat_controller.h"
#include "core/game_session.h"
#include "effects/skills/skill_animation_player.h"
#include "engine/draw/animator/animator.h"
#include "session/session.h"

namespace ZoMobile {

void PlayerRespawn::OnCreated() {
    home_ = Owner().Position();
    homeTurn_ = Owner().Rotation();
    auto& stats = Owner().GetOrAdd<CharacterStats>();
    Listen(stats.OnDied, [this](SceneObject*) { Fall(); });
    Listen(stats.OnRevived, [this] { Rise(); });
}

Animator* PlayerRespawn::CurrentAnimator() const {
    return animator ? animator.Get() : Owner().GetBelow<Animator>();
}

void PlayerRespawn::Fall() {
    // Running skills, casts and attacks end before the death pose is set, so that they do not go
    // on in a dead character.
    if (auto* skills = Owner().Get<ZoSkillAnimationPlayer>()) skills->CancelForDeath();
    if (auto* casting = Owner().Get<SkillCasting>()) casting->CancelLocalCast();
    if (auto* combat = Owner().Get<CombatController>()) combat->StopOnlineAutoAttack();
    if (auto* rig = Owner().Get<ZoCleanCharacterRig>(); rig && rig->IsReady()) {
        // The idle action is changed too, so the figure stays down when the action has ended.
        rig->SetIdleAction("dead2");
        rig->TryPlayAction("dead2", false, true);
    } else if (Animator* current = CurrentAnimator()) {
        current->SetTrigger("Death");
    }
    if (auto* player = Owner().Get<LocalPlayer>()) player->MovementLocked.Set(Hold::Death, true);
    // Ends an older countdown, so two deaths in a row leave one at most.
    waiting_.Stop();
    if (!Owner().Get<CharacterStats>()->ServerOwned()) waiting_ = Start(RiseWithoutServer());
}

Routine PlayerRespawn::RiseWithoutServer() {
    constexpr float delay = 5;
    co_await Seconds(delay);
    auto& player = *Owner().Get<LocalPlayer>();
    // Moved home before it is revived, so it does not come to life where it fell.
    player.PlaceAt(home_);
    Owner().SetRotation(homeTurn_);
    Owner().Get<CharacterStats>()->ReviveFull();
    Rise();
}

void PlayerRespawn::Rise() {
    if (auto* rig = Owner().Get<ZoCleanCharacterRig>(); rig && rig->IsReady()) {
        rig->SetIdleAction("breath");
        rig->StopAction();
    } else if (Animator* current = CurrentAnimator()) {
        // A trigger that is still pending would play the death again after the rebind.
        current->ResetTrigger("Death");
        current->Rebind();
    }
    const auto& session = GameSession::Current().ActiveSession();
    // A server's character without a live game connection may not walk yet.
    const bool cutOff =
        Owner().Get<CharacterStats>()->ServerOwned() && !(session && session->GameConnectionActive());
    if (auto* player = Owner().Get<LocalPlayer>()) {
        // Each hold is a reason of its own. Lifting the one for death leaves others in force, and
        // the connection hold takes over when the server is out of reach.
        player->MovementLocked.Set(Hold::Death, false);
        if (cutOff) player->MovementLocked.Set(Hold::Connection, true);
    }
    // Otherwise a countdown still running would carry an already living character home.
    waiting_.Stop();
}

}  // namespace ZoMobile
