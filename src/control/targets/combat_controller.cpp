/*
 * Keeps basic blows going against the selected enemy. TryBasicAttack stores the enemy's id in
 * target_, and OnFrame calls Advance while session, life and selection still agree with it.
 * Advance then waits, walks, gives up or calls Request, which asks the server for a blow or has
 * SkillCasting shoot the bow. The hunt's single blows pass through Request as well, so lastAttack_
 * and nextAttempt_ space both kinds. Without a session in the world, blows are made up here and
 * dealt at once.
 */
#include "control/targets/combat_controller.h"

#include <algorithm>
#include <cmath>
#include <random>

#include "actors/character_stats.h"
#include "actors/network_target.h"
#include "base/clock.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/items/weapon_types.h"
#include "character/rig/combat_motion.h"
#include "control/skills/skill_casting.h"
#include "control/skills/skill_supplies.h"
#include "control/targets/line_of_sight.h"
#include "control/targets/target_selector.h"
#include "control/walking/player_controller.h"
#include "control/walking/sit_controller.h"
#include "core/client_context.h"
#include "core/multi_client.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/animator/animator.h"
#include "engine/platform/input.h"
#include "session/items/items.h"
#include "session/self/genie.h"
#include "session/self/magic.h"
#include "session/session.h"
#include "ui/taskbar.h"
#include "world/entities/session_bridge.h"

