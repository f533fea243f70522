/*
 * Keeps the account of one trade without touching the inventory until it is done. An own addition
 * waits in pending until the server answers; if accepted it joins the own side, and items from the
 * bag are also noted in taken. What the bag shows is worked out each time from the real slot, less
 * what is taken or pending. ApplyDone finally removes the given items and reads the received ones
 * from the server's result.
 */
#include "windows/items/trade/trade_offers.h"

#include <algorithm>
#include <set>

#include "base/log.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "session/items/inventory.h"
#include "session/items/storage_items.h"

namespace ZoMobile {

namespace {

std::uint16_t Capped(std::uint64_t count) {
    // Slots count in 16 bits, so 70000 becomes 65535 instead of wrapping to 4464.
    return std::uint16_t(std::min<std::uint64_t>(count, UINT16_MAX));
}

ZoItemSlot Without(ZoItemSlot item, std::uint32_t count) {
    if (count == 0) return item;
    // An item that does not stack goes as a whole. A stack of 10 less 3 leaves 7, and less 10 or
    // more leaves an empty slot.
    if (count >= item.Count || !ZoItemTooltipCatalog::IsStackable(item.Id)) return {};
    item.Count = std::uint16_t(item.Count - count);
    return item;
}

/// The items of a result. Their records come in four widths, and only the end of the packet tells which.
struct ResultReader {
    struct Record {
        std::uint8_t position = 0;
        ZoItemSlot item;
    };
    ByteSpan data;
    const TradeOffers::Side& his;
    std::vector<Record> records;
    bool anything = false;
    // Pairs of offset and record number already tried. Meeting one again means that it failed, so
    // it is not searched twice; otherwise the branches could multiply with each record.
    std::set<std::pair<std::size_t, std::size_t>> tried{};

