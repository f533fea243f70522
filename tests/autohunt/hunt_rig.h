/*
 * Sets up a logged-in fighter with a known skill catalogue for the tests of automatic hunting. It
 * builds on FightTest: the constructor resets the settings and learns the skills, Learn swaps the
 * catalogue and enters again through Become, and Grant and Wolf then supply the mode and the
 * monsters. Settings are reset again at the end, so one test's choices don't reach the next.
 */
#pragma once

#include "autohunt/settings.h"
#include "base/settings.h"
#include "session/self/genie.h"
#include "tests/control/fight_rig.h"

namespace ZoMobile {

/// "Selvora" ready to fight, with a few skills of every kind. Her class has them all.
struct HuntTest : FightTest {
    static constexpr u32 Bolt = 101001, Blast = 101002, Shield = 101003, Heal = 101004, Blessing = 101005,
                         Chant = 101006, Guard = 110826, DrinkLife = 492001, DrinkMana = 492003;
    static constexpr u32 LifePotion = 389010000, ManaPotion = 389030000;
    static constexpr u16 Me = 321;

    HuntTest() {
        Settings::Reset();
        Learn({Make(Bolt, 7, 5), Make(Blast, 7, 50), Make(Shield, 1, 0, 60), Make(Heal, 2, 0),
               Make(Blessing, 4, 0, 20), Make(Chant, 6, 0, 60), Make(Guard, 1, 0),
               Potion(DrinkLife, LifePotion, 1), Potion(DrinkMana, ManaPotion, 2)});
    }
    ~HuntTest() override { Settings::Reset(); }

    // A duration decides the kind: Make(Shield, 1, 0, 60) has PrimaryType 4 and lasts 60, while
    // Make(Bolt, 7, 5) has PrimaryType 3 and no duration.
    static Skill Make(u32 id, int moral, int cooldown, int lasts = 0) {
        Skill skill;
        skill.Id = id;
        skill.Name = "Skill" + std::to_string(id);
        skill.Moral = moral;
        skill.Cooldown = cooldown;
        skill.Range = 10;
        skill.PrimaryType = lasts ? 4 : 3;
        skill.Type4Duration = lasts;
        return skill;
    }
    static Skill Potion(u32 id, u32 item, int restores) {
        Skill skill = Make(id, 1, 0);
        skill.UseItem = item;
        skill.Type3DirectType = restores;
        skill.Type3FirstDamage = 100;
        return skill;
    }
    void Learn(std::vector<Skill> skills) {
        ZoSkillCatalog::Use(std::move(skills));
        Become(self.ClassId);
    }
    void Become(u16 classId) {
        self.ClassId = classId;
        // Learn passes through here too, so every new catalogue also raises the level by one.
        ++self.Level;
        Enter();
    }

    /// The server switches the mode.
    void Grant(bool on, u16 hours = 60) { rig.Receive(WizGenie, u8(1), u8(on ? 4 : 5), u16(1), hours); }
    SelfPlayerInfo& Own() { return rig->Self().SelfInfo(); }
    Vec3 At() const { return walker->Owner().Position(); }

    NetworkTarget& Wolf(u16 id, float east, float north, i16 kind = 7) {
        // The distances count from (100, 10, 100): Wolf(10, 0, 30) stands at (100, 10, 130).
        NpcSpawnInfo info = Monster(id, {100 + east, 10, 100 + north});
        info.ProtoId = kind;
        return Add(info);
    }
};

}  // namespace ZoMobile
