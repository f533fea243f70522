#include "app/hud_list.h"

#include "app/client.h"
#include "hud/minimap.h"
#include "hud/player_actions.h"
#include "hud/recovery_window.h"
#include "hud/state_bar.h"
#include "hud/target_bar.h"
#include "hud/taskbar.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "windows/character/skill_window.h"
#include "windows/chat/chat_window.h"
#include "windows/hotbar/hotbar.h"

namespace ZoMobile {

void ListHudParts() {
    HudParts::Add<WorldTaskbar>();
    HudParts::Add<ZoStateBar>();
    HudParts::Add<ZoTargetBar>();
    HudParts::Add<ZoMiniMapWindow>("minimap");
    HudParts::Add<ZoInformationBox>();
    HudParts::Add<ZoChatWindow>();

    HudParts::Add<ZoHotbar>();
    HudParts::Add<ZoSkillWindow>("skills");
    HudParts::Add<ZoRecoveryWindow>();

    EnterPlayerActions();
    HudActions::Set("quit", Client::Quit);

    HudParts::Boot();
}

}  // namespace ZoMobile
