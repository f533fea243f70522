#include "realm/world/addressing.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 SlavePriest = 0xEB;
constexpr i16 Master = 1154;

/// The priests' master lends an apprentice, and takes it back. At work it heals whoever falls below the
/// chosen share.
class Apprentice final : public Feature {
public:
    explicit Apprentice(GameWorld& world) : Feature(world) {
        world.Add(MakeTownsman("Rahip Hoca", Master, {845, 4.8f, 521}));
        On(WizNpcEvent, &Apprentice::Talk);
        On(Varlock, SlavePriest, &Apprentice::Command);
    }

    void OnLeft(Hero& hero) override { healsBelow_.erase(&hero); }
    void Step(double) override {
        for (auto [hero, percent] : healsBelow_)
            if (hero->Alive() && hero->hp * 100 < hero->maxHp * percent) {
                hero->hp = hero->maxHp;
                world_.TellLife(*hero);
            }
    }

private:
    bool Talk(Hero& hero, ZoByteBuffer& in) {
        if (Addressed(world_, in) != Master) return false;
        const bool lent = healsBelow_.erase(&hero) == 0;
        if (lent) healsBelow_[&hero] = 0;
        hero.Say(Varlock, SlavePriest, lent);
        return true;
    }

    void Command(Hero& hero, ZoByteBuffer& in) {
        const Bytes wish = in.ReadBytes(5);  // start, share, two buffs, healing
        healsBelow_[&hero] = wish[0] == 1 && wish[4] ? wish[1] : 0;
    }

    std::map<Hero*, int> healsBelow_;
};

}  // namespace

void AddApprentice(GameWorld& world) { world.Install<Apprentice>(); }

}  // namespace ZoMobile::Realm
