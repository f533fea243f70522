/*
 * Handles the start, the attempt and the stop of mining and fishing in one method. Work finds the
 * trade from the number alone, checks the tool only at the start, and pays out on attempts.
 */
#include "realm/items/belongings.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

// Each has its attempt and its stop at the next two numbers.
constexpr u8 Mining = 1, Fishing = 6;
constexpr u16 Done = 1, NoTool = 5, FoundItem = 13081, GainedExperience = 13082;

/// Mining and fishing: every other attempt brings something.
class Labour final : public Feature {
public:
    explicit Labour(GameWorld& world) : Feature(world) { On(WizMining, &Labour::Work); }

private:
    bool Work(Hero& hero, ZoByteBuffer& in) {
        const u8 sub = in.ReadUInt8(), kind = sub < Fishing ? Mining : Fishing;
        // Numbers 4 and 5 fall to Mining but exceed 3, so they are turned down here along with 0
        // and anything above 8.
        if (sub < Mining || sub > kind + 2) return false;
        const Tools::ItemSource* tool = FindItem(hero.items[6].Id);
        if (sub == kind && (!tool || tool->kind != (kind == Mining ? 61 : 63)))
            return hero.Say(WizMining, sub, NoTool), true;
        if (sub != kind + 1) {
            hero.restState = sub != kind ? 1 : kind == Mining ? 7 : 8;
            return world_.Tell(hero, WizMining, sub, Done, hero.id), true;
        }
        // The counter is shared by all heroes, and odd attempts try for an item. If that cannot be
        // stowed, the hero earns experience instead.
        const int place = ++attempts_ % 2 ? Stow(hero, NewItem(kind == Mining ? SoulStone : ManaPotion)) : -1;
        if (place >= 0)
            TellBagPlace(hero, place);
        else
            world_.GiveExperience(hero, 10);
        world_.Tell(hero, WizMining, sub, Done, hero.id, place >= 0 ? FoundItem : GainedExperience);
        return true;
    }

    int attempts_ = 0;
};

}  // namespace

void AddLabour(GameWorld& world) { world.Install<Labour>(); }

}  // namespace ZoMobile::Realm
