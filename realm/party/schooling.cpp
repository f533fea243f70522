/*
 * Pays heroes experience for sitting and sells them a stat reset and a rebirth, through handlers
 * that the constructor registers. The world's Step drives the sitting lessons, while client
 * messages start the sales. Both sales compare the hero's gold with the price before they change
 * anything, and both answer through WizClassChange.
 */
#include "realm/quests/npc_menus.h"
#include "realm/world/rules.h"

namespace ZoMobile::Realm {

namespace {

constexpr u8 StatReset = 0xAD, RebirthWindow = 0xE7;
constexpr u32 ResetPrice = 5000, ScrollSkill = 470001;

/// What a character can make of itself: training while it sits, new stats, a rebirth, another look.
class Schooling final : public Feature {
public:
    explicit Schooling(GameWorld& world) : Feature(world) {
        world.Get<NpcMenus>().Add(MakeTownsman("Maskeci", 1160, {840, 4.8f, 500}), [](Hero& hero, Creature&) {
            hero.Say(WizMagicProcess, u8(9), ScrollSkill);
        });
        On(Varlock, StatReset, &Schooling::Reset);
        On(Varlock, RebirthWindow, &Schooling::OfferRebirth);
        On(WizClassChange, 7, &Schooling::Rebirth);
    }

    void OnEntered(Hero& hero) override { hero.Say(Varlock, StatReset, ResetPrice); }

    void Step(double now) override {
        constexpr u8 sitting = 2, report = 18;
        if (now < nextLesson_) return;
        // Counted from now rather than from the last due time, so a long pause brings one lesson
        // and no backlog.
        nextLesson_ = now + 2;
        for (Hero* hero : world_.Players()) {
            u32& learnt = learnt_[hero->id];
            // A hero found in any state but sitting loses the sum: at level 10 it runs 10, 20, 30
            // and then back to 0.
            learnt = hero->restState == sitting ? learnt + hero->level : 0;
            if (learnt == 0) continue;
            world_.GiveExperience(*hero, hero->level);
            hero->Say(WizMining, report, u8(3), learnt);
        }
    }

private:
    void Reset(Hero& hero, ZoByteBuffer&) {
        constexpr u8 reset = 3, least = 50;
        if (hero.gold < ResetPrice) return hero.Say(WizClassChange, reset, u8(0), ResetPrice);
        hero.gold -= ResetPrice;
        auto answer = ZoByteBuffer::Of(reset, u8(1), hero.gold);
        for (u8& stat : hero.stats) {
            // std::exchange hands back the old value and leaves 50 behind, so a stat of 80 frees
            // 30 points and one of 45 would cost 5. The write below therefore sends the new value.
            hero.freeStatPoints = i16(hero.freeStatPoints + std::exchange(stat, least) - least);
            answer.Write(u16(stat));
        }
        hero.Say(WizClassChange, answer.View(), u16(hero.maxHp), u16(hero.maxMp), AttackOf(hero),
                 u32(Hero::MaxWeight), hero.freeStatPoints);
    }

    void OfferRebirth(Hero& hero, ZoByteBuffer&) { hero.Say(Varlock, RebirthWindow, u8(1)); }

    void Rebirth(Hero& hero, ZoByteBuffer& in) {
        constexpr u32 price = 100'000'000;
        const bool able = hero.gold >= price;
        if (able) {
            hero.gold -= price;
            for (u8& stat : hero.stats) stat = u8(stat + in.ReadUInt8());
            ++hero.rebirths;
        }
        hero.Say(WizClassChange, u8(7), able);
    }

    double nextLesson_ = 0;
    std::map<u16, u32> learnt_;
};

}  // namespace

void AddSchooling(GameWorld& world) { world.Install<Schooling>(); }

}  // namespace ZoMobile::Realm
