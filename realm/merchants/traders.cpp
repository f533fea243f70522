/*
 * Puts two traders in the town and handles buying, selling and repairs. Each trader has a stock
 * group, which the greeting gives to the client and against which a purchase is checked. Trade
 * works on a copy of the hero and writes bag and gold back once each line has passed, so a deal
 * happens whole or not at all. Repair acts on one item at once for a flat fee and restores what
 * OnKilled wears away.
 */
#include <algorithm>

#include "realm/items/belongings.h"
#include "realm/quests/npc_menus.h"
#include "realm/world/rules.h"
#include "tools/tables/shop_stock.h"

namespace ZoMobile::Realm {

namespace {

/// A grocer and a smith: they sell, buy and repair.
class Traders final : public Feature {
public:
    explicit Traders(GameWorld& world) : Feature(world) {
        Hire("Aktar Nerim", 1121, 492, Tools::GrocerGroup, WizTradeNpc);
        Hire("Demirci Oskan", 1122, 496, Tools::SmithGroup, WizRepairNpc);
        On(WizItemTrade, &Traders::Trade);
        On(WizItemRepair, &Traders::Repair);
    }

private:
    static constexpr u8 NoSuchGoods = 2, TooPoor = 3;

    void Hire(const char* name, i16 prototype, float z, i32 group, u8 greeting) {
        Creature trader = MakeTownsman(name, prototype, {827, TownSquare.y, z});
        trader.sellingGroup = group;
        // Captured by value, since the callback may run after Hire has returned.
        world_.Get<NpcMenus>().Add(trader, [=](Hero& hero, Creature&) { hero.Say(greeting, group); });
    }

    /// Whoever falls wears out the weapon.
    void OnKilled(Being&, Being& victim) override {
        constexpr u8 worn = 0, rightHand = 6;
        auto* hero = dynamic_cast<Hero*>(&victim);
        if (!hero || hero->items[rightHand].IsEmpty()) return;
        ZoItemSlot& weapon = hero->items[rightHand];
        // The loss is a tenth of a new one's duration, but 1 stays. If a new weapon has 5000, a
        // worn one with 300 would come to -200 and so ends at 1.
        weapon.Duration = i16(std::max(1, weapon.Duration - NewItem(weapon.Id).Duration / 10));
        hero->Say(WizItemCountChange, u16(1), worn, rightHand, weapon.Id, u32(weapon.Count), u8(0),
                  weapon.Duration, Bytes(10));
    }

    static bool Stocks(i32 group, u32 item) {
        return std::ranges::any_of(Tools::ShopStocks(), [&](const auto& stock) {
            return stock.group == group && std::ranges::count(stock.items, item);
        });
    }

    /// As the client's table has it: each step of upgrade adds the plain price once more.
    static i64 PriceOf(const Tools::ItemSource& item, u32 id) {
        // A price of 1000 at upgrade 3 gives 4000; an item with no list of upgrades keeps its
        // plain price.
        return i64{item.price} * (1 + (item.upgrades.empty() ? 0 : UpgradeOf(id)));
    }

    void Trade(Hero& hero, ZoByteBuffer& in) {
        constexpr int SaleShare = 4;  // everybody here has a premium
        const bool buying = in.ReadUInt8() == 1;
        const i32 group = in.ReadInt32();
        in.Skip(2);
        // Later lines see in this copy what earlier ones did to the bag, and a refusal leaves the
        // hero as he was.
        Hero after = hero;
        // Signed and wide, so that too dear a purchase shows as a sum below 0 instead of wrapping.
        i64 gold = hero.gold;
        for (int lines = in.ReadUInt8(); lines > 0; --lines) {
            const u32 id = in.ReadUInt32();
            ZoItemSlot* place = BagPlace(after, in.ReadUInt8());
            const u16 count = in.ReadUInt16();
            const Tools::ItemSource* item = FindItem(id);
            // One bad line refuses the whole deal. Buying needs goods of that group and a place
            // that is empty or holds the same item; selling needs that very item in at least that
            // number.
            if (!place || !item ||
                !(buying ? Stocks(group, id) && (place->IsEmpty() || place->Id == id)
                         : place->Id == id && place->Count >= count))
                return hero.Say(WizItemTrade, u8(0), NoSuchGoods);
            if (buying) {
                // Only lines of a purchase carry these two bytes; unskipped, they would shift the
                // reading of the next line.
                in.Skip(2);
                *place = NewItem(id, u16(place->Count + count));
            } else if ((place->Count -= count) == 0) {
                *place = {};
            }
            const i64 price = PriceOf(*item, id);
            // The share is rounded down for each piece, before the count comes in: three pieces
            // priced 10 bring 10 / 4 * 3 = 6, not 7.
            gold += buying ? -price * count : price / SaleShare * count;
        }
        if (gold < 0) return hero.Say(WizItemTrade, u8(0), TooPoor);
        hero.items = after.items;
        hero.gold = u32(gold);
        hero.Say(WizItemTrade, u8(1), hero.gold, u32(0), u8(0));
    }

    void Repair(Hero& hero, ZoByteBuffer& in) {
        constexpr u32 Fee = 200;
        in.Skip(1);
        // The remainder keeps the index below BagStart, so items in the bag are out of reach here.
        ZoItemSlot& item = hero.items[in.ReadUInt8() % BagStart];
        in.Skip(2);
        // The id from the client must match what lies in that place, or nothing is repaired or
        // charged.
        const bool done = item.Id == in.ReadUInt32() && hero.gold >= Fee;
        if (done) {
            item.Duration = NewItem(item.Id).Duration;
            ChangeGold(hero, -i64{Fee});
        }
        hero.Say(WizItemRepair, done, hero.gold);
    }
};

}  // namespace

void AddTraders(GameWorld& world) { world.Install<Traders>(); }

}  // namespace ZoMobile::Realm
