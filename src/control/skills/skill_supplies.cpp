/*
 * Looks through the bag and the hands of the own character to tell whether a skill has what it
 * needs. HasSkillReagent counts the item itself and, through SubstituteFor, one that serves the
 * class instead; arrows go a way of their own with a quiver that does not run out.
 * HasRequiredWeapon looks at the two hands. Nothing is used up here, so the answer holds just for
 * the moment of asking.
 */
#include "control/skills/skill_supplies.h"

#include <algorithm>

#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/weapon_types.h"
#include "session/items/items.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;
using Rules::ClassLine;

constexpr std::uint32_t EndlessQuiver = 800'606'000;

/// What takes the place of an item for a class; 0 when nothing does.
std::uint32_t SubstituteFor(const ZoSkillCatalog::Skill& skill, ClassLine line) {
    const std::uint32_t item = skill.UseItem;
    switch (line) {
        case ClassLine::Warrior:
            return item == 379'059'000 ? 479'059'000 : 0;
        case ClassLine::Mage:
            return item == 379'061'000 ? 479'061'000 : 0;
        case ClassLine::Priest:
            return item == 379'062'000 ? 479'062'000 : 0;
        case ClassLine::Rogue: {
            // The upper digits of the id do not matter here: 107736 and 207736 both give 7736.
            const std::uint32_t number = skill.Id % 100'000;
            if (item == 370'005'000) return number == 7736 || number == 8736 ? 346'391'000 : 0;
            // Besides the first item, the four whole thousands from 379'063'000 to 379'066'000
            // share one substitute. An id between them, such as 379'064'500, has none.
            return item == 379'060'000 || (item >= 379'063'000 && item <= 379'066'000 && item % 1000 == 0)
                       ? 479'060'000
                       : 0;
        }
        default:
            return 0;
    }
}

}  // namespace

int SkillSupplies::CountBagItem(TarrowOnlineSession* session, std::uint32_t itemId) {
    int count = 0;
    // Without a session the loop does not begin. Stacks of the same item add up: 40 and 25 give
    // 65.
    for (int place = 0; session && place < ZoInventory::HaveMax; ++place)
        if (const ZoItemSlot& slot = session->Items().Inventory().BagSlot(place); slot.Id == itemId)
            count += slot.Count;
    return count;
}

bool SkillSupplies::HasSkillReagent(TarrowOnlineSession* session, const ZoSkillCatalog::Skill& skill) {
    if (!skill.UseItem) return true;
    auto count = [session](std::uint32_t item) { return CountBagItem(session, item); };
    // A skill with five projectiles needs five arrows, and one with a count of 0 still needs one.
    // A single quiver answers for any number.
    if (skill.UseItem == Rules::ArrowItem)
        return count(EndlessQuiver) > 0 || count(skill.UseItem) >= std::max(1, skill.ProjectileCount);
    // While the class is unknown there is no substitute, and the item itself must be in the bag.
    const auto line = session && session->Self().HasSelfInfo()
                          ? Rules::LineOf(session->Self().SelfInfo().ClassId)
                          : ClassLine::None;
    const std::uint32_t substitute = SubstituteFor(skill, line);
    return (substitute && count(substitute) > 0) || count(skill.UseItem) > 0;
}

bool SkillSupplies::HasRequiredWeapon(TarrowOnlineSession* session, const ZoSkillCatalog::Skill& skill) {
    // Skills of other types pass before the session is looked at, so they need neither a weapon
    // nor a session.
    if (!Rules::HasType(skill, 2)) return true;
    if (!session) return false;
    for (int hand : {ZoInventory::RightHand, ZoInventory::LeftHand}) {
        const auto& slots = session->Items().Inventory().Slots();
        const int kind = ZoWeaponTypeCatalog::KindOf(slots[std::size_t(hand)].Id);
        if (kind == BowKind || kind == CrossbowKind || kind == LongBowKind) return true;
    }
    return false;
}

}  // namespace ZoMobile
