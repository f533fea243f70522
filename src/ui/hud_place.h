#pragma once

#include <functional>
#include <span>
#include <string>

#include "engine/canvas/ui_rect.h"

namespace ZoMobile {

inline namespace Engine {
class Canvas;
}

/// What stands on the HUD. Each has a first place. Where two would meet there, the later one in this list
/// steps aside, unless it places itself by rules of its own.
enum class HudPlace {
    TargetBar,  ///< its place is kept free
    StateBar,
    Stick,
    HuntBar,
    PremiumBar,
    Minimap,
    Chat,
    Information,
    Hotbar,
    Eye,
    Registration,
    GmButton,
    Party,
    QuestTracker,
    Buffs,
    Whispers,
    Training,
    HuntFigures,
    PetButton,
    SiegeButton,
    LabourButton,
    SiegeState,
    TournamentScore,
    BorderScore,
    CollectionRace,
    KillFeed,
    MonsterStone,
};

/// From now on the panel is clear of the others, of notches and of the taskbar, until the player drags it.
/// One that was dragged before, and so has a stored place under that setting, stays there too. Only where the
/// screen gets smaller or is turned do those come into sight, until there is room again. All but the minimap
/// lie behind windows, also when they appear while one is open. A panel that can be smaller hears when its
/// room may have changed, and asks FitsOnHud.
void StandOnHud(UiRect& panel, HudPlace place, const std::string& storedPlace = "",
                std::function<void()> roomChanged = nullptr);
/// Whether such a panel, if it were that high, would have a free place in its own corner of the screen.
bool FitsOnHud(const UiRect& panel, float height);
/// The panel of that canvas that stands there; null while none is seen.
const UiRect* SeenOnHud(const Canvas& canvas, HudPlace place);

/// The shortest way for an area to a place in the room where it meets none of the others; where there is
/// none, to where it covers least of them.
Vec2 WayToFreePlace(const Rect& area, const Rect& room, std::span<const Rect> taken);

/// For what is told for a moment, each frame: it stands at home or near it, where it covers no open window.
/// Where there is no such place, it stays at home, or goes from the upper half to the upper edge, since
/// windows have their titles there.
void StandBesideWindows(UiRect& notice, Vec2 home);

}  // namespace ZoMobile
