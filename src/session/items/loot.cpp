/*
 * Asks the server for boxes on the ground and for the items in them, and turns its answers into
 * inventory changes and events. RequestLootItem notes in asked_ which place was asked for, and
 * HandleLootPickup takes the note out again, so one place is not requested twice in between. The
 * blocked list lives here as a set: SaveBlockedDrops sends it whole, and ResendLootFilters sends
 * it once more behind the loot settings.
 */
#include "session/items/loot.h"

#include "session/entry/heartbeat.h"
#include "session/events/collection_race.h"
#include "session/items/items.h"
#include "session/self/kept.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::size_t MostBlockedItems = 300;

// Operations of the extension channel.
constexpr std::uint8_t TargetDrops = 0xAE;
constexpr std::uint8_t LootSettings = 0xB3;
constexpr std::uint8_t BlockedDrops = 0xE5;

// Id 0 marks an empty place, and gold is picked up regardless, so SaveBlockedDrops keeps both out
// of the set.
bool CanBeBlocked(std::uint32_t itemId) { return itemId != 0 && itemId != GoldItemId; }

}  // namespace

bool LootFamily::RequestLootBundle(std::uint32_t bundleId) {
    return bundleId != 0 && link_.MayPlay() && link_.Send(WizBundleOpenReq, bundleId);
}

// True also when the place is already being waited for, so it does not prove that a packet went
// out. The limit of 7 matches the eight places that HandleLootOpen reads.
bool LootFamily::RequestLootItem(std::uint32_t bundleId, std::uint32_t itemId, std::uint16_t slotIndex) {
    if (bundleId == 0 || itemId == 0 || slotIndex > 7 || !link_.MayPlay()) return false;
    const Place place{bundleId, slotIndex};
    if (asked_.StillDue(link_.Session().Heartbeat().AnsweredBefore(),
                        [&](const Place& asked) { return asked == place; }))
        return true;
    asked_.Add(place);
    return link_.Send(WizItemGet, bundleId, itemId, slotIndex);
}

bool LootFamily::RequestTargetDrops(std::uint16_t prototypeId) {
    return prototypeId != 0 && link_.MayPlay() &&
           link_.Send(Varlock, TargetDrops, std::uint8_t{3}, prototypeId);
}

bool LootFamily::SaveBlockedDrops(const std::vector<std::uint32_t>& itemIds) {
    // The limit comes first, which also keeps the count within the 16 bits it is sent in.
    if (itemIds.size() > MostBlockedItems || !link_.MayPlay()) return false;
    auto payload =
        ZoByteBuffer::Of(BlockedDrops, std::uint8_t{0}, static_cast<std::uint16_t>(itemIds.size()));
    for (std::uint32_t id : itemIds) payload.Write(id);
    link_.SendPayload(Varlock, payload);

    // The set is replaced at once, without waiting for an answer.
    blockedLootItems_.clear();
    for (std::uint32_t id : itemIds)
        if (CanBeBlocked(id)) blockedLootItems_.insert(id);
    OnBlockedDropsChanged();
    return true;
}

// Unlike saving, this leaves the set as it is; HandleBlockedDropsReset empties it when the
// server's message comes.
bool LootFamily::ResetBlockedDrops() {
    return link_.MayPlay() && link_.Send(Varlock, BlockedDrops, std::uint8_t{1});
}

void LootFamily::HandleBlockedDropsReset(ByteSpan) {
    blockedLootItems_.clear();
    OnBlockedDropsChanged();
    OnChestBlockReset();
}

void LootFamily::RestoreBlockedLootItems(std::string_view characterName) {
    const auto kept = KeptItems(Kept::SkippedLoot, characterName);
    // Replaces the set only on this side. The server learns of it through ResendLootFilters.
    blockedLootItems_ = {kept.begin(), kept.end()};
    OnBlockedDropsChanged();
}

void LootFamily::SendLootSettings() {
    auto payload = ZoByteBuffer::Of(LootSettings);
    for (int option = 0; option < 10; ++option) payload.Write(std::uint8_t{1});
    payload.Write(std::uint32_t{0});
    link_.SendPayload(Varlock, payload);
}

void LootFamily::ResendLootFilters() {
    SendLootSettings();
    // The ids are copied into a vector of their own first, because SaveBlockedDrops clears the set
    // before filling it again.
    if (!blockedLootItems_.empty()) SaveBlockedDrops({blockedLootItems_.begin(), blockedLootItems_.end()});
}

