/*
 * Compares, after animation and at most five times a second, the idle action on the rig with the
 * one the situation calls for, and swaps it when they differ. Wanted chooses the action from the
 * selected target, the own health and the weapons in both hands. OnAfterAnimation applies it and
 * keeps in shown_ the name the rig then reports. That name is how a later check tells its own
 * stance from one set by other code, which it leaves alone.
 */
#include "control/targets/combat_stance.h"

#include "actors/network_target.h"
#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "catalogs/appearance_hands.h"
#include "catalogs/items/weapon_types.h"
#include "character/rig/character_rig.h"
#include "character/rig/statue_pose.h"
#include "character/worn/weapon_mount.h"
#include "control/targets/target_selector.h"
#include "core/game_session.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::string_view Relaxed = "breath";
using namespace AppearanceHands;
constexpr std::size_t AppearanceSize = 8;

}  // namespace

// Falls back to the relaxed idle as soon as one condition fails, so the result is never empty. The
// target is null whenever the selector is, which is why the selector can be used after the first
// test.
std::string CombatStance::Wanted() const {
    const auto* selector = Owner().Get<TargetSelector>();
    const auto* target = selector ? dynamic_cast<const ITargetable*>(selector->CurrentTarget()) : nullptr;
    const auto& session = GameSession::Current().ActiveSession();
    const auto* weapons = Owner().Get<ZoCleanWeaponMount>();
    if (!target || !target->IsAlive() || !selector->TargetWasHostile() || !session ||
        !session->Self().HasSelfInfo() || session->Self().SelfInfo().HP < 1 || !weapons ||
        weapons->EquippedItemIds().size() < AppearanceSize)
        return std::string(Relaxed);
    const auto& equipment = weapons->EquippedItemIds();
    // Staffs have no such way of standing.
    for (std::size_t hand : {RightHand, LeftHand})
        if (ZoWeaponTypeCatalog::KindOf(equipment[hand]) == StaffKind) return std::string(Relaxed);
    // Dereferenced without a test: OnAfterAnimation has already made sure that the rig exists and
    // is ready.
    const auto& rig = *Owner().Get<ZoCleanCharacterRig>();
    // The rig is asked through the callback which actions it has; when none fits, the empty answer
    // becomes the relaxed idle.
    const std::string ready =
        ZoRankerStatuePose::SelectAction(ZoWeaponTypeCatalog::IdleFor(equipment, false), false,
                                         [&rig](std::string_view name) { return rig.HasAction(name); });
    return ready.empty() ? std::string(Relaxed) : ready;
}

void CombatStance::OnAfterAnimation() {
    constexpr float every = 0.2f;
    if (Clock::Time() < nextCheck_) return;
    nextCheck_ = Clock::Time() + every;
    auto* rig = Owner().Get<ZoCleanCharacterRig>();
    if (!rig || !rig->IsReady()) return;
    // What others have set stays.
    const std::string idle(rig->IdleActionName());
    const auto* sitter = Owner().Get<Sitter>();
    if ((sitter && sitter->IsSitting()) ||
        !(SameIgnoringCase(idle, Relaxed) || SameIgnoringCase(idle, shown_))) {
        // Giving up the claim matters: if the same name turns up later, set by somebody else, it
        // is no longer taken for a stance of this component.
        shown_.clear();
        return;
    }
    const std::string wanted = Wanted();
    if (SameIgnoringCase(wanted, idle)) return;
    if (const auto* weapons = Owner().Get<ZoCleanWeaponMount>();
        weapons && weapons->EquippedItemIds().size() >= AppearanceSize) {
        const std::uint32_t right = weapons->EquippedItemIds()[RightHand],
                            left = weapons->EquippedItemIds()[LeftHand];
        Log::Info("ZOMOBILE_STANCE: right={}/{} left={}/{} idle={} want={} from={}", right,
                  ZoWeaponTypeCatalog::KindOf(right), left, ZoWeaponTypeCatalog::KindOf(left),
                  ZoWeaponTypeCatalog::IdleFor(weapons->EquippedItemIds(), false), wanted, idle);
    }
    // The name is read back from the rig because the next check compares against exactly that. If
    // the rig refuses, shown_ stays as it was and the next check tries again.
    if (rig->SetIdleAction(wanted)) shown_ = SameIgnoringCase(wanted, Relaxed) ? "" : rig->IdleActionName();
}

}  // namespace ZoMobile
