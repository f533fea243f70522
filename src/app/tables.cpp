#include "app/tables.h"

#include "catalogs/character_models.h"
#include "catalogs/consumable_catalog.h"
#include "catalogs/equipment_names.h"
#include "catalogs/item_prices.h"
#include "catalogs/item_tooltip_catalog.h"
#include "catalogs/item_upgrades.h"
#include "catalogs/item_visuals.h"
#include "catalogs/npc_tables.h"
#include "catalogs/skill_catalog.h"
#include "catalogs/weapon_types.h"
#include "character/rig/motion_source.h"
#include "character/worn/weapon_mount.h"
#include "core/game_session.h"
#include "effects/skills/native_animations.h"
#include "login/characters/starting_stats.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/skill_icons.h"

namespace ZoMobile {

void ForgetTables() {
    for (auto forget :
         {ZoItemTooltipCatalog::Reset, EquipmentNameCatalog::Reset, ZoItemUpgradeCatalog::Reset,
          ZoItemPriceCatalog::Reset, ZoItemVisualDatabase::Reset, ZoWeaponTypeCatalog::Reset,
          ZoSkillCatalog::Reset, ZoConsumableCatalog::Reset, ZoNewChrValue::Reset, ZoCleanMotionSource::Reset,
          ZoCleanWeaponMount::Reset, ZoNative2383AnimationCatalog::Reset, ZoItemIcons::Reset,
          ZoSkillIcons::Reset, CharacterModelCatalog::Reset, ResetNpcTables})
        forget();
}

void UseItemTable() {
    ItemRules::UseTable();
    ZoItemTooltipCatalog::SetSelfName([] {
        const auto& session = GameSession::Current().ActiveSession();
        return session && session->Self().HasSelfInfo() ? session->Self().SelfInfo().Name : "";
    });
}

}  // namespace ZoMobile