void LootFamily::HandleLootDrop(ByteSpan payload) {
    // Entity, bundle and kind take 2 + 4 + 1 bytes, so the later reads need no checks.
    if (payload.size() < 7) return;
    ByteReader in(payload);
    std::uint16_t entity = in.U16();
    std::uint32_t bundle = in.U32();
    if (bundle != 0) OnLootBundleDropped(entity, bundle, in.U8());
}

void LootFamily::HandleLootOpen(ByteSpan payload) {
    constexpr std::size_t Places = 8, Header = 5;
    if (payload.size() < Header) return;
    ByteReader in(payload);
    std::uint32_t bundle = in.U32();
    std::vector<LootSlot> slots;
    // With a zero here the event carries an empty list. Otherwise all 8 places of 6 bytes must be
    // there, 53 bytes with the header, and empty places stay in the list so that the order is
    // kept.
    if (in.U8() != 0) {
        if (in.Remaining() < Places * 6) return;
        for (std::size_t i = 0; i < Places; ++i) {
            std::uint32_t item = in.U32();
            slots.push_back({item, in.U16()});
        }
    }
    OnLootBundleOpened(bundle, slots);
}

void LootFamily::HandleLootPickup(ByteSpan payload) {
    if (payload.empty()) return;
    LootPickupResult result;
    result.Code = payload[0];
    ReadPickup(payload, result);
    // Only what was taken names its place.
    const Place place{result.BundleId, result.SlotIndex};
    // A result without a bundle, such as a refusal, matches whichever request is looked at;
    // otherwise its place would go on counting as asked for. ReadPickup has to run before this, as
    // it fills in the place.
    asked_.Take(link_.Session().Heartbeat().AnsweredBefore(),
                [&](const Place& asked) { return place.bundle == 0 || asked == place; });
    OnLootPickupResult(result);
}

// Fills the result as far as the code and length allow; in other cases only Code is set and the
// rest keeps its defaults. The caller has made sure that there is a first byte to step over.
void LootFamily::ReadPickup(ByteSpan payload, LootPickupResult& result) {
    constexpr std::uint8_t Taken = 1, PartyGold = 2, TakenByParty = 5;
    ZoInventory& inventory = link_.Session().Items().Inventory();
    ByteReader in(payload.subspan(1));
    if (result.Code == PartyGold && payload.size() >= 20) {
        result.BundleId = in.U32();
        in.Skip(1);
        result.ItemId = in.U32();
        result.Gold = in.U32();
        result.SlotIndex = in.U16();
        result.ActualGold = in.U32();
        return inventory.SetGold(result.Gold);
    }
    if ((result.Code != Taken && result.Code != TakenByParty) || payload.size() < 18) return;

    result.BundleId = in.U32();
    result.BagPosition = in.I8();
    result.ItemId = in.U32();
    result.Count = result.PickedCount = in.U16();
    result.Gold = in.U32();
    result.SlotIndex = in.U16();
    if (in.Remaining() >= 4) result.ActualGold = in.U32();
    // The message carries the new total of gold, not the gain, so it replaces the old amount.
    if (result.ItemId == GoldItemId) return inventory.SetGold(result.Gold);
    if (result.BagPosition < 0 || result.BagPosition >= ZoInventory::HaveMax) return;

    // The server sends the stack's new size.
    ZoItemSlot before = inventory.BagSlot(result.BagPosition);
    // Has to be worked out before the slot is overwritten. With 5 in the slot and 8 in the
    // message, 3 were picked up; if the slot was empty or held another item, the whole count is
    // new.
    if (before.Id == result.ItemId && before.Count < result.Count)
        result.PickedCount = static_cast<std::uint16_t>(result.Count - before.Count);
    inventory.SetLootBagStack(result.BagPosition, result.ItemId, result.Count);
}

void LootFamily::HandleTargetDropList(ByteSpan payload) {
    constexpr std::uint32_t MostEntries = 512;
    constexpr std::uint8_t CollectionRewards = 2;
    if (payload.size() < 8) return;
    ByteReader in(payload.subspan(2));
    std::uint16_t prototype = in.U16();
    std::uint32_t count = in.U32();
    // Capping the count first keeps the multiplication from overflowing. Two entries need 2 * 6 +
    // 1 = 13 more bytes, the last of which decides below who gets the list.
    if (count > MostEntries || in.Remaining() < count * 6 + 1) return;
    std::vector<TargetDropEntry> entries;
    for (std::uint32_t i = 0; i < count; ++i) {
        std::uint32_t item = in.U32();
        entries.push_back({item, in.U16()});
    }
    if (in.U8() == CollectionRewards)
        link_.Session().CollectionRace().HandleCollectionRewardPreview(entries);
    else
        OnTargetDropList(prototype, entries);
}

}  // namespace ZoMobile
