/*
 * Finds the item records of an inventory inside a packet and fills one slot from each.
 * ItemSequence handles records of varying length by trying one reading and going back to the other
 * when what follows makes no sense. ParseInventoryBlock tries that first, then records of a fixed
 * size at shifted starts; if nothing fits, it returns no slots and a note that shows the bytes.
 * Slots are written while reading, so their contents count only after success.
 */
#include "session/items/item_records.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <unordered_set>

#include "session/items/inventory.h"

namespace ZoMobile::PlayerPacketParser {

namespace {

constexpr std::uint32_t FirstItemId = 100'000'000;
// The common head takes 4 + 2 + 2 + 1 + 2 = 11 bytes. An expiration of 4 bytes makes it 15, and a
// serial number of 4 bytes before that makes it 19.
constexpr std::size_t ShortRecord = 15, PlainRecord = 19, LongestText = 64;

// 0 stands for an empty place. An id from 1 to 99,999,999 shows that the reading has lost its
// alignment.
bool IsItemId(std::uint32_t id) { return id == 0 || id >= FirstItemId; }

/// What every form of a record begins with.
ZoItemSlot ReadSlot(ByteReader& in) {
    ZoItemSlot slot;
    slot.Id = in.U32();
    slot.Duration = in.I16();
    slot.Count = in.U16();
    slot.Flag = in.U8();
    slot.RentalMinutes = in.U16();
    return slot;
}

/// Item records one after another. Behind the text of one with a serial number stand 7 or 6 bytes, and only
/// the records that follow tell which.
class ItemSequence {
public:
    ItemSequence(ByteSpan data, std::span<ZoItemSlot> slots) : data_(data), slots_(slots) {}

    // Calls itself through ReadFrom and Finish, one record deeper each time. Getting past the last
    // slot is the success that ends it.
    bool Read(std::size_t index, std::size_t offset) {
        if (index == slots_.size()) {
            end_ = offset;
            return true;
        }
        // Each pair is tried once: the ways to read a block double with every serial number in it.
        std::uint64_t place = std::uint64_t{index} << 32 | offset;
        // The outcome depends on index and offset alone, not on how the earlier records were read,
        // so a failure holds for the whole parse.
        if (failed_.contains(place)) return false;
        if (ReadFrom(index, offset)) return true;
        failed_.insert(place);
        return false;
    }
    std::size_t End() const { return end_; }

private:
    bool ReadFrom(std::size_t index, std::size_t offset) {
        // The offset is compared first, since the unsigned subtraction would wrap if it lay behind
        // the end.
        if (offset > data_.size() || data_.size() - offset < ShortRecord) return false;
        ByteReader in(data_.subspan(offset));
        ZoItemSlot slot = ReadSlot(in);
        if (!IsItemId(slot.Id)) return false;
        if (in.U32() == 0) return Finish(index, offset, slot, ShortRecord);

        if (slot.Id == 0 || in.Remaining() < 2) return false;
        std::size_t textLength = in.U16();
        if (textLength > LongestText) return false;
        std::size_t behindText = ShortRecord + 2 + textLength;
        // With a text of 10 bytes behindText is 27: the expiration is sought at 34 and, if the
        // rest cannot be read from there, at 33.
        return Finish(index, offset, slot, behindText + 7) || Finish(index, offset, slot, behindText + 6);
    }

    /// The record ends with its expiration; the others must follow.
    bool Finish(std::size_t index, std::size_t offset, ZoItemSlot slot, std::size_t expiration) {
        std::size_t at = offset + expiration;
        if (at + 4 > data_.size()) return false;
        slot.Expiration = ReadAt<std::uint32_t>(data_, at);
        // Overwritten when ReadFrom comes back with the other length.
        slots_[index] = slot;
        return Read(index + 1, at + 4);
    }

    ByteSpan data_;
    std::span<ZoItemSlot> slots_;
    std::unordered_set<std::uint64_t> failed_;
    std::size_t end_ = 0;
};

/// Records of one size, without texts.
bool TryParseFixedItems(ByteSpan data, std::size_t start, std::size_t recordSize,
                        std::span<ZoItemSlot> slots) {
    if (start + recordSize * slots.size() > data.size()) return false;
    ByteReader in(data);
    in.Seek(start);
    for (ZoItemSlot& slot : slots) {
        slot = ReadSlot(in);
        if (!IsItemId(slot.Id)) return false;
        // A serial number would bring a text with it, which a fixed size has no room for.
        if (recordSize == PlainRecord && in.U32() != 0) return false;
        slot.Expiration = in.U32();
        if (slot.Expiration && (slot.Expiration < 1'300'000'000 || slot.Expiration > 2'500'000'000))
            return false;
    }
    return true;
}

// Zero bytes read as valid empty records, so a block without a single item proves nothing about
// the place it was found at.
bool HasAnyItem(std::span<const ZoItemSlot> slots) {
    return std::any_of(slots.begin(), slots.end(), [](const ZoItemSlot& slot) { return !slot.IsEmpty(); });
}

bool MatchesEquipment(std::span<const ZoItemSlot> slots, const std::optional<AppearanceItems>& known) {
    if (!known) return true;
    // A known id of 0 is not compared, so whatever was read for that slot is accepted.
    for (std::size_t i = 0; i < known->size(); ++i)
        if ((*known)[i] && (*known)[i] != slots[AppearanceSlots[i]].Id) return false;
    return true;
}

}  // namespace

std::optional<std::size_t> TryParseItems(ByteSpan data, std::size_t offset, std::span<ZoItemSlot> slots) {
    ItemSequence sequence(data, slots);
    if (!sequence.Read(0, offset)) return {};
    return sequence.End();
}

InventoryBlock ParseInventoryBlock(ByteSpan data, std::size_t start,
                                   const std::optional<AppearanceItems>& known) {
    std::vector<ZoItemSlot> slots(ZoInventory::Total);
    // A full reading from the expected start is taken without comparing it to the known equipment.
    if (TryParseItems(data, start, slots)) return {slots, "standard"};

    for (int delta = -16; delta <= 24; ++delta) {
        // Keeps the shifted start from falling below zero. The cast of a negative delta wraps, but
        // the sum comes out right: 100 and -4 give 96.
        if (delta < 0 && start < static_cast<std::size_t>(-delta)) continue;
        for (std::size_t size : {PlainRecord, ShortRecord})
            if (TryParseFixedItems(data, start + static_cast<std::size_t>(delta), size, slots) &&
                HasAnyItem(slots) && MatchesEquipment(slots, known))
                return {slots, fmt::format("fallback delta={} record={}", delta, size)};
    }
    // A start of 100 shows the 96 bytes from 56 on, or fewer where the data ends sooner.
    ByteSpan around = data.subspan(std::min(data.size(), start < 44 ? 0 : start - 44));
    return {{},
            fmt::format("MYINFO {} bayt, MP sonrasi: {:02X}", data.size(),
                        fmt::join(around.first(std::min<std::size_t>(around.size(), 96)), " "))};
}

}  // namespace ZoMobile::PlayerPacketParser
