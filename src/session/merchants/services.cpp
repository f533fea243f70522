/*
 * Announces the menus of NPCs, opens the shop or warehouse chosen there, and sends repairs.
 * ShowNpcTradeMenu stores the group and NPC that OpenPendingMerchant opens and that later repairs
 * name. RepairAllEquipped raises durability ahead of the answer and queues what it changed, so
 * that HandleItemRepairResult can undo a refused repair.
 */
#include "session/merchants/services.h"

#include <algorithm>

#include "catalogs/items/item_tooltip_catalog.h"
#include "session/entry/heartbeat.h"
#include "session/items/items.h"
#include "session/items/warehouse.h"
#include "session/merchants/shop.h"
#include "session/nearby/nearby.h"
#include "session/nearby/states.h"
#include "session/session.h"

namespace ZoMobile {

bool ServicesFamily::ShowNpcTradeMenu(ByteSpan payload, bool repair) {
    // While a trade is unanswered the packet is swallowed, and the stored group and NPC stay as
    // they are.
    if (link_.Session().Shop().MerchantBusy()) return true;
    if (payload.size() < 4 || !OnNpcTradeMenu.HasListeners()) return false;
    const auto group = ReadAt<std::int32_t>(payload, 0);
    const std::uint16_t npc = link_.Session().Shop().SellerOf(group);
    if (npc == 0) return false;
    // Stored before the event, because a listener may open the shop from within it.
    group_ = group;
    npcId_ = npc;
    OnNpcTradeMenu(npc, repair);
    return true;
}

bool ServicesFamily::ShowInnMenu() {
    auto& menu = link_.Session().Warehouse().OnInnMenu;
    if (!menu.HasListeners()) return false;
    menu(link_.Session().States().LastClickedNpcId());
    return true;
}

void ServicesFamily::OpenPendingMerchant() { link_.Session().Shop().Open(group_, npcId_); }

bool ServicesFamily::OpenClickedNpcMerchant() {
    const std::uint16_t id = link_.Session().States().LastClickedNpcId();
    const NpcSpawnInfo* npc = link_.Session().Nearby().FindNpc(id);
    return npc && link_.Session().Shop().Open(npc->SellingGroup, id);
}

void ServicesFamily::OpenWarehouseFromMenu() {
    link_.Session().Shop().CloseMerchant();
    link_.Session().Warehouse().RequestWarehouseOpen();
}

bool ServicesFamily::RequestItemRepair(std::uint8_t positionKind, std::uint8_t slot, std::uint32_t itemId) {
    return SendRepair(positionKind, slot, itemId, {});
}

bool ServicesFamily::SendRepair(std::uint8_t positionKind, std::uint8_t slot, std::uint32_t itemId,
                                Repair repair) {
    // Before any trade menu has been shown, the NPC last clicked stands in.
    const std::uint16_t npc = npcId_ ? npcId_ : link_.Session().States().LastClickedNpcId();
    if (!link_.MayPlay() || itemId == 0 || npc == 0) return false;
    // A single repair queues an empty record too; without it, its answer would take the record of
    // another item.
    repairs_.Add(repair);
    return link_.Send(WizItemRepair, positionKind, slot, npc, itemId);
}

int ServicesFamily::RepairAllEquipped() {
    ZoInventory& inventory = link_.Session().Items().Inventory();
    int sent = 0;
    for (std::uint8_t slot = 0; slot < ZoInventory::SlotMax; ++slot) {
        ZoItemSlot& item = inventory.Slot(slot);
        const int whole = item.IsEmpty() ? 0 : ZoItemTooltipCatalog::MaxDurabilityOf(item.Id);
        // Durability is held in 16 bits, so a maximum of 40000 is stored as 32767.
        const auto after = std::int16_t(std::min(whole, INT16_MAX));
        // Empty slots count as 0 and are skipped. The send comes last, so only an item whose
        // repair went out is changed below.
        if (whole <= 1 || item.Duration >= whole ||
            !SendRepair(Worn, slot, item.Id, {slot, item.Id, item.Duration, after}))
            continue;
        item.Duration = after;
        ++sent;
    }
    if (sent) inventory.NotifyChanged(true);
    return sent;
}

void ServicesFamily::HandleItemRepairResult(ByteSpan payload) {
    if (payload.empty()) return;
    const bool done = payload[0] == 1;
    // Taken after a success as well, to keep the queue in step with the answers.
    const auto repair = repairs_.Take(link_.Session().Heartbeat().AnsweredBefore());
    if (!done && repair && repair->slot >= 0) {
        ZoInventory& inventory = link_.Session().Items().Inventory();
        // Undone only if the slot still holds that item at the durability it was given. An item
        // raised from 40 to 100 and since worn to 99 keeps its 99.
        if (ZoItemSlot& item = inventory.Slot(repair->slot);
            item.Id == repair->itemId && item.Duration == repair->after) {
            item.Duration = repair->before;
            inventory.NotifyChanged(true);
        }
    }
    OnItemRepairResult(done);
}

}  // namespace ZoMobile
