/*
 * Empties the lazily read tables first, then calls the reset of six caches for starting values,
 * motions, weapon mounts, animations and icons; a separate call switches the item rules to their
 * table.
 */
#include "app/tables.h"

#include "catalogs/items/item_rules.h"
#include "catalogs/lazy_table.h"
#include "character/rig/motion_source.h"
#include "character/worn/weapon_mount.h"
#include "effects/skills/native_animations.h"
#include "login/characters/starting_stats.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/skill_icons.h"

namespace ZoMobile {

void ForgetTables() {
    LazyTables::ResetAll();
    for (auto forget : {ZoNewChrValue::Reset, ZoCleanMotionSource::Reset, ZoCleanWeaponMount::Reset,
                        ZoNative2383AnimationCatalog::Reset, ZoItemIcons::Reset, ZoSkillIcons::Reset})
        forget();
}

void UseItemTable() { ItemRules::UseTable(); }

}  // namespace ZoMobile
