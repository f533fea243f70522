/*
 * Paints one wide strip holding the pieces of the bottom bar side by side, with their buttons and
 * ornaments, and adds it to the pack as a single picture. A Piece describes its upper edge as a
 * function of x, and Paint turns that into nested layers of rim, metal and ground, plus a track
 * where one is asked for. Measures are in units from the lower left and become pixels inside the
 * helpers. AddTaskbar lays the pieces first, because buttons and diamonds go on top of them.
 */
#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <vector>

#include "base/numbers.h"
#include "tools/drawing/signs.h"
#include "tools/drawing/skin.h"
#include "tools/pack/pack.h"
#include "ui/farholt_theme.h"

namespace ZoMobile::Tools {

namespace {

constexpr int Pixels = 3;  ///< for each unit of the bar
constexpr float Height = 50, Shoulder = 42, Rail = 24, Middle = 38;
constexpr Color Ink = Rgb(0x05060A), Bronze = Rgb(0x8C6F2E);

// Goes from 0 to 1 between `from` and `to` with a level start and end, and stays flat outside
// them; the two must differ.
float Smooth(float from, float to, float x) {
    const float share = Clamp01((x - from) / (to - from));
    return share * share * (3 - 2 * share);
}

/// A piece of the bar whose upper edge runs as `top` says, x from its own left end.
struct Piece {
    float x, width;
    // Height of the upper edge in units, for an x counted from the piece's left end.
    std::function<float(float)> top;
    float trackFrom = 0, trackTo = 0;  ///< where the line of experience is let in
};

void Paint(Painting& atlas, const Piece& piece) {
    auto paint = [&](const Shape& shape, const std::function<Color(Vec2)>& color) {
        atlas.Paint(
            [&](Vec2 p) {
                // Shapes are asked in units local to the piece, and their distance is turned back
                // into pixels at the end. Negative means inside.
                p /= float(Pixels);
                // One unit more at both ends, for pictures that are scaled.
                const float out = std::max(piece.x - 1 - p.x, p.x - piece.x - piece.width - 1);
                // Holding x inside the piece makes the extra unit repeat the outermost column.
                // `out` has to be worked out before this, from the untouched x. Pieces at 0 to 226
                // and 228 to 303 therefore meet at 227 without overlapping, so a gap of 2 units is
                // the least they need.
                p.x = Clamp(p.x - piece.x, 0.2f, piece.width - 0.2f);
                return std::max(shape(p), out) * Pixels;
            },
            [&](Vec2 p) { return color(p / float(Pixels) - Vec2(piece.x, 0)); });
    };
    auto below = [&](float in) {
        // `in` is copied because the returned function outlives the call to below. Dividing the
        // height difference by the length of the slope approximates the true distance to the edge,
        // which keeps the rim equally thick on the slanting parts; `in` then moves the edge
        // inwards.
        return [&, in](Vec2 p) {
            const float slope = piece.top(p.x + 0.5f) - piece.top(p.x - 0.5f);
            return (p.y - piece.top(p.x)) / std::sqrt(1 + slope * slope) + in;
        };
    };
    auto plain = [](Color color) { return [color](Vec2) { return color; }; };
    // Each layer leaves a border of the one before: 0.9 of ink, 1.4 of metal, 0.7 of ink, then the
    // ground.
    paint(below(0), plain(Color(Vec3(Ink), 0.9f)));
    paint(below(0.9f), [](Vec2 p) {
        return glm::mix(FarholtTheme::PrimaryBot, FarholtTheme::Gold, Clamp01(p.y / Shoulder));
    });
    paint(below(2.3f), plain(Ink));
    paint(below(3), [&](Vec2 p) {
        const float height = Clamp01(p.y / piece.top(p.x));
        return Color(glm::mix(Vec3(Rgb(0x0D1016)), Vec3(Rgb(0x262D39)), height * height), 0.97f);
    });
    // Both bounds are 0 unless given, which means no track.
    if (piece.trackTo <= piece.trackFrom) return;
    const Rect track{piece.trackFrom, 2, piece.trackTo - piece.trackFrom, 5};
    paint(Box(track), plain(Bronze));
    paint(Box({track.x, 2.7f, track.width, 3.6f}), plain(Rgb(0x07080C)));
}

void Lay(Painting& atlas, Painting picture, Vec2 corner) {
    const Vec2 from = corner * float(Pixels);
    atlas.Paint(Box({from.x, from.y, float(picture.Width()), float(picture.Height())}), [&](Vec2 p) {
        const Vec2 at = p - from;
        // Samples at the rim could fall just outside the picture, so the indexes are held within
        // it.
        return picture.At(Clamp(int(at.x), 0, picture.Width() - 1),
                          Clamp(int(at.y), 0, picture.Height() - 1));
    });
}

void PaintButton(Painting& atlas, float x, float width, const char* sign) {
    constexpr float Bottom = 4, Size = 31;
    // PaintSkin counts in units of SkinPixels each, so the size is converted to come out at Pixels
    // for each unit of the bar.
    const int across = RoundToInt(width * Pixels / SkinPixels), up = RoundToInt(Size * Pixels / SkinPixels);
    Lay(atlas, PaintSkin("slot", across, up), {x, Bottom});
    // A button 30 wide gets a sign of 25, with 2.5 free at the sides and (31 - 25) / 2 = 3 above
    // and below.
    const float icon = width - 5;
    Lay(atlas, PaintSign(sign, RoundToInt(icon * Pixels)), {x + 2.5f, Bottom + (Size - icon) / 2});
}

void Diamond(Painting& atlas, Vec2 at, float size, Color color) {
    at *= float(Pixels);
    size *= Pixels;
    atlas.Paint(Polygon({at + Vec2(0, size), at + Vec2(size, 0), at - Vec2(0, size), at - Vec2(size, 0)}),
                color);
}

}  // namespace

void AddTaskbar(Pack& pack) {
    // The cells and buttons are those of src/hud/taskbar/taskbar.cpp.
    Painting atlas(689 * Pixels, int(Height) * Pixels);
    auto flat = [](float height) { return [=](float) { return height; }; };
    // Neighbours agree in height where they meet: this piece rises from 24 to 42 and returns to
    // 24, the next goes from 24 to 38, and so on to the last at 24. Changing one end means
    // changing the other.
    Paint(atlas, {0, 226, [](float x) {
                      return glm::mix(Rail, Shoulder, Smooth(0, 9, x) * (1 - Smooth(211, 226, x)));
                  }});
    // The track runs to 76 on a piece 75 wide, so that its end does not show in the last column
    // and it seems to go on into the next piece.
    Paint(atlas, {228, 75, [](float x) { return glm::mix(Rail, Middle, Smooth(4, 52, x)); }, 51, 76});
    Paint(atlas, {307, 4, flat(Middle), -1, 5});
    Paint(atlas, {315, 75, [](float x) { return glm::mix(Middle, Shoulder, Smooth(28, 70, x)); }, -1, 25});
    Paint(atlas, {392, 275, [](float x) { return glm::mix(Shoulder, Rail, Smooth(267, 275, x)); }});
    Paint(atlas, {671, 4, flat(Rail)});
    atlas.Paint(Box({680 * Pixels, 47 * Pixels, 6 * Pixels, 3 * Pixels}), [](Vec2 p) {
        // Not drawn through Paint, so p is still in pixels. The colour goes halfway to the lighter
        // one between heights 47 and 48, then stays.
        return glm::mix(FarholtTheme::PrimaryTop, Rgb(0xFFE28A), Clamp01(p.y / Pixels - 47) * 0.5f);
    });

    const float left[] = {11, 44, 77, 110, 143, 177}, right[] = {1, 35, 70, 103, 137, 172, 206, 238};
    const char* leftSigns[] = {"menu", "store", "achievements", "quests", "clan", "help"};
    const char* rightSigns[] = {"town", "bag", "character", "skills", "merchant", "party", "sit", "settings"};
    for (int i = 0; i < 6; ++i) PaintButton(atlas, left[i], i == 5 ? 32 : 30, leftSigns[i]);
    for (int i = 0; i < 8; ++i) PaintButton(atlas, 392 + right[i], 31, rightSigns[i]);
    for (float x : {228 + 52.0f, 315 + 23.0f}) {
        Diamond(atlas, {x, 21}, 5, Ink);
        Diamond(atlas, {x, 21}, 4, FarholtTheme::Gold);
        Diamond(atlas, {x, 21}, 2.2f, Rgb(0x8C1F1A));
    }
    pack.Add("UI/Taskbar/strip.png", atlas.Png());
}

}  // namespace ZoMobile::Tools
