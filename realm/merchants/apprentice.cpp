#include "realm/quests/npc_menus.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 SlavePriest = 0xEB;

/// The priests' master lends an apprentice, and takes it back. At work it heals whoever falls below the
/// chosen share.
class Apprentice final : public Feature {
public:
    explicit Apprentice(GameWorld& world) : Feature(world) {
        world.Get<NpcMenus>().Add(MakeTownsman("Rahip Hoca", 1154, {846, 4.8f, 519}),
                                  [this](Hero& hero, Creature&) {
                                      if (healsBelow_.erase(&hero) == 0) healsBelow_[&hero] = 0;
                                      OnEntered(hero);
                                  });
        On(Varlock, SlavePriest, &Apprentice::Command);
    }

    void OnEntered(Hero& hero) override { hero.Say(Varlock, SlavePriest, healsBelow_.contains(&hero)); }
    void Step(double) override {
        for (auto [hero, percent] : healsBelow_)
            if (hero->player && hero->Alive() && hero->hp * 100 < hero->maxHp * percent) {
                hero->hp = hero->maxHp;
                world_.TellLife(*hero);
            }
    }

private:
    void Command(Hero& hero, ZoByteBuffer& in) {
        const Bytes wish = in.ReadBytes(5);  // start, share, two buffs, healing
        healsBelow_[&hero] = wish[0] == 1 && wish[4] ? wish[1] : 0;
    }

    std::map<Hero*, int> healsBelow_;
};

}  // namespace

void AddApprentice(GameWorld& world) { world.Install<Apprentice>(); }

}  // namespace ZoMobile::Realm
