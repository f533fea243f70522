/*
 * Checks requests to move or destroy items before they are sent, and applies the server's item,
 * gold and weight messages to the inventory. A request is recorded as pending and sent without
 * touching the slots; the matching handler takes the record back and changes them. MayChange keeps
 * moves and removals from overlapping, which matters because an answer is matched to what is
 * pending, not by an item id read from it. A successful move can also bring new stats, which go to
 * the SelfFamily.
 */
#include "session/items/items.h"

#include <algorithm>

#include "base/numbers.h"
#include "catalogs/items/item_rules.h"
#include "session/entry/heartbeat.h"
#include "session/items/item_records.h"
#include "session/items/vip_storage.h"
#include "session/items/warehouse.h"
#include "session/merchants/shop.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr double RemovalTimeout = 8;

/// Worn or on the costume panel: not everybody can wear everything there.
bool IsWorn(int slot) {
    return slot < ZoInventory::SlotMax ||
           (slot >= ZoInventory::InventTavisk && slot < ZoInventory::InventTavisk + ZoInventory::TaviskMax);
}

// Held within 0 to 255 before the narrowing cast: -3 becomes 0 and 300 becomes 255, where a bare
// cast would give 253 and 44.
std::uint8_t ReadByteOf16(ByteReader& in) { return static_cast<std::uint8_t>(Clamp<int>(in.I16(), 0, 255)); }
std::uint8_t ReadResist(ByteReader& in) {
    return static_cast<std::uint8_t>(std::min<std::uint16_t>(in.U16(), 255));
}

}  // namespace

bool ItemsFamily::RemovePending() const { return removals_.Busy(RemovalTimeout); }

// A place that is still empty counts as taken while the warehouse or the VIP storage claims it
// through Brings, so two items are not sent to the same position. A full bag gives -1.
int ItemsFamily::FreeBagPosition() const {
    for (int position = 0; position < ZoInventory::HaveMax; ++position)
        if (inventory_.BagSlot(position).IsEmpty() && !link_.Session().Warehouse().Brings(position) &&
            !link_.Session().VipStorage().Brings(position))
            return position;
    return -1;
}

bool ItemsFamily::MayChange() const {
    return link_.MayPlay(Allow::Suspended) && !inventory_.MovePending() && !RemovePending() &&
           !link_.Session().Shop().MerchantBusy();
}

// Refuses while the own stats are unknown, as the rules need them. The reason text is dropped,
// since the callers here want a plain yes or no.
bool ItemsFamily::MayWear(std::uint32_t itemId, int slot) const {
    const SelfFamily& self = link_.Session().Self();
    if (!self.HasSelfInfo()) return false;
    const SelfPlayerInfo& info = self.SelfInfo();
    std::string reason;
    return ItemRules::Current().CanEquip(itemId, slot,
                                         {info.ClassId, info.Level, info.Strength, info.Stamina,
                                          info.Dexterity, info.Intelligence, info.MagicAttack},
                                         reason);
}

bool ItemsFamily::HandsAllow(std::uint8_t direction, ZoInventory::Move move) const {
    if (move.destination != ZoInventory::RightHand && move.destination != ZoInventory::LeftHand) return true;
    const auto& slots = inventory_.Slots();
    const ZoItemSlot& destination = slots[static_cast<std::size_t>(move.destination)];
    // Then the other hand's item makes room by itself.
    if (direction == ZoInventory::DirInvenSlot && destination.IsEmpty()) return true;
    const ZoItemSlot& moved = slots[static_cast<std::size_t>(move.source)];
    // The hands are slots 6 and 8, so 14 minus the one gives the other.
    const ZoItemSlot& otherHand =
        slots[static_cast<std::size_t>(ZoInventory::RightHand + ZoInventory::LeftHand - move.destination)];
    const ItemRules& rules = ItemRules::Current();
    // One two-handed weapon on either side is enough to refuse, because in this case nothing moves
    // the other hand's item away.
    return otherHand.IsEmpty() || !(rules.IsTwoHanded(moved.Id) || rules.IsTwoHanded(otherHand.Id));
}

bool ItemsFamily::RequestItemMove(std::uint8_t direction, std::uint8_t source, std::uint8_t destination) {
    if (!MayChange()) return false;
    auto move = ZoInventory::Resolve(direction, source, destination);
    if (!move) return false;
    std::uint32_t item = inventory_.Slot(move->source).Id;
    std::uint32_t replaced = inventory_.Slot(move->destination).Id;
    // A move may be an exchange, so what lies at the destination can end up at the source. Taking
    // a worn item off onto another one in the bag therefore needs that other one to be wearable
    // too.
    if (!item || (IsWorn(move->destination) && !MayWear(item, move->destination)) ||
        (IsWorn(move->source) && replaced && !MayWear(replaced, move->source)) ||
        !HandsAllow(direction, *move))
        return false;
    // Recorded with the item id as it stands now; CompleteMove compares it later and leaves the
    // slots alone if the source has changed.
    inventory_.BeginMove(direction, *move);
    return link_.Send(WizItemMove, std::uint8_t{1}, direction, item, source, destination);
}

bool ItemsFamily::RequestItemRemove(std::uint8_t type, std::uint8_t position, std::uint32_t itemId) {
    if (!itemId || !MayChange()) return false;
    // Here 1 is worn and 0 the bag; the districts of a stack are the other way round.
    int index = type <= 1 ? ZoInventory::StackIndex(1 - type, position) : -1;
    // Type 0 with position 3 is slot 17, type 1 with position 6 is slot 6. The id must match what
    // lies there, so a request made from an outdated view is not sent.
    if (index < 0 || inventory_.Slot(index).Id != itemId) return false;
    removals_.Add({index, itemId});
    return link_.Send(WizItemRemove, type, position, itemId);
}

