/*
 * Holds whether the own character rests, and keeps the server, the animation and the walker's
 * movement lock in line with it. The C key, the static calls, death and a change of zone all end
 * in Sit or Stand, which settle sitting_ first and then tell the others. Each frame a report that
 * did not get through is sent again, the pose follows the wings, and a wish to walk ends the rest.
 */
#include "control/walking/sit_controller.h"

#include <glm/geometric.hpp>

#include "actors/character_stats.h"
#include "actors/local_player.h"
#include "base/clock.h"
#include "base/settings.h"
#include "character/rig/character_rig.h"
#include "character/worn/wings/wing_appearance.h"
#include "control/walking/player_controller.h"
#include "control/walking/virtual_joystick.h"
#include "core/client_context.h"
#include "effects/skills/skill_animation_player.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/animator/animator.h"
#include "engine/platform/input.h"
#include "session/nearby/states.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "ui/taskbar.h"
#include "world/entities/session_bridge.h"

namespace ZoMobile {

namespace {

constexpr const char* StandSetting = "ZO.Training.MoveNow";

PlayerSitController* OfPlayer() {
    // The component is added to the player the first time somebody asks for it.
    LocalPlayer* player = LocalPlayer::Find();
    return player ? &player->Owner().GetOrAdd<PlayerSitController>() : nullptr;
}

/// That of a figure of the older kind, while it plays.
Animator* LegacyAnimator(const SceneObject& actor) {
    auto* animator = actor.GetBelow<Animator>(Among::All);
    return animator && animator->Plays() ? animator : nullptr;
}

}  // namespace

void PlayerSitController::Toggle() {
    if (PlayerSitController* sit = OfPlayer())
        sit->SwitchPose();
    else
        ZoTaskbar::Report("Otur: oyuncu bulunamadi");
}

void PlayerSitController::SetMerchantPose(bool on) {
    PlayerSitController* sit = OfPlayer();
    if (!sit) return;
    sit->merchant_ = false;
    if (!on) return sit->Stand(true);
    sit->Sit();
    // Sit may refuse, for one who is dead, walking or in the middle of a skill, so the stall pose
    // is taken from the outcome. One who sat already simply becomes a merchant.
    sit->merchant_ = sit->sitting_;
}

void PlayerSitController::CancelIfSitting(SceneObject& actor) {
    // Get and not GetOrAdd: an actor that never sat has nothing to cancel.
    if (auto* sit = actor.Get<PlayerSitController>(); sit && sit->sitting_) sit->Stand(true);
}

// Where nothing is stored yet, it gets up.
bool PlayerSitController::StandOnMove() { return Settings::GetInt(StandSetting, 1) == 1; }
void PlayerSitController::SetStandOnMove(bool stand) {
    Settings::SetInt(StandSetting, stand);
    Settings::Save();
}

void PlayerSitController::OnCreated() {
    if (auto* stats = Owner().Get<CharacterStats>())
        Listen(stats->OnDied, [this](SceneObject*) { Stand(false); });
}

/// Whoever comes into a zone stands there, also where that has the same scene.
void PlayerSitController::Bind(TarrowOnlineSession& session) {
    Listen(session.Zones().OnZoneTeleport, [this](std::uint16_t) { Stand(false); });
}

void PlayerSitController::SwitchPose() {
    // Behind a stall neither the key nor the button gets it up. Striking, dying or changing the
    // zone still does.
    if (merchant_) return;
    if (sitting_)
        Stand(true);
    else
        Sit();
}

ZoCleanCharacterRig* PlayerSitController::Rig() const {
    auto* rig = Owner().Get<ZoCleanCharacterRig>();
    // A rig that is not ready counts as none, so the callers need a single test.
    return rig && rig->IsReady() ? rig : nullptr;
}

/// Whoever sits down or gets up while the connection is lost is seen to do so afterwards.
void PlayerSitController::TellServer() {
    // A world that has made way for another has no session any more.
    if (const auto& session = GameSession::Current().ActiveSession()) session_ = session;
    // If sending fails, OnFrame tries again. What goes out is the pose at that moment, so whoever
    // sat down and rose again in between is reported as standing only.
    untold_ = session_ && !session_->States().SendRestState(sitting_);
}

// ---- Down and up

void PlayerSitController::Sit() {
    auto* walker = Owner().Get<PlayerController>();
    const auto* stats = Owner().Get<CharacterStats>();
    if (sitting_ || (stats && !stats->IsAlive())) return;
    if (walker && walker->HasMovementInput()) return ZoTaskbar::Report("Hareket halinde oturulamaz");
    if (const auto* skills = Owner().Get<ZoSkillAnimationPlayer>(); skills && skills->IsSkillMotionPlaying())
        return;
    // Set before TellServer, which sends this very flag.
    sitting_ = true;
    since_ = Clock::Time();
    if (auto* bridge = ZoClientContext::Find<OnlineSessionBridge>()) bridge->TellOfLastStep();
    TellServer();
    // It also settles hovering_, which the report at the end reads.
    PlayRestPose();
    if (Animator* animator = LegacyAnimator(Owner())) {
        animator->Set("State", 0);
        animator->Set("Speed", 0);
        animator->Set("Sitdown", true);
    }
    // From here on PlayerController takes no step by hand or pursuit, which is why WantsToWalk
    // asks the stick and the keys itself.
    if (walker) walker->MovementLocked.Set(Hold::Rest, true);
    ZoTaskbar::Report(hovering_ ? "Suzuluyor" : "Oturuluyor");
}

void PlayerSitController::PlayRestPose() {
    // Settled before the rig is looked for, so that it holds without a rig too.
    hovering_ = ZoWingAppearance::CanHover(Owner());
    auto* rig = Rig();
    if (!rig) return;
    if (hovering_) {
        rig->SetIdleActionId(HoverInAir);
        rig->TryPlayActionId(RiseIntoAir);
    } else {
        rig->SetIdleAction("SitDown_Breath");
        rig->TryPlayAction("SitDown");
    }
}

void PlayerSitController::Stand(bool withMotion) {
    // Makes repeated calls harmless, as when death is followed by OnDisabled: the server hears of
    // it once.
    if (!sitting_) return;
    // Cleared before TellServer, so that it sends the new pose.
    sitting_ = merchant_ = false;
    TellServer();
    const auto* stats = Owner().Get<CharacterStats>();
    const bool alive = !stats || stats->IsAlive();
    // The dead lie as they fell.
    if (auto* rig = Rig(); rig && alive) {
        rig->SetIdleAction("breath");
        // Without motion, as on entering a zone, whatever was playing is cut off and the plain
        // idle remains.
        if (!withMotion)
            rig->StopAction();
        else if (hovering_)
            rig->TryPlayActionId(LeaveAir);
        else
            rig->TryPlayAction("StandUp");
    }
    if (Animator* animator = LegacyAnimator(Owner())) {
        animator->Set("Sitdown", false);
        if (withMotion) animator->SetTrigger("SitToMove");
    }
    // Cleared only here, because the choice between leaving the air and standing up needed it.
    hovering_ = false;
    // Lifted for the dead as well, or they would still be held after coming back to life.
    if (auto* walker = Owner().Get<PlayerController>()) walker->MovementLocked.Set(Hold::Rest, false);
    if (withMotion) ZoTaskbar::Report("Kalkti");
}

// ---- Each frame

bool PlayerSitController::WantsToWalk() const {
    const auto* stick = ZoClientContext::Find<VirtualJoystick>();
    if (stick && stick->IsHeld() && glm::dot(stick->Value(), stick->Value()) > 0.01f) return true;
    // A letter typed into a text is no step. The stick was asked before, so it works while typing
    // too.
    if (CanvasInput::Typing()) return false;
    return Input::KeyHeld(Key::W) || Input::KeyHeld(Key::S) || Input::KeyHeld(Key::A) ||
           Input::KeyHeld(Key::D);
}

void PlayerSitController::OnFrame() {
    constexpr float settling = 0.35f;
    // The server lets whoever comes back stand.
    const auto& session = GameSession::Current().ActiveSession();
    // Marked in each frame of the reconnecting, so the pose is sent again once the connection
    // takes it.
    if (sitting_ && session && session->Stage() == SessionStage::Reconnecting) untold_ = true;
    if (untold_) TellServer();
    // What is above runs for each client, what is below only for the one that the user steers.
    if (!ZoClientContext::HasManualInput()) return;
    if (Input::KeyPressed(Key::C) && !CanvasInput::Typing()) SwitchPose();
    if (!sitting_) return;
    // Wings put on or taken off during the rest change it between sitting and hovering.
    if (Rig() && ZoWingAppearance::CanHover(Owner()) != hovering_) PlayRestPose();
    // A pull in the first 0.35 seconds does not get it up at once. If it sat down at 10.0 and the
    // stick is still held at 10.35, it rises then.
    if (!merchant_ && Clock::Time() - since_ >= settling && StandOnMove() && WantsToWalk()) Stand(true);
}

}  // namespace ZoMobile
