/*
 * Turns stall requests into packets and the server's packets into plain structs, without touching
 * session state. Builders with limits to keep check them through Require, so a bad argument throws
 * ArgumentError and no packet comes back. The item list readers work on a whole payload at a given
 * offset and return nullopt when its length does not fit. ReadInOut and ReadMerchantList instead
 * consume a buffer from where it stands.
 */
#include "session/merchants/stall_protocol.h"

#include "base/text.h"
#include "session/items/inventory.h"

namespace ZoMobile {

using Protocol = ZoPlayerMerchantProtocol;

static void Require(bool holds, const char* what) {
    if (!holds) throw ArgumentError(what);
}
// Both places arrive as unsigned bytes, so only the upper bounds need a test: stall slot 11
// passes, 12 does not.
static bool InRange(int bagSlot, int stallSlot) {
    return bagSlot < ZoInventory::HaveMax && stallSlot < Protocol::Slots;
}

ZoByteBuffer Protocol::BuildItemAdd(std::uint32_t item, std::uint16_t count, std::uint32_t price,
                                    std::uint8_t bagSlot, std::uint8_t stallSlot, bool cash) {
    Require(item && count && price && InRange(bagSlot, stallSlot), "item add");
    // This request goes out under Varlock, so VarlockMerchant stands ahead of the sub-code that
    // opens the other stall packets. The zero is typed as one byte because a plain 0 would be an
    // int.
    return ZoByteBuffer::Of(VarlockMerchant, ItemAdd, item, count, price, bagSlot, stallSlot, std::uint8_t{0},
                            cash);
}

ZoByteBuffer Protocol::BuildInsert(std::string_view title) {
    // A title that is too long is cut, not refused.
    return ZoByteBuffer::Of(Insert, GameText{FirstUnits(title, MaxTitle)});
}

ZoByteBuffer Protocol::BuildItemBuy(std::uint32_t item, std::uint16_t count, std::uint8_t stallSlot,
                                    std::uint8_t bagSlot) {
    Require(item && count && InRange(bagSlot, stallSlot), "item buy");
    return ZoByteBuffer::Of(ItemBuy, item, count, stallSlot, bagSlot);
}

ZoByteBuffer Protocol::BuildBuyInsert(std::span<const Wish> wishes) {
    // The limit of 12 lines also keeps the cast of the size to one byte lossless.
    Require(!wishes.empty() && wishes.size() <= Slots, "buy insert");
    auto out = ZoByteBuffer::Of(BuyInsert, std::uint8_t(wishes.size()));
    for (const Wish& wish : wishes) {
        Require(wish.ItemId && wish.Count && wish.Price, "buy insert line");
        out.Append(ZoByteBuffer::Of(wish.ItemId, wish.Count, wish.Price).View());
    }
    return out;
}

ZoByteBuffer Protocol::BuildBuyBuy(std::uint8_t bagSlot, std::uint8_t wantedSlot, std::uint16_t count) {
    Require(count && InRange(bagSlot, wantedSlot), "buy buy");
    return ZoByteBuffer::Of(BuyBuy, bagSlot, wantedSlot, count);
}

ZoByteBuffer Protocol::BuildMerchantList(std::uint8_t kind, std::string_view name) {
    auto out = ZoByteBuffer::Of(VarlockMerchantList, kind);
    // Kind 0 has no name field, so a name given with it is ignored.
    if (kind != 0) out.Write(GameText{name});
    return out;
}

constexpr std::size_t SlotSize = 12;

// Does no length check of its own: the caller makes sure that 12 bytes follow. IsTC stays false
// here, because the flags of a seller list come after all its slots.
static Protocol::Slot SlotAt(ByteSpan data, std::size_t at) {
    return {ReadAt<std::uint32_t>(data, at), ReadAt<std::uint16_t>(data, at + 4),
            ReadAt<std::int16_t>(data, at + 6), ReadAt<std::uint32_t>(data, at + 8)};
}

/// An extension does not say whether its tail has 6 or 7 bytes: what leads to a whole list is taken.
static bool ReadSellerSlots(ByteSpan data, std::size_t at, std::size_t slot, Protocol::SlotList& slots) {
    constexpr std::size_t Marked = SlotSize + 4, LongestExtension = 64;
    // A wrong guess at a tail can step past the end. This must be caught before the subtraction,
    // which would wrap around.
    if (at > data.size()) return false;
    const std::size_t left = data.size() - at;
    if (slot == slots.size()) {
        // After the last slot there may be nothing or exactly 12 flag bytes. Any other rest means
        // that a tail was guessed wrong further up.
        if (left != 0 && left != slots.size()) return false;
        for (std::size_t i = 0; i < left; ++i) slots[i].IsTC = data[at + i] != 0;
        return true;
    }
    if (left < Marked) return false;
    // A failed branch leaves its slots behind, but the next try writes every slot from there on
    // again.
    slots[slot] = SlotAt(data, at);
    if (ReadAt<std::uint32_t>(data, at + SlotSize) == 0)
        return ReadSellerSlots(data, at + Marked, slot + 1, slots);
    if (left < Marked + 2) return false;
    // With at = 2 and length = 10 the tail starts at 30, so the next slot is tried at 36 and then
    // at 37.
    const std::size_t length = ReadAt<std::uint16_t>(data, at + Marked), tail = at + Marked + 2 + length;
    return length <= LongestExtension && (ReadSellerSlots(data, tail + 6, slot + 1, slots) ||
                                          ReadSellerSlots(data, tail + 7, slot + 1, slots));
}

std::optional<Protocol::Stall> Protocol::TryReadSellerList(ByteSpan payload, std::size_t offset) {
    Stall stall;
    // Success proves that the two bytes of the Sid are there too, so they are read only
    // afterwards.
    if (!ReadSellerSlots(payload, offset + 2, 0, stall.Items)) return std::nullopt;
    stall.Sid = ReadAt<std::uint16_t>(payload, offset);
    return stall;
}

std::optional<Protocol::Stall> Protocol::TryReadBuyerList(ByteSpan payload, std::size_t offset) {
    // Needs 2 + 12 * 12 = 146 bytes from the offset on; more are accepted.
    if (payload.size() < offset + 2 + Slots * SlotSize) return std::nullopt;
    Stall stall{ReadAt<std::uint16_t>(payload, offset)};
    for (std::size_t i = 0; i < Slots; ++i) stall.Items[i] = SlotAt(payload, offset + 2 + i * SlotSize);
    return stall;
}

std::vector<Protocol::InOut> Protocol::ReadInOut(ZoByteBuffer& in) {
    std::vector<InOut> stalls;
    // A row takes 4 bytes, so a count larger than the packet ends with its last whole row. The
    // braces fix the order of the reads from left to right.
    for (int count = in.ReadUInt16(); count > 0 && in.Remaining() >= 4; --count)
        stalls.push_back({in.ReadUInt16(), in.ReadInt8(), in.ReadUInt8() != 0});
    return stalls;
}

std::vector<Protocol::ListRow> Protocol::ReadMerchantList(ZoByteBuffer& in) {
    std::vector<ListRow> rows;
    // As above, the braces keep the reads in wire order; the same reads as arguments of a function
    // call would have no fixed order.
    for (std::uint32_t count = in.ReadUInt32(); count > 0 && in.Remaining() > 0; --count)
        rows.push_back({in.ReadUInt16(), in.ReadUInt32(), in.ReadZoText(), in.ReadUInt8(), in.ReadUInt32(),
                        in.ReadUInt16(), in.ReadUInt32(), in.ReadUInt8() != 0, in.ReadFloat(), in.ReadFloat(),
                        in.ReadFloat()});
    return rows;
}

const char* Protocol::OpenError(int code) {
    switch (code) {
        case -6:
            return "Dükkân açıkken pazar kurulamaz.";
        case -5:
            return "You cannot use the Merchant feature in this channel.";
        case -4:
            return "Zaten bir pazarın açık.";
        case -3:
            return "Ticaret sırasında pazar kurulamaz.";
        case -2:
            return "Ölüyken pazar kurulamaz.";
        case 30:
            return "Your level is too low to trade with other players.";
    }
    return StallText::Unable;
}

}  // namespace ZoMobile
