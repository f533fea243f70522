/*
 * Draws window frames, buttons, portraits and an hourglass, and adds each picture to the pack as a
 * PNG under a fixed path. Most helpers fill a Sheet, which takes places in units from the upper
 * left corner and turns them into pixels of a Painting, whose rows count from the bottom. The
 * portraits and the hourglass do without a Sheet and count in bare pixels from the lower left.
 * PaintNpcArt runs the helpers one after another, and they share nothing but the pack.
 */
#include "tools/drawing/signs.h"
#include "tools/drawing/skin.h"
#include "tools/pack/pack.h"
#include "ui/farholt_theme.h"

namespace ZoMobile::Tools {

namespace {

constexpr int K = SkinPixels;

/// Places are in units from the upper left corner, as windows count.
struct Sheet {
    Sheet(int width, int height) : picture(width * K, height * K) {}
    void Put(const Painting& piece, int x, int y) {
        picture.Lay(piece, x * K, picture.Height() - y * K - piece.Height());
    }
    void Put(const char* skin, int x, int y, int width, int height, SkinState state = SkinState::Normal) {
        Put(PaintSkin(skin, width, height, state), x, y);
    }
    Vec2 At(float x, float y) const { return {x * K, float(picture.Height()) - y * K}; }
    Shape Area(float x, float y, float width, float height, float corner) const {
        // Turning y over makes the lower edge of the area its origin, hence y + height: the area
        // at y 58 with height 90 starts 512 - 148 = 364 units up.
        const Vec2 low = At(x, y + height);
        return Box({low.x, low.y, width * K, height * K}, corner * K);
    }
    Painting picture;
};

/// A part of a window that is put together of several: with its upper rim, its lower one, or neither. It has
/// hardly a shadow at its sides, since its buttons are nearly as wide as itself.
Painting WindowBand(int width, int height, bool top, bool bottom) {
    // The window is painted 4 units wider at each side and those are cut off again, which takes
    // the outer part of its side edges away.
    constexpr int Whole = 96, Cut = 4;
    Painting window = PaintSkin("window", width + 2 * Cut, Whole), band(width * K, height * K);
    const int rim = std::min(SkinBorder("window"), height) * K;
    for (int y = 0; y < band.Height(); ++y) {
        const int fromTop = band.Height() - y;
        // Row 0 is the lowest. Rim rows are copied one to one from the matching end of the window,
        // and the rows between repeat its middle row, so a band of another height keeps its rim
        // undistorted. Where both rims would claim a row, the lower one wins.
        const int row = bottom && y < rim       ? y
                        : top && fromTop <= rim ? window.Height() - fromTop
                                                : window.Height() / 2;
        for (int x = 0; x < band.Width(); ++x) band.At(x, y) = window.At(x + Cut * K, row);
    }
    return band;
}

void PaintMenu(Pack& pack) {
    Sheet menu(512, 512);
    menu.Put(WindowBand(357, 173, true, false), 16, 1);
    menu.Put("line", 40, 44, 309, 4);
    menu.picture.Paint(menu.Area(114, 58, 236, 90, 5), Rgb(0xE9DCBA));
    menu.picture.Paint(Ring(menu.Area(114, 58, 236, 90, 5), 1.5f * K), FarholtTheme::PrimaryBot);
    menu.picture.Paint(Disc(menu.At(63, 99), 52 * K), FarholtTheme::PrimaryTop);
    menu.Put(WindowBand(357, 20, false, true), 10, 183);
    menu.Put(WindowBand(357, 24, false, false), 1, 264);
    for (const int pressed : {0, 1}) {
        // The number becomes the state directly, so this loop depends on the order of the values
        // in SkinState.
        const SkinState state{pressed};
        // The second state lies at a fixed step from the first: the button moves down from 289 to
        // 318, the arrows move right from 388 to 430.
        menu.Put("button", 1, 289 + 29 * pressed, 343, 28, state);
        menu.Put("up", 388 + 42 * pressed, 9, 20, 20, state);
        menu.Put("down", 388 + 42 * pressed, 30, 20, 20, state);
    }
    pack.Add("UI/ZO/re_quest_npc_menu01.png", menu.picture.Png());

    Sheet close(512, 512);
    close.Put("close", 268, 405, 34, 33);
    close.Put("close", 338, 405, 34, 33, SkinState::Pressed);
    pack.Add("UI/ZO/ak_re_page_state.png", close.picture.Png());
}

void PaintPortrait(Pack& pack, const std::string& name, const char* sign, Color ground) {
    Painting portrait(192, 192, ground);
    // These are pixels, not units: 20 + 152 + 20 = 192 puts the sign in the middle.
    portrait.Lay(PaintSign(sign, 152), 20, 20);
    pack.Add("UI/ZO/npcimg/" + name + ".png", portrait.Png());
}

void PaintWarpFrame(Pack& pack) {
    Sheet frame(426, 534);
    frame.Put("window", 0, 0, 426, 534);
    frame.Put("sign-town", 189, 12, 48, 48);
    frame.Put("list", 22, 68, 382, 392);
    pack.Add("UI/ZO/srn_warp_frame.png", frame.picture.Png());
}

void PaintRegistration(Pack& pack) {
    // The foot is 107 units high but its window takes 96, so the lowest 11 stay unpainted.
    Sheet top(494, 196), bar(494, 56), foot(494, 107);
    top.Put("window", 0, 0, 494, 196);
    top.Put("field", 175, 16, 132, 48);
    top.Put("minus", 356, 16, 46, 46);
    top.Put("plaque-red", 105, 124, 134, 40);
    top.Put("plaque-blue", 255, 124, 134, 40);
    bar.Put("window", 0, 0, 494, 56);
    foot.Put("window", 0, 0, 494, 96);
    foot.Put("button", 117, 15, 270, 65);
    pack.Add("UI/ZO/border/bd_top.png", top.picture.Png());
    pack.Add("UI/ZO/border/bd_bar.png", bar.picture.Png());
    pack.Add("UI/ZO/border/bd_foot.png", foot.picture.Png());
}

void PaintHourglass(Pack& pack) {
    Painting glass(96, 96);
    // Two triangles point at each other, and their tips overlap between y 44 and 52 to form the
    // neck.
    const Shape bulbs =
        Both(Polygon({{24, 82}, {72, 82}, {48, 44}}), Polygon({{24, 14}, {72, 14}, {48, 52}}));
    glass.Paint(bulbs, Rgb(0x2A3444));
    // Sand is whatever the bulbs share with two level boxes: up to y 30 in the lower bulb, and
    // from 48 to 66 in the upper one. Outline and caps come later, so they cover its edges.
    glass.Paint(Shared(bulbs, Both(Box({0, 0, 96, 30}), Box({0, 48, 96, 18}))), Rgb(0xE9DCBA));
    glass.Paint(Ring(bulbs, 3), FarholtTheme::PrimaryTop);
    glass.Paint(Both(Box({18, 80, 60, 9}, 3), Box({18, 7, 60, 9}, 3)), FarholtTheme::Gold);
    pack.Add("UI/ZO/zo_event_hourglass.png", glass.Png());
}

}  // namespace

void PaintNpcArt(Pack& pack) {
    PaintMenu(pack);
    PaintPortrait(pack, "npc_base", "citizen", Rgb(0x1B2230));
    PaintPortrait(pack, "npc_guard", "character", Rgb(0x22301F));
    PaintPortrait(pack, "npc_beast", "monster", Rgb(0x301C1A));
    PaintPortrait(pack, "buysellinn", "town", Rgb(0x30261A));
    PaintPortrait(pack, "buysellja", "merchant", Rgb(0x1B2230));
    PaintPortrait(pack, "buysellmu", "skills", Rgb(0x301C1A));
    PaintWarpFrame(pack);
    PaintRegistration(pack);
    PaintHourglass(pack);
}

}  // namespace ZoMobile::Tools
