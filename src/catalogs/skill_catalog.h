#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace ZoMobile {

/// The skill tables.
class ZoSkillCatalog {
public:
    struct Skill {
        std::uint32_t Id = 0;  ///< Id / 1000 is the class that the skill belongs to
        std::string Name;
        int PrimaryType = 0, SecondaryType = 0;  ///< kinds of effect, 0 for none
        int Moral = 0;                           ///< whom the skill can be used on
        int Type3Duration = 0, Type3TimeDamage = 0;
        int Type4Duration = 0, Type4BuffType = 0;
    };

    /// Null for an unknown skill. Rows stay where they are until the next Use.
    static const Skill* TryGet(std::uint32_t id);
    /// Replaces the table; of rows with the same id the last one counts.
    static void Use(std::vector<Skill> rows);
};

}  // namespace ZoMobile
