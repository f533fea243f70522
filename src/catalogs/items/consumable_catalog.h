#pragma once

#include <cstdint>
#include <vector>

#include "catalogs/skill_catalog.h"

namespace ZoMobile {

/// Which skill using an item sets off, from "UI/ZO/consumable_item_magic".
class ZoConsumableCatalog {
public:
    /// Variants do what their family does. Null for what cannot be used.
    static const ZoSkillCatalog::Skill* TryGetSkill(std::uint32_t itemId);
    /// In the order of the table.
    static std::vector<std::uint32_t> ItemsFor(std::uint32_t skillId);

    /// The next look-up reads the table again; a new run of the client starts so.
    static void Reset();
};

}  // namespace ZoMobile