namespace ZoMobile {

namespace {

// The interval is a floor under the weapon's own delay: 70 hundredths still give 0.9 s, while 120
// give 1.2 s.
constexpr float UnarmedReach = 2, ShortestInterval = 0.9f;
constexpr float LocalReach = 2.2f, LocalInterval = 1.2f;  // without a server

/// The session of a character that can fight now, or null.
TarrowOnlineSession* Playing() {
    TarrowOnlineSession* session = GameSession::Current().ActiveSession().Get();
    // A session at another stage counts as none, and TryBasicAttack and TrySkill then take the
    // local way.
    return session && session->Stage() == SessionStage::InWorld ? session : nullptr;
}

bool IsBow(std::uint32_t item) {
    const int kind = ZoWeaponTypeCatalog::KindOf(item);
    return kind == BowKind || kind == CrossbowKind || kind == LongBowKind;
}

/// Blades whose blows take a little longer.
bool IsSlow(std::uint32_t item) { return item == 900'335'523 || item == 900'336'524 || item == 900'337'525; }

}  // namespace

CombatController* CombatController::Current() { return ZoClientContext::Find<CombatController>(); }

void CombatController::OnCreated() {
    // Without this, Advance would pull the character back to the enemy right after the user has
    // steered it away.
    Listen(Owner().GetOrAdd<PlayerController>().OnManualMovement, [this] { StopOnlineAutoAttack(); });
}

bool CombatController::IsAlive() const {
    const auto* stats = Owner().Get<CharacterStats>();
    // A character without stats counts as alive.
    return !stats || stats->IsAlive();
}

NetworkTarget* CombatController::Enemy() const {
    const auto* selector = Owner().Get<TargetSelector>();
    NetworkTarget* target = selector ? selector->CurrentNetworkTarget() : nullptr;
    return target && target->IsAlive() && target->IsHostile() ? target : nullptr;
}

float CombatController::DistanceTo(const NetworkTarget& target) const {
    return PlanarDistance(target.Owner().Position(), Owner().Position());
}

// ---- What is in hand

float CombatController::Weapon::Interval() const { return std::max(float(delay) / 100, ShortestInterval); }

CombatController::Weapon CombatController::HeldWeapon() const {
    Weapon weapon;
    const auto& session = GameSession::Current().ActiveSession();
    if (!session) return weapon;
    const auto& slots = session->Items().Inventory().Slots();
    const std::uint32_t right = slots[ZoInventory::RightHand].Id, left = slots[ZoInventory::LeftHand].Id;
    weapon.bow = IsBow(right) || IsBow(left);
    // A bow goes before anything else, in either hand, and the left hand also steps in when the
    // right is empty. A sword on the right with a bow on the left gives the bow.
    const std::uint32_t item = IsBow(right) ? right : !right || IsBow(left) ? left : right;
    const auto timing = ZoItemTooltipCatalog::TryGetAttackTiming(item);
    if (timing) weapon.delay = timing->Delay;
    if (weapon.bow) {
        const auto* casting = Owner().Get<SkillCasting>();
        // Without a basic bow skill the reach stays 0, which makes Advance end the attack.
        weapon.reach = casting ? casting->BasicBowRange().value_or(0) : 0;
        return weapon;
    }
    // Nine hundredths more, so 100 becomes 109. The limit is the largest number that fits the 16
    // bits in which Request sends the delay.
    if (IsSlow(right)) weapon.delay = std::min(weapon.delay + 9, 32767);
    if (!item)
        weapon.reach = UnarmedReach;
    else if (timing && timing->Range >= 1)
        weapon.reach = std::max(float(timing->Range) / 10 - 0.1f, 0.1f);
    return weapon;
}

float CombatController::AttackCooldownRemaining() const {
    const float interval = Playing() ? HeldWeapon().Interval() : LocalInterval;
    // A blow at 10 s with an interval of 1.2 s leaves 0.7 at 10.5. The start value of -999 makes
    // the first blow free at once.
    return std::max(lastAttack_ + interval - Clock::Time(), 0.0f);
}

// ---- On and off

void CombatController::TryBasicAttack() {
    if (!IsAlive()) return;
    TarrowOnlineSession* session = Playing();
    if (!session) return StrikeWithoutServer();
    // The same key ends a running attack, before the enemy is looked for.
    if (IsAutoAttacking()) return StopOnlineAutoAttack();
    NetworkTarget* target = Enemy();
    if (!session->GameConnectionActive()) return;
    if (!target) {
        StopOnlineAutoAttack();
        ZoTaskbar::Report("Önce uygun hedef seç");
        return OnAttackFailed();
    }
    target_ = target->Id;
    toldOfMana_ = false;
    // Told before Advance, which may stop the attack straight away; listeners then hear true and
    // false in the right order.
    OnAutoAttackChanged(true);
    Advance(*target);
}

void CombatController::StopOnlineAutoAttack() {
    if (auto* walker = Owner().Get<PlayerController>()) walker->StopAttackMovement();
    // target_ is already 0 when the listeners are called, so IsAutoAttacking says no to them.
    // Stopping again raises no second event.
    if (std::exchange(target_, 0)) OnAutoAttackChanged(false);
}

void CombatController::OnFrame() {
    const ClientSlot* client = ZoMultiClient::For(*this);
    // A suspended client keeps its target_ and goes on with the attack later.
    if (client && client->Suspended) return;
    if (ZoClientContext::HasManualInput() && Playing() && !CanvasInput::Typing() && Input::KeyPressed(Key::R))
        TryBasicAttack();
    if (!IsAutoAttacking()) return;
    TarrowOnlineSession* session = Playing();
    NetworkTarget* target = Enemy();
    // The id must still match: choosing another enemy ends the attack instead of moving it over.
    if (session && session->GameConnectionActive() && IsAlive() && target && target->Id == target_)
        Advance(*target);
    else
        StopOnlineAutoAttack();
}

void CombatController::Advance(NetworkTarget& target) {
    const float reach = OnlineAttackRange();
    if (reach <= 0) return StopOnlineAutoAttack();
    auto& walker = Owner().GetOrAdd<PlayerController>();
    const auto* casting = Owner().Get<SkillCasting>();
    if (casting && casting->Approaching()) return;  // a skill was pressed, and comes first
    // Stands still during a cast or between two shots, yet the attack stays on.
    if (casting && !casting->BasicAttackActionReady()) return walker.StopAttackMovement();
    if (!HasShots()) return StopOnlineAutoAttack();
    // The line of sight is tested within reach alone; farther away the character has to walk in
    // any case.
    const bool near = DistanceTo(target) <= reach, shielded = near && IsShielded(target);
    if (near && !shielded) {
        walker.StopAttackMovement();
        // The answer is not needed: a blow that is refused or not yet due is tried again on a
        // later frame.
        Request(target);
    } else if (Playing()->Genie().GenieActive()) {
        return;  // the hunt walks by itself
    } else if (walker.GenieMovementBlocked()) {
        StopOnlineAutoAttack();
        ZoTaskbar::Report("Hedefe ulaşılamıyor");
    } else {
        PlayerSitController::CancelIfSitting(Owner());
        // Behind an obstacle the enemy is within reach already, so the usual distance would end
        // the walk on the wrong side; 0 keeps it going round. In the open a reach of 1.4 asks for
        // 1.2, to arrive safely inside it.
        walker.FollowAttackTarget(&target.Owner(), shielded ? 0 : reach - 0.2f);
    }
}

const ZoSkillCatalog::Skill* CombatController::BasicShot() const {
    const auto* casting = HeldWeapon().bow ? Owner().Get<SkillCasting>() : nullptr;
    return casting ? casting->BasicBowSkill() : nullptr;
}

/// Mana comes back by itself, so its lack is told once and waited for; arrows do not.
bool CombatController::HasShots() {
    const auto* shot = BasicShot();
    if (!shot) return true;
    const bool arrows = SkillSupplies::HasSkillReagent(Playing(), *shot);
    // Once Affords has said no, it is not asked again while there are arrows, until TryBasicAttack
    // clears the mark. Lack of mana does not change the result; Request holds the shot back
    // through CanUseGenieSkill.
    if (!arrows || !toldOfMana_) toldOfMana_ = !Owner().Get<SkillCasting>()->Affords(*shot);
    return arrows;
}

// ---- Blows

bool CombatController::IsShielded(const NetworkTarget& target) const {
    return !HeldWeapon().bow && ZoLineOfSight::Blocked(Owner().Position(), target.Owner().Position());
}

bool CombatController::Request(NetworkTarget& target) {
    constexpr float retryAfter = 0.15f;
    const float now = Clock::Time();
    TarrowOnlineSession* session = Playing();
    auto* casting = Owner().Get<SkillCasting>();
    const Weapon weapon = HeldWeapon();
    const float distance = DistanceTo(target);
    // A shot would take the place away that the user is choosing. Whoever lacks the mana for one may rest.
    const auto* shot = BasicShot();
    // The shot's own conditions apply to bows alone, since BasicShot is null for other weapons.
    const bool waits = casting && (!casting->BasicAttackActionReady() ||
                                   (shot && (casting->Aiming() || !casting->CanUseGenieSkill(shot->Id))));
    if (!session || waits || now < nextAttempt_ || now < lastAttack_ + weapon.Interval() ||
        weapon.reach <= 0 || distance > weapon.reach)
        return false;
    // Set before the attempt, so failed ones are spaced by 0.15 s too. lastAttack_ moves only
    // after a success, and a failure does not cost a whole interval.
    nextAttempt_ = now + retryAfter;
    Owner().GetOrAdd<TargetSelector>().FaceSelectedTargetForAttack();
    PlayerSitController::CancelIfSitting(Owner());
    if (auto* bridge = ZoClientContext::Find<OnlineSessionBridge>(); bridge && !weapon.bow)
        bridge->TellOfLastStep();
    // Rounded up to tenths of a metre: 1.34 m is sent as 14. The cap comes before the cast,
    // because a larger number would not fit 16 bits.
    const auto tenths = std::int16_t(std::min(std::ceil(distance * 10), 32767.0f));
    const bool sent =
        weapon.bow ? casting && casting->TryUseBasicBowAttack()
                   : session->Magic().RequestBasicAttack(target.Id, std::int16_t(weapon.delay), tenths);
    if (sent) lastAttack_ = now;
    (sent ? OnAttackPerformed : OnAttackFailed)();
    return sent;
}

bool CombatController::TryGenieBasicAttack(NetworkTarget* target) {
    TarrowOnlineSession* session = Playing();
    const auto* casting = Owner().Get<SkillCasting>();
    // Does not touch target_, so no lasting attack begins and the hunt must call again for its
    // next blow. Reach and interval are tested in Request.
    return session && session->Genie().GenieActive() && target && target->IsAlive() && target->IsHostile() &&
           casting && casting->ActionReady() && Request(*target);
}

// ---- Where no server counts, blows are made up here

void CombatController::StrikeWithoutServer() {
    constexpr int weakest = 15, strongest = 25;
    IDamageable* target = TargetWithin(LocalReach);
    // There is no session in play on this way, so the cooldown counts with LocalInterval.
    if (!target || AttackCooldownRemaining() > 0) return OnAttackFailed();
    lastAttack_ = Clock::Time();
    MakeUpBlow(*target, false, weakest, strongest);
    OnAttackPerformed();
}

float CombatController::SkillCooldownRemaining() const {
    return std::max(lastSkill_ + SkillCooldown - Clock::Time(), 0.0f);
}

void CombatController::TrySkill() {
    constexpr float reach = 2.5f;
    constexpr int mana = 30, weakest = 35, strongest = 55;
    IDamageable* target = TargetWithin(reach);
    auto* stats = Owner().Get<CharacterStats>();
    // The dead get no failure event, unlike the refusals below.
    if (!IsAlive()) return;
    // The mana is spent in the last condition, so a skill that fails for another reason costs
    // nothing. A character without stats pays none.
    if (Playing() || SkillCooldownRemaining() > 0 || !target || (stats && !stats->TrySpendMP(mana)))
        return OnAttackFailed();
    lastSkill_ = Clock::Time();
    MakeUpBlow(*target, true, weakest, strongest);
    OnSkillPerformed();
}

IDamageable* CombatController::TargetWithin(float reach) const {
    const auto* selector = Owner().Get<TargetSelector>();
    IDamageable* target = selector ? selector->CurrentTarget() : nullptr;
    const bool near = target && target->IsAlive() &&
                      glm::distance(target->DamageOrigin().Position(), Owner().Position()) <= reach;
    return near ? target : nullptr;
}

void CombatController::MakeUpBlow(IDamageable& target, bool skill, int weakest, int strongest) {
    PlayerSitController::CancelIfSitting(Owner());
    Owner().GetOrAdd<TargetSelector>().FaceSelectedTargetForAttack();
    // The general Attack trigger steps in when the character's own motion could not be played.
    if (!ZoCleanCombatMotion::TryPlayAttack(&Owner(), skill))
        if (auto* animator = Owner().Get<Animator>(); animator && animator->Plays())
            animator->SetTrigger("Attack");
    // Seeded once and shared by all controllers, so the blows follow one running sequence.
    static std::minstd_rand random{std::random_device{}()};
    // Both ends can occur: a plain blow deals from 15 to 25.
    target.ApplyDamage(std::uniform_int_distribution(weakest, strongest)(random), &Owner());
}

}  // namespace ZoMobile
