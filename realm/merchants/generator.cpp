/*
 * Turns pieces into other things in two ways: a random draw for a fee, and a recipe with a certain
 * result. Two townsmen open the client's windows through NpcMenus, and the requests from those
 * windows then arrive as separate messages. Both ways stow the new item first and take the pieces
 * only once that has worked, so a full bag costs nothing. Block stores for each hero the drops
 * that Exchange shall not hand out.
 */
#include <set>

#include "realm/items/belongings.h"
#include "realm/quests/npc_menus.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr u32 Piece = 389160000, Pendant = 320110000, Fee = 100;
/// With their chances in hundredths of a percent.
constexpr std::pair<u32, u32> Drops[] = {
    {LifePotion, 4000}, {ManaPotion, 3000}, {379016000, 2000}, {379021000, 750}, {700009000, 250}};

/// What pieces are good for: the exchange generator, and crafting at Quenby.
class Generator final : public Feature {
public:
    explicit Generator(GameWorld& world) : Feature(world) {
        constexpr u8 craftingMenu = 18;
        constexpr i32 exchangeSpeech = 18400, craftingSpeech = 18401, start = 18402;
        NpcMenus& menus = world.Get<NpcMenus>();
        menus.Add(MakeTownsman("Kaos Üreteci", 1152, {823, 4.8f, 527}), [&menus](Hero& hero, Creature& npc) {
            // The id is copied, since this runs only later, when the player picks the entry.
            auto open = [id = npc.id](Hero& who) { who.Say(WizItemUpgrade, u8(4), id); };
            menus.Offer(hero, exchangeSpeech, {{start, open}, {NpcMenus::Farewell}});
        });
        menus.Add(MakeTownsman("Quenby", 1153, {850.5f, 4.8f, 527}, 135), [&menus](Hero& hero, Creature&) {
            auto open = [&menus](Hero& who) { menus.Offer(who, -1, {}, craftingMenu); };
            menus.Offer(hero, craftingSpeech, {{start, open}, {NpcMenus::Farewell}});
        });
        On(Varlock, 0xAE, &Generator::ListDrops);
        On(Varlock, 0xB4, &Generator::Exchange);
        On(Varlock, 0xE5, &Generator::Block);
        On(WizItemUpgrade, 11, &Generator::Craft);
    }

    void Furnish(Hero& hero) override {
        if (hero.name == "Selvora") hero.Pack(NewItem(Piece, 40));
    }

private:
    bool ListDrops(Hero& hero, ZoByteBuffer& in) {
        if (in.ReadUInt8() != 5) return false;
        const ZoItemSlot* item = BagPlace(hero, in.ReadUInt8());
        ZoByteBuffer rows;
        if (item && item->Id == Piece)
            for (auto [id, chance] : Drops) rows.Append(ZoByteBuffer::Of(id, chance).View());
        // Each row is two numbers of four bytes, so the size divided by 8 is the number of rows.
        // Any item other than a piece gets an empty list.
        hero.Say(Varlock, u8(0xAE), u8(0x21), Fee, u32(rows.Size() / 8), rows.View());
        return true;
    }

    u32 Draw() {
        // The chances add up to 10000, and the lot is lowered by each one until it falls inside. A
        // lot of 7500 passes the first with 3500 left and the second with 500 left, which is below
        // 2000, so the third drop is drawn. While the sum stays 10000, the return after the loop
        // is not reached.
        u32 lot = luck_() % 10'000;
        for (auto [id, chance] : Drops)
            if (std::exchange(lot, lot - chance) < chance) return id;
        return LifePotion;
    }

    void Exchange(Hero& hero, ZoByteBuffer& in) {
        in.Skip(6);
        ZoItemSlot* pieces = BagPlace(hero, in.ReadUInt8());
        in.Skip(3);
        // Gold and pieces are tested again before each draw, so a request for more than the hero
        // can pay for simply ends early.
        for (int left = in.ReadUInt16(); left > 0 && pieces && pieces->Id == Piece && hero.gold >= Fee;
             --left) {
            const u32 item = Draw();
            // A blocked drop still costs its piece and its fee; it is just neither stowed nor
            // reported.
            const bool wanted = !blocked_[hero.id].contains(item);
            // Leaves before anything is paid for this draw.
            if (wanted && Stow(hero, NewItem(item)) < 0) break;
            // Clearing the slot also changes its id, and that ends the loop after the last piece.
            if (--pieces->Count == 0) *pieces = {};
            ChangeGold(hero, -i64(Fee));
            if (wanted) hero.Say(WizItemUpgrade, u8(5), u8(1), item, Bytes(7));
        }
        TellBag(hero);
        hero.Say(WizItemUpgrade, u8(5), u8(0));
    }

    bool Block(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 save = 2, reset = 3;
        const u8 kind = in.ReadUInt8();
        if (kind != save && kind != reset) return false;
        // The old list is dropped in both cases, so a save replaces the choice and does not add to
        // it.
        std::set<u32>& blocked = blocked_[hero.id] = {};
        if (kind == reset) return hero.Say(Varlock, u8(0xE5), reset), true;
        for (int left = in.ReadUInt16(); left > 0; --left) blocked.insert(in.ReadUInt32());
        return true;
    }

    /// The one recipe: five pieces make a pendant.
    void Craft(Hero& hero, ZoByteBuffer& in) {
        constexpr u16 needed = 5;
        in.Skip(7);
        const bool single = in.ReadUInt8() == 1;
        ZoItemSlot* pieces = BagPlace(hero, in.ReadUInt8());
        // The rest of the message must end in the text 005. The minimum count also keeps the
        // subtraction below from wrapping.
        const bool right = single && pieces && pieces->Id == Piece && pieces->Count >= needed &&
                           AsText(in.PeekRemaining()).ends_with("005");
        // Stow runs only when all else is right. A place of -1 stands for a bad request and a full
        // bag alike, and the client gets the same refusal.
        const int place = right ? Stow(hero, NewItem(Pendant)) : -1;
        if (place < 0) return hero.Say(WizItemUpgrade, u8(11), u8(0));
        if ((pieces->Count -= needed) == 0) *pieces = {};
        TellBag(hero);
        hero.Say(WizItemUpgrade, u8(11), u8(1), u16(0), Pendant, u8(place));
    }

    // By the id of the hero. A hero without an entry gets an empty set at the first exchange,
    // which blocks nothing.
    std::map<u16, std::set<u32>> blocked_;
    std::mt19937 luck_{5};
};

}  // namespace

void AddGenerator(GameWorld& world) { world.Install<Generator>(); }

}  // namespace ZoMobile::Realm