void ItemsFamily::HandleItemMove(ByteSpan payload) {
    constexpr std::uint8_t answer = 1, sorted = 2;
    if (payload.size() < 2) return;
    bool success = payload[1] != 0;
    if (payload[0] == sorted && payload[1] == 1) {
        std::array<ZoItemSlot, ZoInventory::HaveMax> bag;
        // Read into a local array, since TryParseItems may have filled some slots before it fails.
        // The bag is replaced whole or not at all.
        if (PlayerPacketParser::TryParseItems(payload, 2, bag)) inventory_.SetBag(bag);
    } else if (payload[0] == answer) {
        // A refusal is passed on too: it takes the pending move off the list and leaves the slots
        // as they are.
        inventory_.CompleteMove(success, link_.Session().Heartbeat().AnsweredBefore());
        if (success) ApplyItemMoveStats(payload);
    }
}

void ItemsFamily::ApplyItemMoveStats(ByteSpan payload) {
    // 2 bytes of head, 14 from attack to the two maxima with the skipped pair, 10 of bonuses and
    // 12 of resists make 38.
    constexpr std::size_t withoutVitals = 38, vitals = 60;
    SelfFamily& own = link_.Session().Self();
    if (!own.HasSelfInfo() || payload.size() < withoutVitals) return;
    ByteReader in(payload);
    in.Skip(2);
    SelfPlayerInfo& self = own.SelfInfo();
    self.Attack = in.U16();
    self.Defense = in.U16();
    self.MaxWeight = in.U32();
    in.Skip(2);
    self.MaxHP = in.U16();
    self.MaxMP = in.U16();
    for (std::uint8_t* bonus : {&self.StrengthBonus, &self.StaminaBonus, &self.DexterityBonus,
                                &self.IntelligenceBonus, &self.MagicAttackBonus})
        *bonus = ReadByteOf16(in);
    for (std::uint8_t* resist : {&self.FireResist, &self.IceResist, &self.LightningResist, &self.MagicResist,
                                 &self.CurseResist, &self.PoisonResist})
        *resist = ReadResist(in);
    // HP and MP stand at 60 to 63, so 64 bytes are needed. A shorter answer keeps the present
    // values.
    if (payload.size() >= vitals + 4) {
        self.HP = ReadAt<std::uint16_t>(payload, vitals);
        self.MP = ReadAt<std::uint16_t>(payload, vitals + 2);
    }
    // The new maxima may be lower than before, so the cap is needed even when no HP and MP came
    // along.
    self.HP = std::min(self.HP, self.MaxHP);
    self.MP = std::min(self.MP, self.MaxMP);
    own.NotifyBuild();
}

void ItemsFamily::HandleItemRemove(ByteSpan payload) {
    if (payload.empty()) return;
    const auto removal = removals_.Take(link_.Session().Heartbeat().AnsweredBefore());
    if (!removal) return;
    bool destroyed = payload[0] == 1;
    // The slot may have got another item since the request, and that one has to stay. The result
    // is reported in either case.
    if (destroyed && inventory_.Slot(removal->index).Id == removal->itemId) {
        inventory_.Slot(removal->index) = {};
        inventory_.NotifyChanged(removal->index < ZoInventory::SlotMax);
    }
    OnItemRemoveResult(destroyed);
}

void ItemsFamily::HandleItemCounts(ByteSpan payload) {
    constexpr std::size_t recordSize = 23, readSize = 13;
    if (payload.size() < 2) return;
    std::size_t count = ReadAt<std::uint16_t>(payload, 0);
    for (std::size_t i = 0; i < count; ++i) {
        std::size_t start = 2 + recordSize * i;
        // Records lie 23 bytes apart but 13 are read, so the last one may end right behind its
        // duration. Reading stops at the first that does not reach that far, and those before it
        // stay applied.
        if (payload.size() < start + readSize) return;
        ByteReader in(payload.subspan(start));
        int district = in.U8(), position = in.U8();
        std::uint32_t item = in.U32(), now = in.U32();
        in.Skip(1);
        std::int16_t duration = in.I16();

        int index = ZoInventory::StackIndex(district, position);
        // A copy, because SetStack overwrites the slot and the old count is needed afterwards. 20
        // before and 17 now report 3 consumed; a rise or a different item reports nothing.
        ZoItemSlot before = index < 0 ? ZoItemSlot() : inventory_.Slot(index);
        inventory_.SetStack(district, position, item, now, duration);
        if (!before.IsEmpty() && before.Id == item && now < before.Count)
            OnItemStackConsumed(item, before.Count - now);
    }
}

void ItemsFamily::HandleGold(ByteSpan payload) {
    if (payload.size() < 9 || payload[0] < 1 || payload[0] > 2) return;
    ByteReader in(payload);
    std::uint8_t kind = in.U8();
    std::uint32_t change = in.U32(), gold = in.U32();
    // The server's total is stored and the change merely passed on, so the amount does not drift
    // if a message was missed.
    inventory_.SetGold(gold);
    OnGoldChanged(kind, change, gold);
}

void ItemsFamily::HandleWeight(ByteSpan payload) {
    if (payload.size() >= 4) inventory_.SetWeight(ReadAt<std::uint32_t>(payload, 0), 0);
}

}  // namespace ZoMobile
