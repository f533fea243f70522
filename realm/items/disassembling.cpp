#include <algorithm>

#include "realm/world/feature.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

/// An NPC who breaks weapons into arrows and a stone.
class Disassembling final : public Feature {
public:
    explicit Disassembling(GameWorld& world)
        : Feature(world), npc_(world.Add(MakeTownsman("Sökücü", 1120, {808, 4.8f, 516})).id) {
        On(WizNpcEvent, &Disassembling::Greet);
        On(WizItemUpgrade, Sub, &Disassembling::Break);
    }

private:
    static constexpr u8 Sub = 13, MenuFlag = 27;

    bool Greet(Hero& hero, ZoByteBuffer& in) {
        const Bytes noQuestNoTexts(14 * sizeof(i32), 0xFF);
        in.Skip(1);
        if (in.ReadUInt16() != npc_) return false;
        hero.Say(WizSelectMsg, npc_, MenuFlag, noQuestNoTexts, ShortGameText{""});
        return true;
    }

    void Break(Hero& hero, ZoByteBuffer& in) {
        constexpr u16 done = 1, bagFull = 2, refused = 4;
        const u32 id = in.ReadUInt32();
        const u8 place = in.ReadUInt8();
        const auto bag = std::span(hero.items).subspan(BagStart, BagSize);
        if (place >= BagSize || bag[place].Id != id || !FindItem(id) || !FindItem(id)->IsWeapon())
            return hero.Say(WizItemUpgrade, Sub, refused);
        if (std::ranges::count(bag, 0u, &ZoItemSlot::Id) < 2) return hero.Say(WizItemUpgrade, Sub, bagFull);

        auto answer = ZoByteBuffer::Of(Sub, done, id, place, u16(1));
        for (const ZoItemSlot& item : {NewItem(Arrow, 50), NewItem(SoulStone)}) {
            const u8 position = u8(hero.Pack(item));
            TellPlace(hero, position, item.Id);
            answer.Write(item.Id);
            answer.Write(position);
            answer.Write(item.Count);
        }
        bag[place] = {};
        TellPlace(hero, place, id);
        hero.SayPayload(WizItemUpgrade, answer);
    }

    static void TellPlace(const Hero& hero, u8 position, u32 id) {
        const ZoItemSlot& slot = hero.items[BagStart + position];
        hero.Say(WizItemCountChange, u16(1), u8(1), position, id, u32(slot.Count), u8(0), slot.Duration,
                 Bytes(10));
    }

    u16 npc_;
};

}  // namespace

void AddDisassembling(GameWorld& world) { world.Install<Disassembling>(); }

}  // namespace ZoMobile::Realm
