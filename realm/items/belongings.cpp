/*
 * Changes a hero's bag and gold and reports them. Stow leaves the telling to its caller, while
 * ChangeGold does both at once.
 */
#include "realm/items/belongings.h"

#include "realm/world/rules.h"
#include "realm/world/wire_records.h"

namespace ZoMobile::Realm {

int Stow(Hero& hero, const ZoItemSlot& item) {
    constexpr int LargestStack = 9999;
    const auto* kind = FindItem(item.Id);
    for (std::size_t position = 0; kind && kind->stacks && position < BagSize; ++position) {
        ZoItemSlot& stack = *BagPlace(hero, position);
        // A stack takes the item whole or not at all: 20 onto 9990 would pass 9999, so the search
        // goes on and may end in a new place.
        if (stack.Id != item.Id || stack.Count + item.Count > LargestStack) continue;
        stack.Count = u16(stack.Count + item.Count);
        return int(position);
    }
    return hero.Pack(item);
}

void TellBagPlace(const Hero& hero, int position) {
    constexpr u8 InBag = 1;
    const ZoItemSlot& item = hero.items[BagStart + std::size_t(position)];
    hero.Say(WizItemCountChange, u16(1), InBag, u8(position), item.Id, u32(item.Count), u8(0), item.Duration,
             u16(0), u64(0));
}

void TellBag(const Hero& hero) {
    constexpr u8 Sorted = 2;
    ZoByteBuffer out = ZoByteBuffer::Of(Sorted, u8(1));
    for (std::size_t position = 0; position < BagSize; ++position)
        WriteItem(out, hero.items[BagStart + position]);
    hero.SayPayload(WizItemMove, out);
}

void ChangeGold(Hero& hero, i64 by) {
    // The caller has to make sure that the result fits a u32; the cast would wrap a sum below 0.
    hero.gold = u32(hero.gold + by);
    hero.Say(WizGoldChange, u8(by >= 0 ? 1 : 2), u32(std::abs(by)), hero.gold);
}

}  // namespace ZoMobile::Realm
