#pragma once

#include "catalogs/skill_catalog.h"
#include "engine/draw/texture.h"

namespace ZoMobile {

/// Pictures of skills, enlarged for large buttons.
class ZoSkillIcons {
public:
    /// The one for skills without a picture, or none at all, where a skill has none.
    static Ref<Texture> Get(const ZoSkillCatalog::Skill& skill);

    /// Forgets all pictures; a new run of the client starts so.
    static void Reset();
};

}  // namespace ZoMobile
