/*
 * Finds a place for a bag item on the character and asks the server to move it there. EquipFromBag
 * looks up the item's bag position and hands over to EquipBagPos, which tries the equipment and
 * then the costume panel. The catalog decides what fits, and its reason for refusing also tells
 * IsEquippable what can be worn at all.
 */
#include "windows/items/bag/equipping.h"

#include "catalogs/items/item_tooltip_catalog.h"
#include "session/items/items.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

// Compared with the catalog's reason, so both texts must match to the letter; otherwise every
// refusal would look like a missing requirement.
constexpr std::string_view WrongPlace = "Bu eşya bu yuvaya takılamaz";

/// The equipment, then the costume panel.
struct Panel {
    ZoInventory::Direction direction;
    int places;
    // The catalog and the inventory want a slot, while the move request takes the position within
    // the panel.
    int SlotOf(int position) const {
        return direction == ZoInventory::DirInvenSlot ? position : ZoInventory::TaviskIndex(position);
    }
};
constexpr Panel Panels[] = {{ZoInventory::DirInvenSlot, ZoInventory::SlotMax},
                            {ZoInventory::DirInvenToTavisk, ZoInventory::TaviskMax}};

bool CanEquip(std::uint32_t itemId, int slot, const SelfPlayerInfo& self, std::string& reason) {
    return ZoItemTooltipCatalog::CanEquip(itemId, slot,
                                          {self.ClassId, self.Level, self.Strength, self.Stamina,
                                           self.Dexterity, self.Intelligence, self.MagicAttack},
                                          reason);
}

}  // namespace

std::string EquipBagPos(TarrowOnlineSession& session, std::uint32_t itemId, int bagPosition) {
    ItemsFamily& items = session.Items();
    std::string refusal;
    for (const Panel& panel : Panels) {
        int chosen = -1;
        for (int position = 0; position < panel.places; ++position) {
            if (std::string reason;
                !CanEquip(itemId, panel.SlotOf(position), session.Self().SelfInfo(), reason)) {
                // What the character lacks says more than a wrong place.
                if (refusal.empty() || reason != WrongPlace) refusal = reason;
                continue;
            }
            const bool free = items.Inventory().Slot(panel.SlotOf(position)).IsEmpty();
            // The first fitting place is kept unless a free one follows: if 4 and 5 fit and 4 is
            // taken, 5 is chosen; if both are taken, 4.
            if (free || chosen < 0) chosen = position;
            if (free) break;
        }
        // The costume panel is tried only when no equipment place fits.
        if (chosen >= 0)
            return items.RequestItemMove(panel.direction, std::uint8_t(bagPosition), std::uint8_t(chosen))
                       ? ""
                       : "Giyilemedi";
    }
    return refusal.empty() ? "Bu eşya giyilemez" : refusal;
}

std::string EquipFromBag(TarrowOnlineSession* session, std::uint32_t itemId) {
    if (session && itemId != 0 && session->Self().HasSelfInfo())
        for (int position = 0; position < ZoInventory::HaveMax; ++position)
            if (session->Items().Inventory().BagSlot(position).Id == itemId)
                return EquipBagPos(*session, itemId, position);
    return "Çantada yok";
}

bool IsEquippable(std::uint32_t itemId, const SelfPlayerInfo& self) {
    if (!ZoItemTooltipCatalog::Find(itemId)) return false;
    // Any reason other than the wrong place, such as too low a level, still proves that the item
    // belongs somewhere.
    for (const Panel& panel : Panels)
        for (int position = 0; position < panel.places; ++position)
            if (std::string reason;
                CanEquip(itemId, panel.SlotOf(position), self, reason) || reason != WrongPlace)
                return true;
    return false;
}

}  // namespace ZoMobile
