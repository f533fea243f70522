#include "app/wiring.h"

#include "app/client.h"
#include "control/skills/skill_casting.h"
#include "effects/skills/skill_animation_player.h"
#include "hud/player_actions.h"
#include "ui/hud_actions.h"
#include "world/entities/clan_marks.h"
#include "world/entities/plate_sources.h"

namespace ZoMobile {

void WireFloors() {
    ZoSkillAnimationPlayer::LocalSlowBowCast = SkillCasting::DrawsBowSlowly;

    ZoNameplate::TitleResolver = ResolveTitleName;
    ZoNameplate::TagResolver = ResolveTag;
    ZoNameplate::MilitaryRankResolver = ResolveMilitaryRank;
    ZoClanMarkStore::Boot();

    EnterPlayerActions();
    HudActions::Set(HudAction::Quit, Client::Quit);
}

}  // namespace ZoMobile
