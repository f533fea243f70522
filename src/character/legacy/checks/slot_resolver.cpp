/*
 * Works out for each hand slot which hand, family and joint its item gets, and then judges the two
 * together. Resolve looks at the other slot as well, so a clash shows up in the results of both.
 * ValidateLoadout resolves both slots and adds what concerns the pair, keeping errors apart from
 * warnings, which leave the loadout acceptable. LogConflicts writes out whichever of the two is
 * there.
 */
#include "character/legacy/checks/slot_resolver.h"

#include "base/log.h"
#include "catalogs/items/item_visuals.h"
#include "character/legacy/weapons/attachment_manager.h"

namespace ZoMobile::EquipmentSlotResolver {

namespace {

using Plugs = ZoTesselPlugSet;

std::uint32_t ItemOf(Appearance equipment, bool leftSlot) {
    return Legacy::ItemIn(equipment, leftSlot ? AppearanceHands::LeftHand : AppearanceHands::RightHand);
}

/// Nothing for what is no weapon.
std::optional<Plugs::PlugHand> HandOf(std::uint32_t item, bool leftSlot) {
    const auto visual = ZoItemVisualDatabase::TryGet(item);
    if (!visual || !visual->IsWeapon()) return std::nullopt;
    return Plugs::ResolveHand(visual->AttachPoint, ZoWeaponTypeCatalog::KindOf(item), leftSlot);
}

bool IsShield(std::uint32_t item) { return ZoWeaponGripProfile::FamilyForItem(item) == ZoGripFamily::Shield; }

}  // namespace

Resolved Resolve(Appearance equipment, bool leftSlot, std::uint8_t race, std::uint16_t) {
    if (!Legacy::HasBothHands(equipment))
        return {.LeftSlot = leftSlot, .Error = "equipment array missing hand slots"};
    const std::uint32_t item = ItemOf(equipment, leftSlot), other = ItemOf(equipment, !leftSlot);
    Resolved slot{item, leftSlot};
    const auto hand = HandOf(item, leftSlot);
    // From here on the hand is known. An item that is no weapon leaves with its id and an error,
    // but with family, hand and joint still at their defaults.
    if (!hand) {
        if (item) slot.Error = fmt::format("item is not a weapon visual id={}", item);
        return slot;
    }
    const auto* profile = CharacterSkeletonProfile::Active();
    slot.Hand = *hand;
    slot.Family = ZoWeaponGripProfile::FamilyForLoadout(item, equipment);
    slot.LooksJoint = profile ? profile->JointFor(race, *hand) : Plugs::LooksJointIndex(race, *hand);
    // The hand is set here, so an other slot that is empty or holds no weapon never compares
    // equal.
    const bool sameHand = HandOf(other, !leftSlot) == hand;
    // The order decides which message remains: a shield in the right slot is told before any
    // clash, and two shields before the more general case of two items on the left forearm.
    if (!leftSlot && (ZoWeaponTypeCatalog::KindOf(item) == ShieldKind || IsShield(item)))
        slot.Error = fmt::format("shield rejected from right hand item={}", item);
    else if (sameHand && IsShield(item) && IsShield(other))
        slot.Error = "two shields resolved to the same hand";
    else if (sameHand && hand == Plugs::LeftForearm)
        slot.Error = "two items resolved to left forearm";
    return slot;
}

LoadoutReport ValidateLoadout(Appearance equipment, std::uint8_t race, std::uint16_t classId) {
    LoadoutReport report{Resolve(equipment, false, race, classId), Resolve(equipment, true, race, classId)};
    report.DualDagger = WeaponAttachmentManager::IsDualDaggerLoadout(equipment);
    report.TwoHand = WeaponAttachmentManager::IsTwoHanded(report.Right.ItemId);
    report.Idle = ZoWeaponTypeCatalog::IdleFor(equipment, true);
    // One error is kept, and the right hand's hides the left's.
    report.Error = report.Right.Error.empty() ? report.Left.Error : report.Right.Error;
    // A left item that is no weapon has the family Any, so it brings this warning too.
    if (report.TwoHand && report.Left.ItemId && report.Left.Family != ZoGripFamily::Shield)
        report.Warning = fmt::format("two-hand right with occupied left slot item={}", report.Left.ItemId);
    // Resolve already turns Dagger into DualDagger for such a loadout, so this speaks up when the
    // test for two daggers and the right item's own family disagree.
    if (const ZoGripFamily right = report.Right.Family;
        report.DualDagger && right != ZoGripFamily::Dagger && right != ZoGripFamily::DualDagger)
        report.Warning = Append(report.Warning, "dual dagger loadout but right family=" + NameOf(right));
    return report;
}

void LogConflicts(Appearance equipment, std::uint8_t race, std::uint16_t classId) {
    const LoadoutReport report = ValidateLoadout(equipment, race, classId);
    for (const std::string& line : {report.Error, report.Warning})
        if (!line.empty()) Log::Warn("ZO_SLOT_RESOLVER: {}", line);
}

}  // namespace ZoMobile::EquipmentSlotResolver
