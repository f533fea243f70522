/*
 * Reads the item records of a storage out of a packet and moves stacks between two slots.
 * MayMoveStack tests a move beforehand, MoveStack carries it out, and Deposit and Withdraw apply
 * MoveStack to a bag position.
 */
#include "session/items/storage_items.h"

#include <algorithm>
#include <set>

#include "session/items/inventory.h"

namespace ZoMobile {

namespace {

/// Records with an extension do not tell their width, so both are tried.
struct ListReader {
    ByteSpan data;
    std::span<ZoItemSlot> slots;
    /// Without this memory the work could double with every such record.
    std::set<std::pair<std::size_t, std::size_t>> failed{};

    // Goes from record to record by recursion and succeeds once every slot is filled, even if
    // bytes are left over. A pair of offset and index seen before must have failed, since a
    // success returns straight through all callers.
    bool Read(std::size_t offset, std::size_t index) {
        constexpr std::size_t Head = 13, Plain = 17, LongestText = 64;
        if (index == slots.size()) return true;
        if (offset + Plain > data.size() || !failed.emplace(offset, index).second) return false;
        ByteReader in(data.subspan(offset));
        ZoItemSlot slot{.Id = in.U32(), .Duration = in.I16(), .Count = in.U16(), .Flag = in.U8()};
        auto endsAt = [&](std::size_t end) {
            if (end > data.size()) return false;
            // The expiry is the last 4 bytes of a record, whatever its width.
            slot.Expiration = ReadAt<std::uint32_t>(data, end - 4);
            slots[index] = slot;
            return Read(end, index + 1);
        };
        if (in.U32() == 0) return endsAt(offset + Plain);
        const std::size_t text = in.U16();
        if (slot.IsEmpty() || text > LongestText) return false;
        const std::size_t withoutData = offset + Head + 2 + text + 4;
        // The wider form is tried first; if the records after it do not fit, the narrower one
        // overwrites the slot. With a text of 5 bytes at offset 0, the record ends at 24 + 7 = 31
        // or at 30.
        return endsAt(withoutData + 7) || endsAt(withoutData + 6);
    }
};

}  // namespace

bool TryParseWarehouseItems(ByteSpan data, std::size_t offset, std::span<ZoItemSlot> slots) {
    return ListReader{data, slots}.Read(offset, 0);
}

bool MayMoveStack(const ZoItemSlot& source, const ZoItemSlot& destination, std::uint32_t count) {
    return count != 0 && !source.IsEmpty() && source.Count >= count &&
           (destination.IsEmpty() || destination.Id == source.Id);
}

bool MoveStack(ZoItemSlot& source, ZoItemSlot& destination, std::uint32_t itemId, std::uint32_t count) {
    if (source.Id != itemId || source.Count < count) return false;
    // Read before the copy below, which brings the source's count along. Moving 4 of 10 into an
    // empty slot leaves 4 there and 6 in the source.
    const std::uint32_t there = destination.IsEmpty() ? 0 : destination.Count;
    if (destination.IsEmpty()) destination = source;
    destination.Count = std::uint16_t(std::min<std::uint32_t>(there + count, UINT16_MAX));
    source.Count = std::uint16_t(source.Count - count);
    if (source.Count == 0) source = {};
    return true;
}

void Deposit(ZoInventory& bag, int position, ZoItemSlot& stored, std::uint32_t itemId, std::uint32_t count) {
    // A copy, written back only if the move succeeded.
    ZoItemSlot carried = bag.BagSlot(position);
    if (MoveStack(carried, stored, itemId, count)) bag.SetBagSlot(position, carried);
}

void Withdraw(ZoItemSlot& stored, ZoInventory& bag, int position, std::uint32_t itemId, std::uint32_t count) {
    ZoItemSlot carried = bag.BagSlot(position);
    if (MoveStack(stored, carried, itemId, count)) bag.SetBagSlot(position, carried);
}

}  // namespace ZoMobile
