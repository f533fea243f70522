#pragma once

#include <cstdint>

#include "catalogs/skill_catalog.h"

namespace ZoMobile {

class TarrowOnlineSession;

/// What the own character must have for its skills.
class SkillSupplies {
public:
    /// In the bag; 0 without a session.
    static int CountBagItem(TarrowOnlineSession* session, std::uint32_t itemId);
    /// What the skill uses up, or something that serves the own class in its place.
    static bool HasSkillReagent(TarrowOnlineSession* session, const ZoSkillCatalog::Skill& skill);
    /// Shots need a bow in one hand.
    static bool HasRequiredWeapon(TarrowOnlineSession* session, const ZoSkillCatalog::Skill& skill);
};

}  // namespace ZoMobile
