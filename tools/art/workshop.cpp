#include "tools/pack/workshop.h"

namespace ZoMobile::Tools {

// Pictures of the HUD and of windows that no layout paints by itself.

/// The bar along the bottom of the world's screen.
void AddTaskbar(Pack& pack);
/// Marks of players who lead by national points, and emblems of the nations.
void AddRankMarks(Pack& pack);
/// Flags of clans without a mark, and capes with their table.
void AddClanArt(Pack& pack);
/// The stick that walks the character.
void AddStick(Pack& pack);
/// Signs at a selected target, and rims of the hotbar.
void PaintFightArt(Pack& pack);
void PaintSwitchWindow(Pack& pack);
/// Bubbles of private lines, and the signs of the classes.
void PaintSocialArt(Pack& pack);
/// The menu of NPCs, their portraits, and the frames of gates and events.
void PaintNpcArt(Pack& pack);
/// A cube of timber, of which gates and bridges are put together.
void AddBeam(Pack& pack);
/// Pedestals for a town without thrones, and the costume of the scarecrow.
void AddTownArt(Pack& pack);

/// The frames of the exchange windows; bars and reward slots of the nations' ranking.
void AddUpgradeArt(Pack& pack);
void AddRankingArt(Pack& pack);
/// The pages and the header of the automatic hunt, and its ring on the ground.
void AddHuntArt(Pack& pack);

std::vector<Generator> Generators() {
    // clang-format off
    return {
        AddTaskbar,
        AddRankMarks,
        AddClanArt,
        AddStick,
        PaintFightArt,
        PaintSwitchWindow,
        PaintSocialArt,
        PaintNpcArt,
        AddBeam,
        AddTownArt,
        AddUpgradeArt,
        AddRankingArt,
        AddHuntArt,
    };
    // clang-format on
}

}  // namespace ZoMobile::Tools
