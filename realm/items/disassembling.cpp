/*
 * Installs a townsman with a menu, and on request takes a weapon from the bag and puts 50 arrows
 * and a stone there. Break checks everything before it changes anything, then reports each changed
 * place and closes with an answer that lists both new items.
 */
#include <algorithm>

#include "realm/items/belongings.h"
#include "realm/quests/npc_menus.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

/// An NPC who breaks weapons into arrows and a stone.
class Disassembling final : public Feature {
public:
    explicit Disassembling(GameWorld& world) : Feature(world) {
        constexpr u8 menuFlag = 27;
        world.Get<NpcMenus>().Serve(MakeTownsman("Sökücü", 1120, {808, 4.8f, 516}), menuFlag);
        On(WizItemUpgrade, Sub, &Disassembling::Break);
    }

private:
    static constexpr u8 Sub = 13;

    void Break(Hero& hero, ZoByteBuffer& in) {
        constexpr u16 done = 1, bagFull = 2, refused = 4;
        const u32 id = in.ReadUInt32();
        const u8 place = in.ReadUInt8();
        const auto bag = std::span(hero.items).subspan(BagStart, BagSize);
        if (place >= BagSize || bag[place].Id != id || !FindItem(id) || !FindItem(id)->IsWeapon())
            return hero.Say(WizItemUpgrade, Sub, refused);
        // Both products are packed while the weapon still lies in its place, so that place does
        // not count: with one free place besides it the answer is bagFull. Two free places also
        // keep Pack from returning -1 below.
        if (std::ranges::count(bag, 0u, &ZoItemSlot::Id) < 2) return hero.Say(WizItemUpgrade, Sub, bagFull);

        auto answer = ZoByteBuffer::Of(Sub, done, id, place, u16(1));
        for (const ZoItemSlot& item : {NewItem(Arrow, 50), NewItem(SoulStone)}) {
            const int position = hero.Pack(item);
            TellBagPlace(hero, position);
            answer.Write(item.Id);
            answer.Write(u8(position));
            answer.Write(item.Count);
        }
        bag[place] = {};
        TellBagPlace(hero, place);
        hero.SayPayload(WizItemUpgrade, answer);
    }
};

}  // namespace

void AddDisassembling(GameWorld& world) { world.Install<Disassembling>(); }

}  // namespace ZoMobile::Realm
