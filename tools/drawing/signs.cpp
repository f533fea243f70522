/*
 * Draws the small pictures that stand on buttons, each by a function that lays shapes on an
 * IconBrush from back to front, so a later shape covers an earlier one. PaintSign finds the
 * function in the table by name, gives it a fresh brush for the wanted number of pixels and
 * returns what the brush holds. The functions work in the brush's own units, with y up and 16, 16
 * as the middle, and never see the pixel count. Bust, Envelope and Keys hold what several signs
 * share or vary by size, colour or grid.
 */
#include "tools/drawing/signs.h"

#include <functional>
#include <map>

#include "base/errors.h"
#include "tools/drawing/icon_brush.h"

namespace ZoMobile::Tools {

namespace {

constexpr Color Gold = Rgb(0xE3B341), Bronze = Rgb(0xA37B30), Steel = Rgb(0xC4CDD9), Iron = Rgb(0x6C7684),
                Wood = Rgb(0x8A5F38), Leather = Rgb(0x9A6234), Paper = Rgb(0xEADFBF), Red = Rgb(0xC23A34),
                Blue = Rgb(0x3D77C9), Green = Rgb(0x5BA546), Ink = Rgb(0x241C10);

// Gives Taper the same width at both ends, for strokes that do not narrow.
Shape Bar(Vec2 from, Vec2 to, float width) { return Taper(from, to, width, width); }

void Menu(IconBrush& brush) {
    // Rows lie 7.5 units apart with the middle one on y 16. Each diamond reaches 2.6 units around
    // x 6, so it ends at 8.6 and leaves a gap before the bar at 12.5.
    for (float y : {23.5f, 16.0f, 8.5f}) {
        brush.Solid(Bar({12.5f, y}, {26, y}, 3.4f), Gold, 1.5f);
        brush.Solid(Polygon({{6, y + 2.6f}, {8.6f, y}, {6, y - 2.6f}, {3.4f, y}}), Gold, 1.2f);
    }
}

/// A cut stone, for what costs cash.
void Store(IconBrush& brush) {
    // The outline of the whole stone. The facets below stay inside it and apart from each other,
    // so its stronger blue shows between them as edges, such as the strip from y 19.4 to 20.
    const Vec2 left{4, 20}, right{28, 20}, tip{16, 4}, upLeft{9.5f, 27}, upRight{22.5f, 27};
    brush.Solid(Polygon({left, upLeft, upRight, right, tip}), Rgb(0x46A7C8), 1.6f);
    brush.Flat(Polygon({{11.5f, 20}, {16, 26.4f}, {20.5f, 20}}), Rgb(0xC6F0FA));
    brush.Flat(Polygon({{11.5f, 19.4f}, {20.5f, 19.4f}, {16, 6}}), Rgb(0x8BD6EC));
    brush.Flat(Polygon({{5.6f, 19.4f}, {10.6f, 19.4f}, {14.6f, 7.6f}}), Rgb(0x63BFDB));
}

void Achievements(IconBrush& brush) {
    // The handles come first because the cup hides their inner halves: a ring around x 8.6 runs on
    // to the right, while the cup's side passes x 8.8 at that height.
    brush.Solid(Ring(Disc({8.6f, 20.6f}, 4.2f), 2.2f), Bronze, 1);
    brush.Solid(Ring(Disc({23.4f, 20.6f}, 4.2f), 2.2f), Bronze, 1);
    brush.Solid(Polygon({{7.6f, 27.6f}, {24.4f, 27.6f}, {22.4f, 16}, {18, 12}, {14, 12}, {9.6f, 16}}), Gold,
                3);
    brush.Solid(Bar({16, 12}, {16, 8}, 3), Gold, 1.2f);
    brush.Solid(Box({10, 4, 12, 4}, 1), Bronze, 1.4f);
    brush.Flat(Star({16, 20.6f}, 5, 4, 1.7f), Rgb(0xFFF4C8));
}

void Quests(IconBrush& brush) {
    brush.Solid(Box({8, 6, 16, 20}, 1), Paper, 1.6f);
    for (float y : {20.6f, 16.8f, 13.0f}) brush.Flat(Bar({11.4f, y}, {20.6f, y}, 1.3f), Rgb(0x9A8657));
    // The rolls are centred on y 26 and y 6, just where the sheet ends, and must come after it to
    // hide its cut edges.
    brush.Solid(Bar({6.4f, 26}, {25.6f, 26}, 4), Rgb(0xCDB987), 1.8f);
    brush.Solid(Bar({6.4f, 6}, {25.6f, 6}, 4), Rgb(0xCDB987), 1.8f);
    brush.Solid(Disc({21, 9.6f}, 3), Red, 1.6f);
}

void Clan(IconBrush& brush) {
    brush.Solid(Bar({5.6f, 28.4f}, {26.4f, 28.4f}, 2.4f), Gold, 1);
    // The middle of the lower edge is drawn up from y 7 to 11.4, which leaves two tails.
    brush.Solid(Polygon({{8, 27}, {24, 27}, {24, 7}, {16, 11.4f}, {8, 7}}), Red, 2);
    brush.Solid(Star({16, 19}, 4, 5.4f, 2.2f), Gold, 1.4f);
}

void Help(IconBrush& brush) {
    brush.Solid(Disc({16, 16}, 12), Blue, 3.4f);
    brush.Flat(Ring(Disc({16, 16}, 10.4f), 1), Rgb(0xBFD8F8, 0.6f));
    // The points run from the left end of the hook over the top and down to y 13.6, and the dot
    // follows beneath at 9.8.
    brush.Flat(Curve({{12.4f, 19.4f},
                      {13.4f, 22.2f},
                      {16.6f, 22.8f},
                      {19.4f, 20.4f},
                      {18, 17.6f},
                      {16, 15.8f},
                      {16, 13.6f}},
                     2.8f, 2.6f),
               Rgb(0xFFFFFF));
    brush.Flat(Disc({16, 9.8f}, 1.7f), Rgb(0xFFFFFF));
}

void Town(IconBrush& brush) {
    brush.Solid(Box({8, 4.6f, 16, 12.4f}), Rgb(0xD8C69A), 1.4f);
    // The roof is an angled band and not a full triangle: its inner corner lies at y 23.4, 4.6
    // below the tip.
    brush.Solid(Polygon({{3.4f, 16}, {16, 28}, {28.6f, 16}, {26, 14}, {16, 23.4f}, {6, 14}}), Red, 1.6f);
    brush.Solid(Box({13, 4.6f, 6, 8}, 1), Wood, 1.2f);
}

void Bag(IconBrush& brush) {
    brush.Solid(Ring(Disc({16, 22}, 5), 2.2f), Rgb(0x6E4424), 1);
    brush.Solid(Box({5, 4.6f, 22, 18}, 5), Leather, 3.4f);
    // The flap shares the body's upper edge at y 22.6 and covers it down to 14; the clasp then
    // lies across the flap's lower edge.
    brush.Solid(Box({5, 14, 22, 8.6f}, 4), Toned(Leather, 0.14f), 2);
    brush.Solid(Box({13, 11, 6, 6.4f}, 1.4f), Gold, 1.4f);
}

/// A helmet.
void Character(IconBrush& brush) {
    brush.Solid(Curve({{16, 28}, {22, 29}, {26, 24}, {27, 17}}, 4, 2), Red, 1.6f);
    // The dome is a disc cut off below y 15, and the lower box reaches up to 16.6, so the two
    // overlap without a seam. Both span x from 5.4 to 26.6.
    brush.Solid(Both(Shared(Disc({16, 16}, 10.6f), Box({0, 15, 32, 17})), Box({5.4f, 5, 21.2f, 11.6f}, 2)),
                Steel, 3.4f);
    brush.Flat(Both(Box({8.4f, 14.4f, 15.2f, 2.8f}, 1), Box({14.8f, 6.6f, 2.4f, 10})), Ink);
    brush.Flat(Box({14.9f, 18, 2.2f, 8.4f}, 1), Gold);
}

/// Crossed blades.
void Skills(IconBrush& brush) {
    for (float turn : {-45.0f, 45.0f}) {
        // Every part of a sword goes through the same turn around the middle, which keeps guard
        // and grip in line with the blade. The blade's axis is x 16, so the two swords cross at
        // the pivot.
        auto turned = [=](Shape shape) { return Turned(std::move(shape), {16, 16}, turn); };
        brush.Solid(turned(Polygon({{14, 10}, {14, 28}, {16, 31}, {18, 28}, {18, 10}})), Steel, 1.6f);
        brush.Solid(turned(Bar({11.4f, 9.4f}, {20.6f, 9.4f}, 2.4f)), Gold, 1);
        brush.Solid(turned(Bar({16, 3.4f}, {16, 8}, 2.4f)), Wood, 1);
    }
}

/// Scales.
void Merchant(IconBrush& brush) {
    brush.Solid(Bar({16, 6}, {16, 27}, 2.2f), Gold, 1);
    brush.Solid(Bar({5.4f, 24}, {26.6f, 24}, 2), Gold, 1);
    brush.Solid(Bar({10.6f, 5}, {21.4f, 5}, 2.8f), Bronze, 1.2f);
    for (float x : {7.0f, 25.0f}) {
        brush.Flat(Both(Line({x, 23}, {x - 4, 13}, 0.9f), Line({x, 23}, {x + 4, 13}, 0.9f)), Bronze);
        // The box ends at y 13.6, the centre of the disc, so only the lower half remains as a pan.
        brush.Solid(Shared(Disc({x, 13.6f}, 5), Box({x - 6, 7, 12, 6.6f})), Gold, 1.6f);
    }
}

// Head and shoulders, with all places and radii scaled by size. The shoulders' disc tops out one
// size below the given point, and the head reaches down to 1.4 sizes below it, so they overlap by
// 0.4. The box cuts the disc flat at ten sizes below: 15 - 13.6 = 1.4 for Citizen.
void Bust(IconBrush& brush, Vec2 at, float size, const Color& color) {
    brush.Solid(Shared(Disc(at - Vec2(0, 9.4f * size), 8.4f * size),
                       Box({at.x - 10 * size, at.y - 10 * size, 20 * size, 9 * size}, 2)),
                color, 2);
    brush.Solid(Disc(at + Vec2(0, 3 * size), 4.4f * size), Rgb(0xE2B78C), 1.8f);
}
void Party(IconBrush& brush) {
    Bust(brush, {9, 17}, 0.86f, Blue);
    Bust(brush, {23, 17}, 0.86f, Green);
    // The larger front figure comes last so that it covers the inner shoulders of the other two.
    Bust(brush, {16, 14.4f}, 1.05f, Gold);
}

void Sit(IconBrush& brush) {
    brush.Solid(Bar({9.4f, 4.4f}, {9.4f, 12}, 2.8f), Wood, 1);
    brush.Solid(Bar({23, 4.4f}, {23, 12}, 2.8f), Wood, 1);
    brush.Solid(Box({7.8f, 13, 4, 15.6f}, 1.4f), Wood, 1.4f);
    // The seat comes after legs and back because it hides their joints: the legs end at y 12 and
    // the back starts at 13, both within its span from 10.6 to 15.
    brush.Solid(Box({7.8f, 10.6f, 17.4f, 4.4f}, 1.4f), Red, 1.6f);
    brush.Flat(Box({9, 17.4f, 1.8f, 9}, 0.8f), Toned(Wood, 0.25f));
}

void Settings(IconBrush& brush) {
    // Disc and teeth grow into one shape before painting, so the edge runs around the whole gear
    // and not around each tooth. A tooth starts at y 22.6, two units inside the disc's edge at
    // 24.6, and so stays joined to it.
    Shape gear = Disc({16, 16}, 8.6f);
    for (int tooth = 0; tooth < 8; ++tooth)
        gear = Both(gear, Turned(Box({13.6f, 22.6f, 4.8f, 6}, 1), {16, 16}, float(tooth) * 45));
    brush.Solid(Without(gear, Disc({16, 16}, 3.6f)), Steel, 2);
}

// The fold's colour is derived from the paper, so both kinds of envelope get a matching one. The
// lower folds stop at y 16.6 because the flap's edge passes about 17.5 there, and the seal covers
// the point where the flap ends.
void Envelope(IconBrush& brush, const Color& paper, const Color& seal) {
    brush.Solid(Box({3.4f, 7, 25.2f, 18}, 1.6f), paper, 1.8f);
    const Color fold = Toned(paper, -0.42f);
    brush.Flat(Both(Both(Line({4.6f, 23.6f}, {16, 14.2f}, 1.3f), Line({27.4f, 23.6f}, {16, 14.2f}, 1.3f)),
                    Both(Line({4.8f, 8.4f}, {12, 16.6f}, 0.9f), Line({27.2f, 8.4f}, {20, 16.6f}, 0.9f))),
               fold);
    brush.Solid(Disc({16, 14.4f}, 3.2f), seal, 1.6f);
}
void Mail(IconBrush& brush) { Envelope(brush, Paper, Red); }
void MailOn(IconBrush& brush) {
    // The glow has to come before the envelope, or it would lie over it.
    brush.Glow(Box({4, 8, 24, 16}, 2), Rgb(0xFFD565, 0.95f), 6);
    Envelope(brush, Rgb(0xFFE9A6), Rgb(0xFF5A3C));
}

/// A beetle.
void Report(IconBrush& brush) {
    // A side of -1 or 1 mirrors each leg around x 16. The roots at 16 ± 5 lie under the body,
    // which is painted later.
    for (float y : {21.0f, 15.4f, 9.8f})
        for (float side : {-1.0f, 1.0f})
            brush.Solid(Curve({{16 + side * 5, y}, {16 + side * 9.4f, y + 1.6f}, {16 + side * 12, y - 1.6f}},
                              1.5f, 1.1f),
                        Iron, 0.7f);
    brush.Solid(Disc({16, 24}, 4.4f), Iron, 1.8f);
    // The box limits the body to 14.8 units across and the disc to 18.8 from top to bottom, which
    // makes it longer than wide.
    brush.Solid(Shared(Disc({16, 14.2f}, 9.4f), Box({8.6f, 3, 14.8f, 24}, 7)), Red, 3.4f);
    brush.Flat(Bar({16, 6}, {16, 21.4f}, 1.2f), Ink);
    // The first entry names Vec2 because the loop takes the list's element type from it; bare
    // braces alone would not compile.
    for (Vec2 dot : {Vec2(12.4f, 17), {19.6f, 17}, {12, 11.4f}, {20, 11.4f}})
        brush.Flat(Disc(dot, 1.4f), Ink);
}

void Minimap(IconBrush& brush) {
    brush.Solid(Polygon({{4, 24.6f},
                         {12, 27.4f},
                         {20, 24.6f},
                         {28, 27.4f},
                         {28, 7.4f},
                         {20, 4.6f},
                         {12, 7.4f},
                         {4, 4.6f}}),
                Rgb(0xD9C58E), 1.4f);
    // The creases stand at x 12 and 20, where the sheet's upper and lower edges bend.
    brush.Flat(Both(Line({12, 27}, {12, 7.6f}, 0.9f), Line({20, 24.4f}, {20, 5}, 0.9f)), Rgb(0x9A8657));
    brush.Flat(Curve({{6, 10}, {11, 13}, {15, 10.6f}, {19, 14}}, 1.5f, 1.5f), Rgb(0x6E8F5A));
    // The triangle's upper corners lie just inside the disc: 1.4 below its centre the disc is
    // still about 3.1 wide to each side, and the triangle 3.
    brush.Solid(Both(Disc({22, 19}, 3.4f), Polygon({{19, 17.6f}, {25, 17.6f}, {22, 11.4f}})), Red, 1.4f);
}

// Splits an area of 25 by 22 units into cells and leaves 1.8 between neighbouring keys. Three
// columns give cells of 8.33 and keys of 6.53 units. Row 0 is the lowest, and a key is gold where
// row plus column divides by three: for three by two, the lower left and the upper right one.
void Keys(IconBrush& brush, int columns, int rows) {
    const float width = 25.0f / float(columns), height = 22.0f / float(rows);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            brush.Solid(Box({3.8f + float(column) * width + 0.6f, 5 + float(row) * height + 0.6f,
                             width - 1.8f, height - 1.8f},
                            1.4f),
                        (row + column) % 3 ? Iron : Gold, 1.4f);
}
void Macro(IconBrush& brush) {
    brush.Solid(Box({4, 6, 24, 20}, 2), Rgb(0x3A4350), 2);
    brush.Flat(Both(Line({8.4f, 20.6f}, {13, 16.4f}, 2), Line({13, 16.4f}, {8.4f, 12.2f}, 2)), Gold);
    brush.Flat(Bar({15, 11.4f}, {23, 11.4f}, 2), Steel);
}
void Commands(IconBrush& brush) { Keys(brush, 3, 2); }

/// Two hands' worth of arrows around a coin.
void Trade(IconBrush& brush) {
    // Made for level arrows, since only the direction along x is looked at. From 5 to 28 the bar
    // ends at 24 and the head begins at 22, so they overlap; from 27 to 4 the sign of way mirrors
    // this to 8 and 10.
    auto arrow = [](Vec2 from, Vec2 to) {
        const float way = to.x > from.x ? 1.0f : -1.0f;
        return Both(Bar(from, to - Vec2(4 * way, 0), 3),
                    Polygon({to, to + Vec2(-6 * way, 4.6f), to + Vec2(-6 * way, -4.6f)}));
    };
    brush.Solid(arrow({5, 22}, {28, 22}), Green, 1.6f);
    brush.Solid(arrow({27, 10}, {4, 10}), Gold, 1.6f);
}

void Chat(IconBrush& brush) {
    // Box and tail are joined before painting, so no edge runs between them.
    brush.Solid(Both(Box({3.6f, 10, 20, 16}, 5), Polygon({{7, 12}, {7, 4.4f}, {14, 11}})), Paper, 2);
    for (float x : {8.6f, 13.6f, 18.6f}) brush.Flat(Disc({x, 18}, 1.6f), Rgb(0x7D6A40));
}

/// An open door.
void Exit(IconBrush& brush) {
    brush.Solid(Box({13, 4, 14, 24}, 1), Rgb(0x3A4350), 1.6f);
    // Both upright sides are 22 units long, but the free one at x 19 sits 2.4 lower, which makes
    // the door seem to swing forward.
    brush.Solid(Polygon({{27, 27}, {27, 5}, {19, 2.6f}, {19, 24.6f}}), Wood, 1.6f);
    brush.Flat(Disc({21.4f, 13}, 1.2f), Gold);
    brush.Solid(Both(Bar({15, 15}, {8, 15}, 3), Polygon({{3, 15}, {9.4f, 20}, {9.4f, 10}})), Red, 1.4f);
}

// Whom the player has selected.

void Monster(IconBrush& brush) {
    for (float side : {-1.0f, 1.0f})
        brush.Solid(Curve({{16 + side * 6, 21}, {16 + side * 11.6f, 23}, {16 + side * 12, 29}}, 4, 1), Paper,
                    1.4f);
    brush.Solid(Both(Disc({16, 17}, 9), Box({11, 5, 10, 9}, 2)), Rgb(0xD8CDB4), 3);
    // Each eye turns around its own centre at 16 ± 4, 16.2, and the opposite angles make the pair
    // symmetrical.
    for (float side : {-1.0f, 1.0f})
        brush.Flat(
            Turned(Box({16 + side * 4 - 2.6f, 14, 5.2f, 4.4f}, 1.6f), {16 + side * 4, 16.2f}, side * 18),
            Rgb(0x8C1712));
    brush.Flat(Polygon({{14.8f, 10.6f}, {17.2f, 10.6f}, {16, 13.2f}}), Ink);
    for (float x : {13.2f, 16.0f, 18.8f}) brush.Flat(Line({x, 5.6f}, {x, 8.4f}, 0.9f), Ink);
}

void Citizen(IconBrush& brush) { Bust(brush, {16, 15}, 1.36f, Rgb(0x4F7FB5)); }

void Crown(IconBrush& brush) {
    brush.Solid(Polygon({{4, 24}, {10.4f, 17}, {16, 27}, {21.6f, 17}, {28, 24}, {25.4f, 8}, {6.6f, 8}}), Gold,
                2.4f);
    brush.Solid(Box({6.2f, 5.4f, 19.6f, 4.4f}, 1), Bronze, 1.4f);
    // Comparing floats for equality holds here because 16 comes unchanged from the list.
    for (float x : {10.0f, 16.0f, 22.0f}) brush.Flat(Disc({x, 7.6f}, 1.3f), x == 16 ? Red : Blue);
}

/// A chest, for what a monster may leave.
void Drops(IconBrush& brush) {
    brush.Solid(Both(Shared(Disc({16, 15.4f}, 12), Box({4, 16, 24, 12})), Box({4, 14, 24, 4})), Wood, 3);
    // The body covers the lid's lower part up to y 16.4, which becomes the seam; the lock, from
    // 11.4 to 18, must come later to lie across it.
    brush.Solid(Box({4, 5, 24, 11.4f}, 1), Toned(Wood, -0.12f), 1.8f);
    for (float x : {7.6f, 24.4f}) brush.Flat(Bar({x, 5.6f}, {x, 23.4f}, 1.8f), Gold);
    brush.Solid(Box({13.4f, 11.4f, 5.2f, 6.6f}, 1.2f), Gold, 1.4f);
}

void Seed(IconBrush& brush) {
    brush.Solid(Curve({{16, 4}, {15, 10}, {16, 17}}, 2.2f, 1.8f), Rgb(0x6E8F3A), 0.9f);
    // A leaf is what two discs of equal radius share. Their centres lie about 12.2 apart, so it is
    // 18.8 - 12.2 = 6.6 thick, and side mirrors it around x 16.
    auto leaf = [](float side) {
        return Shared(Disc({16 + side * 2, 24.6f}, 9.4f), Disc({16 + side * 9.6f, 15}, 9.4f));
    };
    brush.Solid(leaf(-1), Green, 2.4f);
    brush.Solid(leaf(1), Toned(Green, 0.15f), 2.4f);
}

// Keys must be distinct, since a map keeps one entry for each. The table is built during start-up,
// so another file's static initialisers must not rely on PaintSign.
const std::map<std::string, std::function<void(IconBrush&)>> signs = {
    {"menu", Menu},       {"store", Store},       {"achievements", Achievements},
    {"quests", Quests},   {"clan", Clan},         {"help", Help},
    {"town", Town},       {"bag", Bag},           {"character", Character},
    {"skills", Skills},   {"merchant", Merchant}, {"party", Party},
    {"sit", Sit},         {"settings", Settings}, {"mail", Mail},
    {"mail-on", MailOn},  {"report", Report},     {"minimap", Minimap},
    {"macro", Macro},     {"commands", Commands}, {"trade", Trade},
    {"chat", Chat},       {"exit", Exit},         {"seed", Seed},
    {"monster", Monster}, {"citizen", Citizen},   {"crown", Crown},
    {"drops", Drops},
};

}  // namespace

// The name must match a key exactly, case included. It is checked before a brush is made, so an
// unknown one costs no painting.
Painting PaintSign(const std::string& name, int pixels) {
    auto sign = signs.find(name);
    if (sign == signs.end()) throw DataError("there is no sign named \"" + name + "\"");
    IconBrush brush(pixels);
    sign->second(brush);
    return brush.Picture();
}

}  // namespace ZoMobile::Tools
