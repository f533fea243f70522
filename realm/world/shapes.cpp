#include "realm/world/feature.h"
#include "realm/world/rules.h"
#include "realm/world/skills.h"

namespace ZoMobile::Realm {

namespace {

constexpr u32 ScrollSkill = 470001, Wolf = 470101, GreatWolf = 470102;
constexpr u32 Giant = 470201, Dwarf = 470202, Flicker = 470203, Shadow = 470204, Sight = 470205;

/// What scrolls and potions make of a character, for as long as their buff lasts.
class Shapes final : public Feature {
public:
    explicit Shapes(GameWorld& world) : Feature(world) { On(WizMagicProcess, &Shapes::ReadScroll); }

    void Furnish(Hero& hero) override {
        if (hero.name != "Yelvara") return;
        for (u32 skill : {ScrollSkill, Giant, Dwarf, Flicker, Shadow, Sight})
            hero.Pack(NewItem(FindSkill(skill)->useItem, 5));
    }

    /// It comes back as itself, and the next step tells everybody what still lasts.
    void OnLeft(Hero& hero) override {
        hero.abnormal = 1;
        hero.invisibility = 0;
        told_.erase(hero.id);
    }

    void Step(double) override {
        constexpr u8 abnormal = 3, invisible = 7;
        constexpr u16 sightMetres = 20;
        for (Hero* hero : world_.Players()) {
            const State now = StateOf(*hero), was = std::exchange(told_[hero->id], now);
            if (now.abnormal != was.abnormal) {
                // One state does not end another by itself.
                if (was.abnormal != 1 && now.abnormal != 1)
                    world_.Tell(*hero, WizStateChange, hero->id, abnormal, u32(1));
                world_.Tell(*hero, WizStateChange, hero->id, abnormal, hero->abnormal = now.abnormal);
            }
            if (now.hidden != was.hidden)
                world_.Tell(*hero, WizStateChange, hero->id, invisible, u32(hero->invisibility = now.hidden));
            if (now.detects != was.detects) hero->Say(WizStealthDetect, now.detects, sightMetres);
        }
    }

private:
    struct State {
        u32 abnormal = 1;
        bool hidden = false, detects = false;
    };

    static State StateOf(const Hero& hero) {
        State state;
        for (const Hero::Buff& buff : hero.buffs) {
            if (buff.skill == Wolf || buff.skill == GreatWolf) state.abnormal = buff.skill;
            if (buff.skill >= Giant && buff.skill <= Flicker) state.abnormal = 2 + buff.skill - Giant;
            state.hidden |= buff.skill == Shadow;
            state.detects |= buff.skill == Sight;
        }
        return state;
    }

    /// It is used up like any other item, by the feature that follows.
    bool ReadScroll(Hero& hero, ZoByteBuffer& in) {
        constexpr u8 offer = 9;
        const SkillAct act = SkillAct::Read(in);
        if (act.skill == ScrollSkill && act.step == SkillAct::Effect)
            hero.Say(WizMagicProcess, offer, ScrollSkill);
        return false;
    }

    std::map<u16, State> told_;
};

}  // namespace

void AddShapes(GameWorld& world) { world.Install<Shapes>(); }

}  // namespace ZoMobile::Realm
