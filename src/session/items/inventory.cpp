/*
 * Keeps the 75 item slots in one flat array, together with gold and weight, and applies to them
 * what the server reports or confirms. IndexOf and TaviskIndex translate positions into slot
 * indices, with -1 for no such place. A move has two halves: BeginMove remembers it along with the
 * item id at its source, and CompleteMove carries it out once the answer is there. The setters
 * raise Changed after writing, which is how readers learn of new contents.
 */
#include "session/items/inventory.h"

#include <algorithm>
#include <utility>

#include "catalogs/items/item_rules.h"

namespace ZoMobile {

namespace {

constexpr std::uint32_t LargestStack = 65535;

enum class Region { Worn, Bag, Tavisk, Mbag };

// Position 3 of the bag is slot 17. The two magic bags count through as one run of 24, so position
// 12 is slot 63, the first place of the second bag.
int IndexOf(Region region, int position) {
    auto within = [&](int first, int size) {
        return position >= 0 && position < size ? first + position : -1;
    };
    switch (region) {
        case Region::Worn:
            return within(0, ZoInventory::SlotMax);
        case Region::Bag:
            return within(ZoInventory::InventInvent, ZoInventory::HaveMax);
        case Region::Tavisk:
            return ZoInventory::TaviskIndex(position);
        case Region::Mbag:
            return within(ZoInventory::InventMbag, ZoInventory::MbagMax * ZoInventory::MbagCount);
    }
    return -1;
}

// Source region first, destination second. A direction without a case gives nothing, and Resolve
// then refuses the move.
std::optional<std::pair<Region, Region>> WayOf(int direction) {
    using enum Region;
    switch (direction) {
        case ZoInventory::DirInvenSlot:
            return {{Bag, Worn}};
        case ZoInventory::DirSlotInven:
            return {{Worn, Bag}};
        case ZoInventory::DirInvenInven:
            return {{Bag, Bag}};
        case ZoInventory::DirSlotSlot:
            return {{Worn, Worn}};
        case ZoInventory::DirInvenToTavisk:
            return {{Bag, Tavisk}};
        case ZoInventory::DirTaviskToInven:
            return {{Tavisk, Bag}};
        case ZoInventory::DirInvenToMbag:
            return {{Bag, Mbag}};
        case ZoInventory::DirMbagToInven:
            return {{Mbag, Bag}};
        case ZoInventory::DirMbagToMbag:
            return {{Mbag, Mbag}};
        default:
            return {};
    }
}

// A count beyond 16 bits is held at 65535 instead of wrapping round to a small stack.
std::uint16_t StackOf(std::uint32_t count) {
    return static_cast<std::uint16_t>(std::min(count, LargestStack));
}

}  // namespace

AppearanceItems ZoInventory::EquippedForAppearance() const {
    AppearanceItems items;
    std::transform(AppearanceSlots.begin(), AppearanceSlots.end(), items.begin(),
                   [this](std::uint8_t slot) { return slots_[slot].Id; });
    return items;
}

void ZoInventory::Load(std::span<const ZoItemSlot> slots, std::uint32_t gold, std::uint32_t weight,
                       std::uint32_t maxWeight) {
    // A shorter list leaves the remaining slots as they were, and surplus entries are ignored.
    std::copy_n(slots.begin(), std::min(slots.size(), slots_.size()), slots_.begin());
    gold_ = gold;
    weight_ = weight;
    maxWeight_ = maxWeight;
    loaded_ = !slots.empty();
    Changed(false);
}

void ZoInventory::SetBag(std::span<const ZoItemSlot> bag) {
    std::copy_n(bag.begin(), std::min<std::size_t>(bag.size(), HaveMax), slots_.begin() + InventInvent);
    Changed(false);
}

void ZoInventory::SetBagSlot(int position, const ZoItemSlot& slot) {
    int index = IndexOf(Region::Bag, position);
    if (index < 0) return;
    Slot(index) = slot;
    Changed(false);
}

void ZoInventory::SetStack(int district, int position, std::uint32_t item, std::uint32_t count,
                           std::int16_t duration) {
    int index = StackIndex(district, position);
    if (index < 0) return;
    ZoItemSlot& slot = Slot(index);
    if (item && count) {
        slot.Id = item;
        slot.Count = StackOf(count);
        slot.Duration = duration;
    } else {
        slot = {};
    }
    Changed(district == 0);
}

void ZoInventory::SetGold(std::uint32_t gold) {
    gold_ = gold;
    Changed(false);
}

void ZoInventory::SetWeight(std::uint32_t weight, std::uint32_t maxWeight) {
    weight_ = weight;
    if (maxWeight) maxWeight_ = maxWeight;
    Changed(false);
}

void ZoInventory::SetLootBagStack(int position, std::uint32_t item, std::uint32_t count) {
    int index = IndexOf(Region::Bag, position);
    if (index < 0 || !item) return;
    ZoItemSlot& slot = Slot(index);
    // Another item starts from a blank record, so that the duration, flag and expiration of the
    // former one do not carry over. The same item keeps its own.
    if (slot.Id != item) slot = {.Id = item};
    slot.Count = StackOf(count);
    Changed(false);
}

void ZoInventory::ApplyAnvilResult(int result, bool isProtected, std::span<const std::uint8_t> positions,
                                   std::uint32_t resultItem) {
    // Results of 2 and above leave everything in place, materials included.
    if (positions.empty() || result >= 2 || positions[0] >= HaveMax) return;
    ZoItemSlot& upgraded = Slot(InventInvent + positions[0]);
    // An upgrade that worked never burns the item, even when the answer does not say what it has become.
    if (resultItem && (result == 1 || isProtected))
        upgraded.Id = resultItem;
    else if (result == 0 && !isProtected)
        upgraded = {};
    for (std::uint8_t position : positions.subspan(1)) {
        // The 255 of an unused place falls out here, with whatever else lies past the 28 bag
        // positions. The upgraded item's own position is skipped, or it would be used up as its
        // own material.
        if (position >= HaveMax || position == positions[0]) continue;
        ZoItemSlot& material = Slot(InventInvent + position);
        // A count of 0 or 1 means a single piece, which is used up whole; a stack of 5 becomes 4.
        if (material.Count >= 2)
            --material.Count;
        else
            material = {};
    }
    Changed(false);
}

int ZoInventory::TaviskIndex(int position) {
    // The two magic bags have positions 5 and 6 on the wire, but the last two slots of the panel.
    static constexpr std::array<int, TaviskMax> indices = {42, 43, 44, 45, 46, Bag1Slot, Bag2Slot, 47, 48};
    return position >= 0 && position < TaviskMax ? indices[static_cast<std::size_t>(position)] : -1;
}

int ZoInventory::StackIndex(int district, int position) {
    return district == 0   ? IndexOf(Region::Worn, position)
           : district == 1 ? IndexOf(Region::Bag, position)
                           : -1;
}

std::optional<ZoInventory::Move> ZoInventory::Resolve(int direction, int source, int destination) {
    auto way = WayOf(direction);
    if (!way) return {};
    // Each position is looked up in its own region: direction 1 with source 3 and destination 6
    // gives the slots 17 and 6.
    Move move{IndexOf(way->first, source), IndexOf(way->second, destination)};
    // Without the last test Put could get the same slot twice and double a stack by merging it
    // with itself.
    if (move.source < 0 || move.destination < 0 || move.source == move.destination) return {};
    return move;
}

// Bag to worn, bag to bag and magic bag to bag are left out, so these exchange the two places even
// when the items are equal.
bool ZoInventory::MayStack(int direction) {
    return direction == DirSlotInven || direction == DirSlotSlot || direction == DirInvenToTavisk ||
           direction == DirTaviskToInven || direction == DirInvenToMbag || direction == DirMbagToMbag;
}

void ZoInventory::Put(ZoItemSlot& source, ZoItemSlot& destination, bool stacks) {
    // At least one side must hold 2 or more, so two single pieces of one item just change places.
    // 3 moved onto 5 become 8, which keep the duration and other fields of the moved item.
    if (stacks && !source.IsEmpty() && source.Id == destination.Id &&
        (source.Count >= 2 || destination.Count >= 2)) {
        // Summed in 32 bits so that the cap sees the true total; in 16 bits 65535 + 10 would wrap
        // to 9.
        source.Count = StackOf(std::uint32_t{source.Count} + destination.Count);
        destination = std::exchange(source, {});
    } else {
        std::swap(source, destination);
    }
}

void ZoInventory::CompleteMove(bool success, double answered) {
    const auto pending = moves_.Take(answered);
    if (!pending) return;
    // No slot is touched and Changed is not raised on this path; both are left to the callback.
    if (pending->elsewhere) return pending->elsewhere(success);
    const int direction = pending->direction;
    const Move move = pending->move;
    ZoItemSlot& source = Slot(move.source);
    // An own record that came meanwhile may have had the move already.
    if (!success || source.Id != pending->item) return Changed(false);

    ZoItemSlot& destination = Slot(move.destination);
    bool toHand = move.destination == RightHand || move.destination == LeftHand;
    // A hand that already holds something takes the ordinary way below and is exchanged.
    if (direction == DirInvenSlot && toHand && destination.IsEmpty()) {
        // A weapon for both hands sends what the other hand holds to its place in the bag.
        ZoItemSlot& otherHand = Slot(RightHand + LeftHand - move.destination);
        if (!otherHand.IsEmpty() &&
            (ItemRules::Current().IsTwoHanded(source.Id) || ItemRules::Current().IsTwoHanded(otherHand.Id))) {
            // Works from the inside out: the other hand is emptied into the source slot, whose
            // former item goes to the destination hand. This needs no further free place in the
            // bag.
            destination = std::exchange(source, std::exchange(otherHand, {}));
            return Changed(true);
        }
    }
    Put(source, destination, MayStack(direction));
    // Costume panel indices lie above SlotMax, so the two index tests miss them and the direction
    // has to be checked as well.
    Changed(move.source < SlotMax || move.destination < SlotMax || direction == DirInvenToTavisk ||
            direction == DirTaviskToInven);
}

}  // namespace ZoMobile
