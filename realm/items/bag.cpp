#include "realm/world/feature.h"

namespace ZoMobile::Realm {

namespace {

/// The place in the inventory of a position in a move; -1 for none.
int MoveIndex(u8 position, std::size_t start, std::size_t size) {
    return position < size ? static_cast<int>(start + position) : -1;
}

/// From which part of the inventory to which a direction leads.
std::pair<int, int> MoveIndices(u8 direction, u8 from, u8 to) {
    constexpr u8 costumePlaces[] = {42, 43, 44, 45, 46, 49, 50, 47, 48};
    auto worn = [](u8 position) { return MoveIndex(position, 0, BagStart); };
    auto bag = [](u8 position) { return MoveIndex(position, BagStart, BagSize); };
    auto magic = [](u8 position) { return MoveIndex(position, MagicBagStart, 24); };
    auto costume = [&](u8 position) { return position < 9 ? costumePlaces[position] : -1; };
    switch (direction) {
        case 1:
            return {bag(from), worn(to)};
        case 2:
            return {worn(from), bag(to)};
        case 3:
            return {bag(from), bag(to)};
        case 4:
            return {worn(from), worn(to)};
        case 7:
            return {bag(from), costume(to)};
        case 8:
            return {costume(from), bag(to)};
        case 9:
            return {bag(from), magic(to)};
        case 10:
            return {magic(from), bag(to)};
        case 11:
            return {magic(from), magic(to)};
    }
    return {-1, -1};
}

/// Moves within the inventory.
class Bag final : public Feature {
public:
    explicit Bag(GameWorld& world) : Feature(world) {
        On(WizItemMove, &Bag::MoveItem);
        On(WizItemRemove, &Bag::RemoveItem);
    }

private:
    void MoveItem(Hero& hero, ZoByteBuffer& in) {
        in.Skip(1);
        u8 direction = in.ReadUInt8();
        u32 id = in.ReadUInt32();
        u8 source = in.ReadUInt8(), destination = in.ReadUInt8();
        auto [from, to] = MoveIndices(direction, source, destination);
        bool good = from >= 0 && to >= 0 && hero.items[std::size_t(from)].Id == id;
        if (good) std::swap(hero.items[std::size_t(from)], hero.items[std::size_t(to)]);
        hero.Say(WizItemMove, u8(1), u8(good));
    }

    void RemoveItem(Hero& hero, ZoByteBuffer& in) {
        bool worn = in.ReadUInt8() == 1;
        u8 position = in.ReadUInt8();
        int index = worn ? MoveIndex(position, 0, BagStart) : MoveIndex(position, BagStart, BagSize);
        bool good = index >= 0 && hero.items[std::size_t(index)].Id == in.ReadUInt32();
        if (good) hero.items[std::size_t(index)] = {};
        hero.Say(WizItemRemove, u8(good));
    }
};

}  // namespace

void AddBag(GameWorld& world) { world.Install<Bag>(); }

}  // namespace ZoMobile::Realm
