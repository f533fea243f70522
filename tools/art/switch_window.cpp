#include "tools/drawing/skin.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

/// The frame of the window for changing the character, with three columns.
/// login/characters/character_switch_window.cpp cuts it into pieces, and repeats the columns.
void PaintSwitchWindow(Pack& pack) {
    constexpr int Width = 760, Height = 538, Column = 228;
    Painting art = PaintSkin("window", Width, Height);
    auto lay = [&art](const char* part, int x, int y, int width, int height) {
        art.Lay(PaintSkin(part, width, height), x * SkinPixels, (Height - y - height) * SkinPixels);
    };
    lay("title", 270, 26, 220, 42);
    lay("close", 704, 4, 40, 40);
    for (int left = 36; left < 720; left += Column) {
        lay("panel", left + 12, 90, Column - 16, 388);
        lay("title", left + 24, 104, Column - 40, 32);
        lay("list", left + 26, 144, 184, 278);
    }
    pack.Add("UI/CharacterSwitch/frame.png", art.Png());
}

}  // namespace ZoMobile::Tools
