/*
 * Raises items of a hero's bag by one level at a time, for gold and scrolls, and destroys the item
 * when the roll fails. A request by hand and a step of the upgrade in a row arrive as different
 * messages, but both check everything first, then use up the scrolls and leave the roll, the fee
 * and the loss to Strike. Preview reads its offer in the same way as Upgrade, so both judge the
 * same items. Strike itself checks neither gold nor level, which makes the order of calls matter.
 */
#include "realm/items/belongings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr u32 Scroll = 379016000, AccessoryScroll = 379159000;
constexpr u8 AutoUpgrade = 0xF1;
constexpr Vec3 Place{827, 4.8f, 521};

// Level 2 still gives 100, level 3 gives 70 and level 9 gives 10. Level 10 would give 0, but
// Upgradable stops before it.
u32 Chance(u32 item) { return UpgradeOf(item) < 3 ? 100 : u32(100 - 10 * UpgradeOf(item)); }
// From 500 at level 0 up to 5000 at level 9.
u32 Fee(u32 item) { return 500 * u32(UpgradeOf(item) + 1); }
bool Upgradable(u32 item) {
    return FindItem(item) && !FindItem(item)->upgrades.empty() && UpgradeOf(item) < 10;
}

/// Upgrades by hand at the town's anvil, and in a row. The first three levels never fail.
class Anvil final : public Feature {
public:
    explicit Anvil(GameWorld& world) : Feature(world) {
        id_ = world.Add(MakeTownsman("Örs", 1151, Place, 24)).id;
        On(WizObjectEvent, &Anvil::Use);
        On(Varlock, 0xDE, &Anvil::Preview);
        On(WizItemUpgrade, &Anvil::Upgrade);
        On(Varlock, AutoUpgrade, &Anvil::InARow);
    }

    void Furnish(Hero& hero) override {
        if (hero.name != "Selvora") return;
        for (const ZoItemSlot& item :
             {NewItem(121101001), NewItem(Scroll, 30), NewItem(330120001), NewItem(AccessoryScroll, 5)})
            hero.Pack(item);
    }
    void OnEntered(Hero& hero) override {
        constexpr u8 upgradeTool = 23;
        if (hero.name == "Selvora") hero.Say(Varlock, u8(0xBA), upgradeTool, u32(1));
    }

private:
    /// The item first. Empty when the bag does not hold what the client says.
    static std::vector<ZoItemSlot*> ReadOffer(Hero& hero, ZoByteBuffer& in) {
        // Reads records of five bytes, an id and a place in the bag. A place that yields no slot
        // is skipped, while one wrong id voids the whole offer. What remains must be an upgradable
        // item and at least one thing to use up with it.
        std::vector<ZoItemSlot*> offer;
        while (in.Remaining() >= 5) {
            const u32 id = in.ReadUInt32();
            ZoItemSlot* item = BagPlace(hero, in.ReadUInt8());
            if (item && item->Id != id) return {};
            if (item) offer.push_back(item);
        }
        return offer.size() >= 2 && Upgradable(offer[0]->Id) ? offer : std::vector<ZoItemSlot*>();
    }
    static void UseOne(ZoItemSlot& stack) {
        // The comparison sees the count before the decrement, so the last one of a stack clears
        // the slot.
        if (stack.Count-- <= 1) stack = {};
    }
    bool Strike(Hero& hero, ZoItemSlot& item) {
        // The roll lies between 0 and 99: a chance of 100 cannot fail, and 70 succeeds on 0 to 69.
        // Chance and Fee both work from the id, so they have to be taken before the id goes up by
        // one.
        const bool success = luck_() % 100 < Chance(item.Id);
        ChangeGold(hero, -i64(Fee(item.Id)));
        item.Id += 1;
        if (!success) item = {};
        world_.Tell(hero, WizObjectEvent, u8(8), success, id_);
        return success;
    }

    bool Use(Hero& hero, ZoByteBuffer& in) {
        in.Skip(2);
        if (in.ReadUInt16() != id_) return false;
        hero.Say(WizItemUpgrade, u8(1), id_);
        return true;
    }

    void Preview(Hero& hero, ZoByteBuffer& in) {
        if (in.Remaining() < 4) return;
        in.Skip(4);
        const auto offer = ReadOffer(hero, in);
        hero.Say(Varlock, u8(0xC4), offer.empty() ? 0 : Chance(offer[0]->Id),
                 offer.empty() ? 0 : Fee(offer[0]->Id));
    }

    bool Upgrade(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 finished = 1, tooPoor = 3, noMatch = 4, sealed = 5;
        const u8 kind = in.ReadUInt8();
        if (kind != 2 && kind != 3 && kind != 7 && kind != 14) return false;
        in.Skip(3);
        const auto offer = ReadOffer(hero, in);
        // The first reason that applies wins. The test for an empty offer must stay in front,
        // because the others read the first item.
        const u8 refusal = offer.empty()                   ? noMatch
                           : offer[0]->Flag != 0           ? sealed
                           : hero.gold < Fee(offer[0]->Id) ? tooPoor
                                                           : 0;
        if (refusal != 0) return hero.Say(WizItemUpgrade, kind, finished, refusal), true;
        // Everything after the item is used up before the roll, so a failure costs it too.
        for (std::size_t i = 1; i < offer.size(); ++i) UseOne(*offer[i]);
        if (Strike(hero, *offer[0]))
            hero.Say(WizItemUpgrade, kind, finished, u8(1), offer[0]->Id, u8(0));
        else
            hero.Say(WizItemUpgrade, kind, finished, u8(0), u8(0));
        return true;
    }

    void InARow(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 list = 1, burnt = 2, succeeded = 3, refused = 4;
        constexpr u32 scrolls[] = {0, 379221000, 379205000, 379021000, Scroll, 0, 379257000};
        const u8 step = in.ReadUInt8(), type = in.ReadUInt8();
        if (step == list) {
            // A row takes ten bytes, 4 + 1 + 4 + 1, which is why the count sent below is the size
            // divided by 10.
            ZoByteBuffer rows;
            for (u8 position = 0; position < BagSize; ++position)
                if (const u32 id = BagPlace(hero, position)->Id; Upgradable(id))
                    rows.Append(ZoByteBuffer::Of(id, position, u32(0), u8(0)).View());
            return hero.Say(Varlock, AutoUpgrade, list, u8(1), u16(rows.Size() / 10), rows.View());
        }
        // Types 0 and 5 and those past the table give scroll 0. That has to be refused explicitly
        // below, as a search for id 0 could stop at an empty slot.
        const u32 id = in.ReadUInt32(), scroll = type < std::size(scrolls) ? scrolls[type] : 0;
        ZoItemSlot* item = BagPlace(hero, in.ReadUInt8());
        const auto stack = std::ranges::find(hero.items, scroll, &ZoItemSlot::Id);
        if (!item || item->Id != id || !Upgradable(id) || scroll == 0 || stack == hero.items.end() ||
            hero.gold < Fee(id))
            return hero.Say(Varlock, AutoUpgrade, refused, u32(0));
        UseOne(*stack);
        const bool success = Strike(hero, *item);
        TellBag(hero);
        // Strike has changed or cleared the item by now, so the fee is worked out from the id as
        // it was read: the one that was paid.
        hero.Say(Varlock, AutoUpgrade, success ? succeeded : burnt, Fee(id));
    }

    u16 id_ = 0;
    // The fixed seed gives the same sequence of rolls after each start.
    std::mt19937 luck_{3};
};

}  // namespace

void AddAnvil(GameWorld& world) { world.Install<Anvil>(); }

}  // namespace ZoMobile::Realm
