/*
 * Registers the parts of the HUD with HudParts by their types and then boots them. StartUp runs
 * this as its "HUD" hook, after the login scene has loaded. A registration names a type and, for
 * some parts, a HudAction; no object is handed over here. The calls run from top to bottom, so
 * moving a line changes the order in which the parts are registered.
 */
#include "app/hud_list.h"

#include "autohunt/bundle_effect.h"
#include "autohunt/genie_window.h"
#include "autohunt/stats_panel.h"
#include "diagnostics/support_window.h"
#include "hud/buffs/buff_bar.h"
#include "hud/kills/kill_banners.h"
#include "hud/kills/kill_feed.h"
#include "hud/minimap.h"
#include "hud/monster_stone_banner.h"
#include "hud/recovery_window.h"
#include "hud/state/state_bar.h"
#include "hud/target/target_bar.h"
#include "hud/taskbar/taskbar_choice.h"
#include "settings/help_window.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "windows/character/achieve_window.h"
#include "windows/character/character_window.h"
#include "windows/character/pages/friend_window.h"
#include "windows/character/pages/title_window.h"
#include "windows/character/pet_window.h"
#include "windows/character/self/rebirth_window.h"
#include "windows/character/self/tag_window.h"
#include "windows/character/self/training_window.h"
#include "windows/character/self/transform_window.h"
#include "windows/character/skill_window.h"
#include "windows/character/view_info_window.h"
#include "windows/chat/chat_window.h"
#include "windows/events/border_score.h"
#include "windows/events/collection_race_window.h"
#include "windows/events/event_list.h"
#include "windows/events/gm/gm_panel_window.h"
#include "windows/events/registration_window.h"
#include "windows/events/siege_window.h"
#include "windows/events/tournament_window.h"
#include "windows/hotbar/hotbar.h"
#include "windows/items/bag/inventory_window.h"
#include "windows/items/bag/seal_password_window.h"
#include "windows/items/loot/auto_drop_result.h"
#include "windows/items/loot/disassemble_window.h"
#include "windows/items/loot/drop_search.h"
#include "windows/items/loot/icon_fly.h"
#include "windows/items/loot/loot_window.h"
#include "windows/items/loot/unique_notice.h"
#include "windows/items/storage/vip_window.h"
#include "windows/items/storage/warehouse_window.h"
#include "windows/items/timed/temp_item_list.h"
#include "windows/items/trade/trade_window.h"
#include "windows/merchants/premium/premium_bar.h"
#include "windows/merchants/premium/store_window.h"
#include "windows/merchants/shop/npc_menus.h"
#include "windows/merchants/shop/shop_window.h"
#include "windows/merchants/stalls/offline_merchant_window.h"
#include "windows/merchants/stalls/player_merchant_ui.h"
#include "windows/merchants/upgrades/anvil_window.h"
#include "windows/merchants/upgrades/auto_upgrade_window.h"
#include "windows/merchants/upgrades/chaotic_contents.h"
#include "windows/merchants/upgrades/chaotic_window.h"
#include "windows/merchants/upgrades/exchange_window.h"
#include "windows/merchants/upgrades/quenby_window.h"
#include "windows/merchants/upgrades/slave_priest_window.h"
#include "windows/party/clan/cape_shop_window.h"
#include "windows/party/clan/clan_window.h"
#include "windows/party/clan/crest_window.h"
#include "windows/party/nation/king_window.h"
#include "windows/party/nation/name_change_window.h"
#include "windows/party/nation/pk_rank_window.h"
#include "windows/party/nation/transfer_window.h"
#include "windows/party/party_board_window.h"
#include "windows/party/party_window.h"
#include "windows/quests/daily_quest_window.h"
#include "windows/quests/labour_controller.h"
#include "windows/quests/npc_menu.h"
#include "windows/quests/quest_journal.h"
#include "windows/quests/quest_tracker.h"
#include "windows/quests/warp_window.h"
#include "windows/social/commands/command_list.h"
#include "windows/social/commands/macro_list.h"
#include "windows/social/mail_window.h"
#include "windows/social/room_window.h"
#include "windows/social/social_window.h"
#include "world/atmosphere/screen_bloom.h"
#include "world/atmosphere/zone_atmosphere.h"

