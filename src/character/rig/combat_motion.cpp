/*
 * Picks an attack motion from the kinds of item in both hands and plays it on the actor's rig.
 * TryPlayAttack makes sure that there is a ready rig, then Play tries a moving blow, the blow that
 * BlowWith names, and ever plainer substitutes until the rig accepts one. The component stays on
 * the actor because its counter makes the takes alternate.
 */
#include "character/rig/combat_motion.h"

#include <span>
#include <string>

#include "actors/local_player.h"
#include "catalogs/appearance_hands.h"
#include "catalogs/items/weapon_types.h"
#include "character/rig/character_rig.h"
#include "character/worn/weapon_mount.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

namespace {

using namespace AppearanceHands;
constexpr int MovingArmed = 14, MovingUnarmed = 15, StaffBlow = 39;

using Equipment = std::span<const std::uint32_t>;
std::uint32_t Held(Equipment equipment, std::size_t hand) {
    // A slot beyond the end counts as an empty hand.
    return hand < equipment.size() ? equipment[hand] : 0;
}

bool IsOneHanded(int kind) { return kind == SwordKind || kind == AxeKind; }

/// Some kinds have two sets of blows: the second belongs to one way of standing.
std::string OfSet(std::string_view weapon, Equipment equipment) {
    // An idle of "breath_sword1" selects "attack_sword1"; any other gives "attack_sword0".
    const bool second =
        ZoWeaponTypeCatalog::IdleFor(equipment, false) == "breath_" + std::string(weapon) + "1";
    return "attack_" + std::string(weapon) + (second ? "1" : "0");
}

std::string BlowWith(Equipment equipment, bool skill) {
    const int right = ZoWeaponTypeCatalog::KindOf(Held(equipment, RightHand));
    const int left = ZoWeaponTypeCatalog::KindOf(Held(equipment, LeftHand));
    // Must come before the switch, which looks at one hand only. Clubs and maces do not count
    // here, so a club beside an axe strikes by the right hand.
    if (IsOneHanded(right) && IsOneHanded(left)) return skill ? "skill_dual" : OfSet("dual", equipment);
    // The left hand decides only when the right has no kind: sword and shield strike as a sword, a
    // shield alone bashes.
    switch (right ? right : left) {
        case DaggerKind:
            return skill ? "skill_dagger" : "attack_Dagger0";
        case SwordKind:
            return skill ? "skill_sword01" : OfSet("sword", equipment);
        case TwoHandSwordKind:
            return skill ? "skill_twoH_sword" : "attack_TwoHand0";
        case AxeKind:
            return skill ? "skill_axe01" : OfSet("Axe", equipment);
        case TwoHandAxeKind:
            return skill ? "skill_twoH_axe" : "attack_Twoblunt0";
        case ClubKind:
        case MaceKind:
            return skill ? "skill_blunt01" : OfSet("blunt", equipment);
        case TwoHandClubKind:
            return skill ? "skill_blunt02" : "attack_Twoblunt0";
        case SpearKind:
            return skill ? "skill_spear" : "attack_Spear0";
        case PolearmKind:
            return skill ? "skill_polearm" : "attack_Polearm0";
        case ShieldKind:
            return "attack_Bash0";
        case BowKind:
        case LongBowKind:
            return "Shoot_Arrow";
        case CrossbowKind:
            return "Shoot_Quarrel";
        case JavelinKind:
            return "Shoot_Javelin";
        case StaffKind:
            return "magic0";
        case JamadarKind:
            return skill ? "skill_dagger" : "attack_jamadar";
        default:
            return skill ? "magic0" : "attack_Punch0";
    }
}

}  // namespace

bool ZoCleanCombatMotion::TryPlayAttack(SceneObject* actor, bool skill) {
    const auto* rig = actor ? actor->Get<ZoCleanCharacterRig>() : nullptr;
    return rig && rig->IsReady() && actor->GetOrAdd<ZoCleanCombatMotion>().Play(skill);
}

bool ZoCleanCombatMotion::Play(bool skill) {
    auto& rig = *Owner().Get<ZoCleanCharacterRig>();
    const auto* weapons = Owner().Get<ZoCleanWeaponMount>();
    // Without a weapon mount the list is empty and the character fights bare-handed.
    const Equipment equipment = weapons ? Equipment(weapons->EquippedItemIds()) : Equipment();
    const auto* walker = Owner().Get<IWalker>();
    if (!skill && walker && walker->IsMoving()) {
        const bool armed = Held(equipment, RightHand) || Held(equipment, LeftHand);
        // Motion data without this action falls through to the standing blow.
        if (rig.TryPlayActionId(armed ? MovingArmed : MovingUnarmed)) return true;
    }
    const std::string blow = BlowWith(equipment, skill);
    // Without a skill, "magic0" comes from a staff alone, so this does not touch bare hands.
    if (!skill && blow == "magic0" && rig.TryPlayActionId(StaffBlow)) return true;

    // The first blow gets "_A", the next "_B". Blows that returned above do not advance the
    // counter.
    const char* take = takes_++ % 2 ? "_B" : "_A";
    auto play = [&](const std::string& name) {
        // A blow without a second take repeats its first.
        return rig.TryPlayAction(name + take) || rig.TryPlayAction(name + "_A");
    };
    if (play(blow)) return true;
    // Falls back from the second set to the first, "attack_sword1" to "attack_sword0". Skills are
    // left out because names such as "skill_sword01" end in 1 without meaning a set.
    if (!skill && blow.ends_with('1') && play(blow.substr(0, blow.size() - 1) + "0")) return true;
    // This name has a space before the take, so the lambda's "_A" cannot find it.
    if (blow == "attack_Twoblunt0" && rig.TryPlayAction("attack_Twoblunt0 A")) return true;
    if (blow == "magic0" && rig.TryPlayAction(blow)) return true;
    return rig.TryPlayAction("MoveAttack_Weapon") || rig.TryPlayAction("attack_Punch0_A");
}

}  // namespace ZoMobile
