/*
 * Answers a client's requests to move, sort, delete or hide items and tells other players what
 * changes in a hero's looks. Moves and removals go the same way: the client's position becomes a
 * place in hero.items, the id it names has to match what lies there, and a copy taken beforehand
 * lets ShowChanges find what to report. Weight is kept apart from this: Step recomputes it and
 * compares it with what the player last heard, so no handler has to mention it.
 */
#include "realm/items/belongings.h"
#include "realm/world/rules.h"
#include "session/items/inventory.h"
#include "session/items/maintenance.h"
#include "session/items/storage_items.h"

namespace ZoMobile::Realm {

namespace {

/// The place in the inventory of a position in a move; -1 for none.
int MoveIndex(u8 position, std::size_t start, std::size_t size) {
    // The bound keeps a byte from the client inside its own part: a position equal to size already
    // gives -1, which callers take as a refusal.
    return position < size ? static_cast<int>(start + position) : -1;
}

/// From which part of the inventory to which a direction leads.
std::pair<int, int> MoveIndices(u8 direction, u8 from, u8 to) {
    // The client counts costume places from 0 to 8 in its own order. Direction 7 from 3 to 5 gives
    // BagStart + 3 and 49.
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

bool TakesBothHands(const ZoItemSlot& item) {
    const auto* kind = FindItem(item.Id);
    return kind && (kind->slot == 3 || kind->slot == 4);
}

/// Moves within the inventory, and what others see of them. Who says "+envanter" is asked what to do with the
/// bag.
class Bag final : public Feature {
public:
    explicit Bag(GameWorld& world) : Feature(world) {
        On(WizItemMove, 1, &Bag::MoveItem);
        On(WizItemMove, 2, &Bag::Sort);
        On(WizHelmet, &Bag::Hide);
        On(WizChat, &Bag::OfferMaintenance);
        On(Varlock, 0xB6, &Bag::Maintain);
        On(WizItemRemove, &Bag::RemoveItem);
    }

private:
    void Furnish(Hero& hero) override {
        constexpr u32 Ring = 330110000, Costume = 508011000, MagicBag = 700011000, VaultKey = 800442000;
        for (u32 id : {Ring, Costume, MagicBag, VaultKey}) hero.Pack(NewItem(id));
    }

    void OnEntered(Hero& hero) override {
        // Forgetting the last weight makes the next Step tell it again to a client that has just
        // entered, unless it is 0.
        weights_.erase(hero.id);
        if (hero.hidesHelmet || hero.hidesCostume) TellHidden(hero);
    }

    /// Whoever has changed the bag, its weight follows.
    void Step(double) override {
        for (Hero* hero : world_.Players()) {
            u32 weight = 0;
            for (const ZoItemSlot& item : hero->items)
                if (const auto* kind = item.IsEmpty() ? nullptr : FindItem(item.Id))
                    weight += u32(kind->weight * 10 + 0.5f) * item.Count;
            // exchange stores the new weight and hands back the old one, so a message goes out
            // just on a change. Weights count in tenths, rounded for one item before multiplying:
            // 1.5 becomes 15, and three of them 45.
            if (std::exchange(weights_[hero->id], weight) != weight) hero->Say(WizWeightChange, weight);
        }
    }

    void Sort(Hero& hero, ZoByteBuffer&) {
        // Empty places wrap around to the end.
        std::ranges::stable_sort(std::span(hero.items).subspan(BagStart, BagSize), {},
                                 [](const ZoItemSlot& item) { return item.Id - 1; });
        TellBag(hero);
    }

    void Hide(Hero& hero, ZoByteBuffer& in) {
        hero.hidesHelmet = in.ReadUInt8() != 0;
        hero.hidesCostume = in.ReadUInt8() != 0;
        TellHidden(hero);
    }
    void TellHidden(const Hero& hero) {
        world_.Tell(hero, WizHelmet, hero.hidesHelmet, hero.hidesCostume, u32(hero.id));
    }

    bool OfferMaintenance(Hero& hero, ZoByteBuffer& in) {
        in.Skip(1);
        if (in.ReadZoText() != "+envanter") return false;
        hero.Say(Varlock, u8(0xB6), MaintenanceFamily::WhatToDo);
        return true;
    }

    // DeleteAll merely brings the last warning; it takes ReallyDelete to empty the bag. Answers
    // outside the range return false, for 0xB6 also carries the phone offer of the item locks.
    bool Maintain(Hero& hero, ZoByteBuffer& in) {
        const u8 answer = in.ReadUInt8();
        if (answer == MaintenanceFamily::DeleteAll)
            hero.Say(Varlock, u8(0xB6), MaintenanceFamily::LastWarning);
        if (answer == MaintenanceFamily::ReallyDelete)
            std::fill_n(hero.items.begin() + BagStart, BagSize, ZoItemSlot{});
        if (answer == MaintenanceFamily::ReallyDelete || answer == MaintenanceFamily::Renew) TellBag(hero);
        return answer >= MaintenanceFamily::DeleteAll && answer <= MaintenanceFamily::KeepAll;
    }

    void ShowChanges(const Hero& hero, const decltype(Hero::items)& before) {
        for (u8 place : AppearanceSlots)
            if (const ZoItemSlot& item = hero.items[place]; item.Id != before[place].Id)
                world_.TellPayload(hero, WizUserlookChange,
                                   ZoByteBuffer::Of(hero.id, place, item.Id, item.Duration), &hero);
        // Others learn of these only with the whole character.
        for (std::size_t place = WingSlot; place <= TattooSlot; ++place)
            if (hero.items[place].Id != before[place].Id) return world_.Appear(hero);
    }

    static void Shift(Hero& hero, u8 direction, int from, int to) {
        ZoItemSlot &source = hero.items[std::size_t(from)], &goal = hero.items[std::size_t(to)];
        if (direction == ZoInventory::DirInvenSlot && goal.IsEmpty() &&
            (to == ZoInventory::RightHand || to == ZoInventory::LeftHand)) {
            ZoItemSlot& otherHand =
                hero.items[std::size_t(ZoInventory::RightHand + ZoInventory::LeftHand - to)];
            // Swapping the empty goal with the other hand first lets the last swap carry that
            // hand's item into the bag. With a shield in the left hand and a two-handed sword
            // going to the right, the shield ends in the sword's bag place and the left hand is
            // empty.
            if (TakesBothHands(source) || TakesBothHands(otherHand)) std::swap(goal, otherHand);
        } else if (from != to && source.Id == goal.Id && ZoInventory::MayStack(direction) &&
                   source.Count + goal.Count > 2) {
            // A sum above 2 merges, while two single items just change places. The test from != to
            // keeps a stack from being moved onto itself.
            return void(MoveStack(source, goal, source.Id, source.Count));
        }
        std::swap(source, goal);
    }

    void MoveItem(Hero& hero, ZoByteBuffer& in) {
        u8 direction = in.ReadUInt8();
        u32 id = in.ReadUInt32();
        u8 source = in.ReadUInt8(), destination = in.ReadUInt8();
        auto [from, to] = MoveIndices(direction, source, destination);
        // The id is what the client believes to lie there. If the two disagree nothing moves, yet
        // the answer still goes out, with good as false.
        bool good = from >= 0 && to >= 0 && hero.items[std::size_t(from)].Id == id;
        const auto before = hero.items;
        if (good) Shift(hero, direction, from, to);
        const Bytes bonuses(44);
        // The figures are taken after Shift, so the answer describes the hero as the move left it.
        hero.Say(WizItemMove, u8(1), good, AttackOf(hero), DefenseOf(hero), u32(Hero::MaxWeight), u16(0),
                 u16(hero.maxHp), u16(hero.maxMp), bonuses, u16(hero.hp), u16(hero.mp));
        ShowChanges(hero, before);
    }

    void RemoveItem(Hero& hero, ZoByteBuffer& in) {
        bool worn = in.ReadUInt8() == 1;
        u8 position = in.ReadUInt8();
        int index = worn ? MoveIndex(position, 0, BagStart) : MoveIndex(position, BagStart, BagSize);
        // A bad position ends the test before the id is read, which does no harm as nothing is
        // read after it. The whole stack goes, whatever its count.
        bool good = index >= 0 && hero.items[std::size_t(index)].Id == in.ReadUInt32();
        const auto before = hero.items;
        if (good) hero.items[std::size_t(index)] = {};
        hero.Say(WizItemRemove, u8(good));
        ShowChanges(hero, before);
    }

    std::map<u16, u32> weights_;  ///< that each player was told
};

}  // namespace

void AddBag(GameWorld& world) { world.Install<Bag>(); }

}  // namespace ZoMobile::Realm