namespace ZoMobile {

// A new part needs its header included above, since Add is a template over the type, and a call
// that stands before Boot. Nothing is caught in here: if the tenth call throws, the nine before it
// have been made, the others are skipped and Boot is not reached. StartUp then logs the error
// under "HUD" and goes on with its next hook.
void ListHudParts() {
    // Registration starts here, with TaskbarChoice first, ZoStateBar second and ZoTargetBar third.
    // A part that has to come before these must go above this line.
    HudParts::Add<TaskbarChoice>();
    HudParts::Add<ZoStateBar>();
    HudParts::Add<ZoTargetBar>();
    HudParts::Add<ZoActiveBuffBar>();
    HudParts::Add<ZoKillFeed>();
    HudParts::Add<ZoKillStreakBanner>();
    HudParts::Add<ZoAssistCountBanner>();
    HudParts::Add<ZoMonsterStoneBanner>();
    // The argument ties the part to a HudAction. No action stands twice in this list, so a new
    // part should bring one that is not used yet, or none at all, as the parts above do.
    HudParts::Add<ZoMiniMapWindow>(HudAction::Minimap);
    HudParts::Add<ZoGenieWindow>();
    HudParts::Add<ZoGenieBundleEffect>();
    HudParts::Add<ZoGenieStatsPanel>();
    HudParts::Add<ZoInformationBox>();
    HudParts::Add<ZoChatWindow>();
    HudParts::Add<ZoSocialWindow>();
    HudParts::Add<ZoCommandList>(HudAction::Commands);
    HudParts::Add<ZoMacroList>(HudAction::Macros);
    HudParts::Add<ZoChatRoomWindow>(HudAction::ChatRooms);

    // In this group only ZoDropSearchWindow is given an action; the other parts on loot and items
    // are registered by type alone.
    HudParts::Add<ZoLootWindow>();
    HudParts::Add<ZoLootIconFly>();
    HudParts::Add<ZoUniqueItemNotice>();
    HudParts::Add<ZoAutoDropResult>();
    HudParts::Add<ZoDropSearchWindow>(HudAction::DropSearch);
    // StartUp runs this class's ResetStatics in the phase before scenes, so its static state has
    // been reset before the class is registered here.
    HudParts::Add<ZoTempItemListWindow>();
    HudParts::Add<ZoDisassembleWindow>();

    // From here to ZoSlavePriestWindow no part is given an action, so nothing in this list ties
    // them to one. Whoever gives one of them an action has to do it in its own call.
    HudParts::Add<ZoQuestMenuWindow>();
    HudParts::Add<ZoQuestViewerWindow>();
    HudParts::Add<ZoQuestTipsBox>();
    HudParts::Add<ZoWarpWindow>();
    HudParts::Add<ZoAnvilWindow>();
    HudParts::Add<ZoAutoUpgradeWindow>();
    HudParts::Add<ZoChaoticWindow>();
    HudParts::Add<ZoChaoticContentsWindow>();
    HudParts::Add<ZoRightClickExchangeWindow>();
    HudParts::Add<ZoQuenbyWindow>();
    HudParts::Add<ZoSlavePriestWindow>();

    HudParts::Add<ZoKingWindow>();
    HudParts::Add<ZoNameChangeWindow>();
    HudParts::Add<ZoNationTransferWindow>();
    HudParts::Add<ZoPkRankWindow>();
    HudParts::Add<ZoLevelRebirthWindow>();
    HudParts::Add<ZoTagChangeWindow>();
    HudParts::Add<ZoTrainingWindow>();
    HudParts::Add<ZoTransformWindow>();
    HudParts::Add<ZoGmPanelWindow>();
    // This window and the event list below are the only two in this group with an action.
    HudParts::Add<ZoDailyQuestWindow>(HudAction::DailyQuests);
    HudParts::Add<ZoEventListWindow>(HudAction::EventList);
    // Controllers go through the same call as windows and bars; the list makes no difference
    // between them, and their place in the order counts in the same way.
    HudParts::Add<ZoFishingController>();
    HudParts::Add<ZoMiningController>();
    HudParts::Add<ZoCollectionRaceWindow>();
    HudParts::Add<ZoCswWindow>();
    HudParts::Add<ZoTournamentScoreWindow>();
    HudParts::Add<ZoBorderDefenceWindow>();
    HudParts::Add<ZoTolvennWindow>();
    HudParts::Add<ZoBorderScorePanel>();

    HudParts::Add<ZoHotbar>();
    HudParts::Add<ZoSkillWindow>(HudAction::Skills);
    HudParts::Add<ZoInventoryWindow>(HudAction::Inventory);
    HudParts::Add<ZoSealPasswordWindow>();
    HudParts::Add<ZoWarehouseWindow>();
    // Parts are told apart by type, so this warehouse and the one above are two registrations, and
    // removing one leaves the other in place.
    HudParts::Add<ZoVipWarehouseWindow>();
    HudParts::Add<ZoNpcMenus>();
    HudParts::Add<ZoMerchantWindow>();
    HudParts::Add<ZoPlayerMerchantUI>(HudAction::Vendor);
    HudParts::Add<ZoSlaveMerchantWindow>();
    HudParts::Add<ZoPowerUpStore>(HudAction::Store);
    HudParts::Add<ZoPremiumBar>();
    HudParts::Add<ZoTradeUI>();
    HudParts::Add<ZoMailWindow>(HudAction::Mail);
    HudParts::Add<ZoCharacterStateWindow>(HudAction::Character);
    HudParts::Add<ZoTitleWindow>();
    HudParts::Add<ZoFriendWindow>();
    HudParts::Add<ZoClanWindow>(HudAction::Clan);
    HudParts::Add<ZoAchieveWindow>(HudAction::Achievements);
    HudParts::Add<ZoPetWindow>();
    HudParts::Add<ZoViewInfoWindow>();
    // Has no action, while the party board below has one: they are separate parts, and an action
    // given to one says nothing about the other.
    HudParts::Add<ZoPartyWindow>();
    HudParts::Add<ZoPartyBoardWindow>(HudAction::PartyBoard);
    HudParts::Add<ZoCapeShopWindow>();
    HudParts::Add<ZoCrestWindow>();
    HudParts::Add<ZoSeedHelperWindow>(HudAction::Help);
    HudParts::Add<ZoSupportReportWindow>(HudAction::SupportReport);
    HudParts::Add<ZoRecoveryWindow>();

    // These last two come from the atmosphere headers of the world and not from those of the HUD
    // or the windows. They share the list all the same, and so depend on every call above having
    // returned.
    HudParts::Add<ZoScreenBloom>();
    HudParts::Add<ZoneAtmosphereManager>();

    // Has to stay last: only here is the whole list registered, and a part added below this line
    // would come after the boot.
    HudParts::Boot();
}

}  // namespace ZoMobile
