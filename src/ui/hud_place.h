#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "engine/canvas/ui_rect.h"

namespace ZoMobile {

inline namespace Engine {
class Canvas;
}

/// What stands on the HUD. Each has a first place. Where two would meet there, the later one in this list
/// steps aside, unless it places itself by rules of its own. From the registration on, all is brought by
/// events, and also steps aside for the own character.
enum class HudPlace {
    TargetBar,  ///< its place is kept free
    StateBar,
    Stick,
    HuntBar,
    PremiumBar,
    Minimap,
    Chat,
    Information,
    ItemWindow,  ///< these two are windows; told here, so that the hotbar makes way for them
    SkillWindow,
    Hotbar,
    Eye,
    GmButton,
    Party,
    QuestTracker,
    Buffs,
    Whispers,
    Training,
    Priest,
    HuntFigures,
    PetButton,
    SiegeButton,
    LabourButton,
    Registration,
    SiegeState,
    TournamentScore,
    BorderScore,
    CollectionRace,
    KillFeed,
    MonsterStone,
};

/// From now on the panel is clear of the others, of notches and of the taskbar, until the player drags it.
/// Where it stands follows from what is on the screen now; when others have gone, it is back in its first
/// place. One that was dragged before, and so has a stored place under that setting, stays there too. Only
/// where the screen gets smaller or is turned do those come into sight, until there is room again. Windows
/// lie over panels, also over those that appear later, but for the minimap and a registration, which steps
/// aside for windows too. A panel that can be smaller hears when its room may have changed, and asks
/// FitsOnHud; the hotbar asks RoomOnHud.
void StandOnHud(UiRect& panel, HudPlace place, const std::string& storedPlace = "",
                std::function<void()> roomChanged = nullptr);
/// Whether such a panel, if it were that high, would stay on its side of the screen.
bool FitsOnHud(const UiRect& panel, float height);
/// The panel of that canvas that stands there; null while none is seen.
const UiRect* SeenOnHud(const Canvas& canvas, HudPlace place);
/// Where the hotbar may stand, in units of the HUD's canvas: what is always there, with the own character,
/// and what the player opens over it, the map and those windows.
struct HudRoom {
    Rect area;
    std::vector<Rect> standing, opened;
    friend bool operator==(const HudRoom&, const HudRoom&) = default;
};
HudRoom RoomOnHud(const UiRect& hotbar);

/// The shortest way for an area to a place in the room where it meets none of the others; where there is
/// none, or only far away, to where it covers little of them.
struct FreePlace {
    Vec2 way;
    float cost;  ///< the way's length, and much more for what is covered there
};
FreePlace FindFreePlace(const Rect& area, const Rect& room, std::span<const Rect> taken);
inline Vec2 WayToFreePlace(const Rect& area, const Rect& room, std::span<const Rect> taken) {
    return FindFreePlace(area, room, taken).way;
}

/// For what is told for a moment, each frame: it stands at home or near it, where it covers no open window.
/// Where there is no such place, it stays at home, or goes from the upper half to the upper edge, since
/// windows have their titles there.
void StandBesideWindows(UiRect& notice, Vec2 home);

}  // namespace ZoMobile
