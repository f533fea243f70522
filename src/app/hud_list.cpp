#include "app/hud_list.h"

#include "hud/minimap.h"
#include "hud/recovery_window.h"
#include "hud/state_bar.h"
#include "hud/target_bar.h"
#include "hud/taskbar.h"
#include "ui/hud_parts.h"
#include "ui/information/information_box.h"
#include "windows/character/skill_window.h"
#include "windows/chat/chat_window.h"
#include "windows/hotbar/hotbar.h"
#include "windows/social/social_window.h"

namespace ZoMobile {

void ListHudParts() {
    HudParts::Add<WorldTaskbar>();
    HudParts::Add<ZoStateBar>();
    HudParts::Add<ZoTargetBar>();
    HudParts::Add<ZoMiniMapWindow>(HudAction::Minimap);
    HudParts::Add<ZoInformationBox>();
    HudParts::Add<ZoChatWindow>();
    HudParts::Add<ZoSocialWindow>();

    HudParts::Add<ZoHotbar>();
    HudParts::Add<ZoSkillWindow>(HudAction::Skills);
    HudParts::Add<ZoRecoveryWindow>();

    HudParts::Boot();
}

}  // namespace ZoMobile
