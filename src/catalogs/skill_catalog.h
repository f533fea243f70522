#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace ZoMobile {

/// The skill tables, from "UI/ZO/skill_main_current" and those beside it.
class ZoSkillCatalog {
public:
    struct Skill {
        std::uint32_t Id = 0;  ///< Id / 1000 is the class that the skill belongs to
        std::string Name, Description;
        int Category = 0;  ///< 0: by level; 5 to 8: by points spent there
        int Required = 0;  ///< level, or points
        int Mana = 0;
        int Range = 0;                   ///< in metres
        std::uint32_t UseItem = 0;       ///< that one is used up
        int CastTime = 0, Cooldown = 0;  ///< in tenths of a second
        int CastAnimation = 0, ReleaseAnimation = 0;
        int CasterFx = 0, CasterPart = 0, CasterFxSecond = 0;
        int ProjectileFx = 0;  ///< 0 when nothing flies
        int TargetFx = 0, TargetPart = 0;

        int PrimaryType = 0, SecondaryType = 0;  ///< kinds of effect, 0 for none
        int Moral = 0;                           ///< whom the skill can be used on

        // Type 1, blows.
        int ActionDelay = 0;  ///< in milliseconds
        std::vector<int> ComboAnimations;
        // Type 2, arrows.
        int ProjectileCount = 0, Type2SuccessType = 0;
        int Type2RangePercent = 0;  ///< of the bow's range
        // Type 3, what gives and takes life or mana; durations are in seconds.
        int Type3Duration = 0;
        int Type3DirectType = 0;                        ///< 1 HP, 2 MP
        int Type3FirstDamage = 0, Type3TimeDamage = 0;  ///< above 0 restores
        int AreaRadius = 0;                             ///< in metres
        // Type 4, what makes better or worse for a while.
        int Type4Duration = 0, Type4BuffType = 0;

        bool Unlocked = false;  ///< only in what For gives
    };

    /// Null for an unknown skill. Rows stay where they are until the next Use.
    static const Skill* TryGet(std::uint32_t id);
    /// The tables are missing or broken.
    static bool Empty();
    /// The name if the tables have been read, or nothing: for those who only write logs.
    static std::string_view LoadedName(std::uint32_t id);
    /// All skills of a class in the order of their ids. The points are the character's: 5 to 8 of its list.
    static std::vector<Skill> For(int classId, int level, std::span<const std::uint8_t> skillPoints);

    /// What drinking a potion does, if it restores life, or mana.
    static const Skill* TryGetConsumable(std::uint32_t itemId, bool mana);
    static bool IsRecovery(const Skill& skill, bool mana);
    static bool IsRecoveryPotion(const Skill& skill);
    /// It is aimed at a spot on the ground.
    static bool UsesGroundPoint(const Skill& skill);

    /// Where its picture may be, the best place first.
    static std::vector<std::string> IconPaths(const Skill& skill);

    /// Replaces the tables; of rows with the same id the last one counts.
    static void Use(std::vector<Skill> rows);
    /// The next look-up reads the tables again; a new run of the client starts so.
    static void Reset();
};

}  // namespace ZoMobile
