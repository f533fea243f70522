/*
 * Assigns the callbacks through which code of the world, the effects and the controls reaches
 * windows and session without including them, and gives HUD actions their handlers. Handlers that
 * need a window or a HUD part look up the current one when they are called, so one that is made
 * later, or made anew, is still found. The assignments have to be in place before the first of
 * these callbacks is used.
 */
#include "app/wiring.h"

#include "actors/world_object_event.h"
#include "app/client.h"
#include "app/legacy_host.h"
#include "app/world_client.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "control/skills/skill_casting.h"
#include "control/targets/target_selector.h"
#include "control/targets/world_taps.h"
#include "core/client_instance.h"
#include "core/game_session.h"
#include "effects/skills/pose_corrections.h"
#include "effects/skills/skill_animation_player.h"
#include "effects/weapons/worn_effects.h"
#include "hud/buffs/buff_bar.h"
#include "hud/player_actions.h"
#include "session/self/self.h"
#include "session/session.h"
#include "settings/help_window.h"
#include "settings/performance_window.h"
#include "settings/visual_size_window.h"
#include "ui/hud_actions.h"
#include "ui/hud_parts.h"
#include "windows/chat/chat_window.h"
#include "windows/hotbar/hotbar.h"
#include "windows/items/loot/drop_search.h"
#include "windows/items/timed/temp_item_list.h"
#include "windows/party/party_window.h"
#include "windows/quests/quest_journal.h"
#include "windows/quests/warp_window.h"
#include "windows/social/commands/command_list.h"
#include "windows/social/social_window.h"
#include "world/entities/plates/clan_marks.h"
#include "world/entities/plates/plate_sources.h"
#include "world/entities/players/player_appearance.h"

namespace ZoMobile {

void WireFloors() {
    // The session is asked at each call, so the name follows a change of character; it is empty
    // without a session and until the own character's data has come.
    ZoItemTooltipCatalog::SetSelfName([] {
        const auto& session = GameSession::Current().ActiveSession();
        return session && session->Self().HasSelfInfo() ? session->Self().SelfInfo().Name : "";
    });
    // Lets the appearance code equip the own character with controls it knows nothing of; LetWalk
    // is in world_client.cpp.
    PlayerAppearance::FurnishLocalPlayer = LetWalk;
    ZoSkillAnimationPlayer::LocalSlowBowCast = SkillCasting::DrawsBowSlowly;
    // Null means that the actor has no selector, or that its selector has no target.
    SkillPoseCorrections::TargetOf = [](const SceneObject& actor) {
        const auto* selector = actor.Get<TargetSelector>();
        return selector && selector->CurrentTarget() ? &selector->CurrentTarget()->DamageOrigin() : nullptr;
    };
    WornEffects::Wire();
    HostLegacyRig();

    // The result tells the tap whether there was a warp window to take the gate.
    WorldTaps::OpenWarp = [](const WorldObjectEvent& gate) {
        auto* window = ZoClientInstance<ZoWarpWindow>::Current();
        if (window) window->Open(gate.EventId, gate.NpcId);
        return window != nullptr;
    };

    ZoNameplate::TitleResolver = ResolveTitleName;
    ZoNameplate::TagResolver = ResolveTag;
    ZoNameplate::MilitaryRankResolver = ResolveMilitaryRank;
    ZoClanMarkStore::Boot();

    EnterPlayerActions();
    HudActions::Set(HudAction::PartyPanel, ZoPartyWindow::TogglePanel);
    HudActions::Set(HudAction::Quit, Client::Quit);
    HudActions::Set(HudAction::Settings, ZoVisualSizeWindow::Toggle);
    HudActions::Set(HudAction::Performance, ZoPerformanceWindow::Open);
    ZoSeedHelperWindow::ToggleJournal = ZoQuestViewerWindow::ToggleJournal;
    HudActions::Set(HudAction::Hotbar, ZoHotbar::ToggleShown);
    // The search takes a 16-bit id, so the subject's id is narrowed; without a drop window the
    // press does nothing.
    HudActions::Set(HudAction::TargetDrops, [](const HudSubject& monster) {
        if (auto* window = HudParts::Current<ZoDropSearchWindow>())
            window->OpenForTarget(static_cast<std::uint16_t>(monster.id), monster.name);
    });
    HudActions::Set(HudAction::Exit, ZoTempItemListWindow::OpenExitMenu);
    // True only when both HUD parts exist and the buff bar accepts what the hotbar has just had
    // pressed.
    SkillCasting::BeginExtendingBuff = [] {
        auto* buffs = HudParts::Current<ZoActiveBuffBar>();
        const auto* hotbar = HudParts::Current<ZoHotbar>();
        return buffs && hotbar && buffs->BeginExtend(hotbar->JustPressed());
    };
    HudActions::Set(HudAction::PrivateMessages, ZoSocialWindow::OpenFromHud);
    HudActions::Set(HudAction::Inbox, ZoSocialWindow::ToggleInbox);
    HudActions::Set(HudAction::Whisper,
                    [](const HudSubject& player) { ZoSocialWindow::Whisper(player.name); });
    // The selected player is read at the press, not at the wiring.
    HudActions::Set(HudAction::PlayerMenu,
                    [] { ZoSocialWindow::ShowPlayerMenu(SlashCommands::SelectedPlayer()); });
    HudActions::Set(HudAction::PartyWith, [] { ZoSocialWindow::PartyWith(SlashCommands::SelectedPlayer()); });
    ZoChatWindow::RunCommand = ZoCommandList::Run;
}

}  // namespace ZoMobile