    /// A serial number can look like another item, so that what the partner has laid down goes first.
    bool Read(std::size_t offset) {
        if (Read(offset, 0)) return true;
        anything = true;
        // What failed under the strict rule may pass under the loose one, so the old failures must
        // be forgotten.
        tried.clear();
        return Read(offset, 0);
    }

private:
    bool Expects(std::uint32_t item) const {
        return anything || item == GoldItemId || std::ranges::count(his.lines, item, &TradeOffers::Offer::Id);
    }
    bool Read(std::size_t offset, std::size_t index) {
        constexpr std::size_t Bare = 10, LongestText = 64;
        constexpr std::uint32_t FirstItemId = 100'000'000;
        // A choice of widths is right only if the last record ends exactly at the end of the
        // packet.
        if (index == records.size()) return offset == data.size();
        if (offset + Bare > data.size() || !tried.emplace(offset, index).second) return false;
        ByteReader in(data.subspan(offset));
        Record& record = records[index];
        record.position = in.U8();
        record.item.Id = in.U32();
        record.item.Count = in.U16();
        record.item.Duration = in.I16();
        in.Skip(1);
        if (record.item.Id < FirstItemId || !Expects(record.item.Id)) return false;
        auto fits = [&](std::size_t more) { return Read(offset + Bare + more, index + 1); };
        // The widths are tried in turn: 14 bytes if four zeros follow, then the bare 10, then 22
        // or 23 with the text's length added. A text of 5 gives 27 or 28. A wrong guess does no
        // harm to the records, since the next attempt writes the later ones anew.
        if ((in.Remaining() >= 4 && in.U32() == 0 && fits(4)) || fits(0)) return true;
        if (in.Remaining() < 2 || in.Position() == Bare) return false;
        const std::size_t text = in.U16();
        return text <= LongestText && (fits(12 + text) || fits(13 + text));
    }
};

}  // namespace

void TradeOffers::Side::Add(const Offer& offer) {
    const auto line = std::ranges::find(lines, offer.Id, &Offer::Id);
    // Coins are summed apart and take no line. Items that do not stack get a line each, even with
    // the same id.
    if (offer.Id == GoldItemId)
        gold += offer.Count;
    else if (line != lines.end() && ZoItemTooltipCatalog::IsStackable(offer.Id))
        line->Count += offer.Count;
    else
        lines.push_back(offer);
}

ZoItemSlot TradeOffers::Side::Line(std::size_t index) const {
    if (index >= lines.size()) return {};
    return {.Id = lines[index].Id, .Duration = lines[index].Duration, .Count = Capped(lines[index].Count)};
}

bool TradeOffers::Answered(bool accepted, double before) {
    const auto addition = pending.Take(before);
    if (addition && accepted) {
        mine.Add(addition->offer);
        // Coins have no place in the bag, so they are left out here. A refused addition is simply
        // dropped, and ShownBag then gives its items back.
        if (addition->bagPosition >= 0) taken.push_back(*addition);
    }
    return addition.has_value();
}

bool TradeOffers::HasRoomFor(std::uint32_t itemId) const {
    if (ZoItemTooltipCatalog::IsStackable(itemId) && std::ranges::count(mine.lines, itemId, &Offer::Id))
        return true;
    std::size_t lines = mine.lines.size();
    // Each waiting item counts as a line of its own, even if it would join a stack later: 7 lines
    // and 2 waiting leave no room. Coins add nothing.
    pending.Each([&](const Addition& addition) { lines += addition.bagPosition >= 0; });
    return lines < OfferSlots;
}

ZoItemSlot TradeOffers::ShownBag(const ZoInventory& inventory, int position) const {
    std::uint32_t offered = 0;
    auto count = [&](const Addition& addition) {
        if (addition.bagPosition == position) offered += addition.offer.Count;
    };
    // With 10 in the bag, 3 confirmed and 2 waiting, 5 are left to show.
    std::ranges::for_each(taken, count);
    pending.Each(count);
    return Without(inventory.BagSlot(position), offered);
}

std::uint32_t TradeOffers::GoldLeft(const ZoInventory& inventory) const {
    // The smaller value is taken off, so that the unsigned result cannot wrap below zero.
    return inventory.Gold() - std::min(inventory.Gold(), mine.gold);
}

void TradeOffers::ApplyDone(ZoInventory& inventory, ByteSpan result) const {
    constexpr std::size_t Head = 8, MostRecords = 255;
    if (result.size() < Head) return;
    // The given items go first, because a received one may be put in a place they have just left.
    for (const Addition& given : taken)
        if (const ZoItemSlot item = inventory.BagSlot(given.bagPosition); !item.IsEmpty())
            inventory.SetBagSlot(given.bagPosition, Without(item, given.offer.Count));

    const std::size_t count = ReadAt<std::uint16_t>(result, 6);
    // The size is capped before memory is reserved; a count above 255 is then refused as a whole.
    // In that case, or if the records cannot be read, the given items and the gold are still
    // brought up to date.
    ResultReader reader{result, his, std::vector<ResultReader::Record>(std::min(count, MostRecords))};
    if (count > MostRecords || !reader.Read(Head)) {
        Log::Warn("ZOMOBILE_TRADE_DONE_PARSE: len={} n={}", result.size(), count);
        reader.records.clear();
    }
    for (const auto& [position, item] : reader.records) {
        // Coins are skipped here because the header carries the new total, which is set below.
        if (item.Id == GoldItemId || position >= ZoInventory::HaveMax) continue;
        ZoItemSlot stack = inventory.BagSlot(position);
        stack.Count = Capped(std::uint64_t{stack.Count} + item.Count);
        // The same item adds to the stack, 5 and 3 making 8; anything else, also an empty place,
        // is replaced by the record.
        inventory.SetBagSlot(position, stack.Id == item.Id ? stack : item);
    }
    inventory.SetGold(ReadAt<std::uint32_t>(result, 2));
}

}  // namespace ZoMobile
