/*
 * Draws item icons from code, one function per kind of item. PaintItemIcon looks the name up in a
 * table, turns the colour strings into colours and lets the function found there paint on a fresh
 * IconBrush, whose picture it returns. The functions share one signature, which the table needs,
 * and take a main and a second colour; fixed colours such as Gold are added where wanted. Within a
 * function the order of strokes is the depth order: what comes later hides the ends and joints of
 * what came before. Long weapons are described upright and turned by Slanted.
 */
#include <map>

#include "tools/drawing/icon_brush.h"
#include "tools/drawing/icons.h"

namespace ZoMobile::Tools {

namespace {

// The middle of the sheet of 32 units. Turning about it lets upright weapons run beyond 0 and 32:
// a tip at y 37 lies 21 units up and lands near (30.8, 30.8), still on the sheet.
constexpr Vec2 Middle{16, 16};
constexpr Color Gold = Rgb(0xD9AE3C), Leather = Rgb(0x6B4428), Wood = Rgb(0x8A5F38), Steel = Rgb(0xC3CBD6);

/// Weapons are drawn upright and lie from the lower left to the upper right.
Shape Slanted(Shape shape) { return Turned(std::move(shape), Middle, -45); }

// Here from is the pommel end and to the end at the blade. The jewel comes second, so it covers
// the round end of the leather.
void Grip(IconBrush& brush, float from, float to, const Color& jewel) {
    brush.Solid(Slanted(Taper({16, from}, {16, to}, 2.6f, 2.2f)), Leather, 1.4f);
    brush.Solid(Slanted(Disc({16, from - 0.6f}, 2)), jewel, 2);
}

// The outline must begin with a corner at the base of the blade, because the groove takes its
// height from the first point. For the greatsword that is y 7, so a groove of 21 runs from 8 to 28
// and stops well short of the tip at 37.
void Blade(IconBrush& brush, const std::vector<Vec2>& outline, float groove, const Color& metal) {
    brush.Solid(Slanted(Polygon(outline)), metal, 2.4f);
    brush.Flat(Slanted(Line({16, outline.front().y + 1}, {16, outline.front().y + groove}, 0.9f)),
               Toned(metal, -0.35f));
}

void Greatsword(IconBrush& brush, const Color& metal, const Color& jewel) {
    Blade(brush, {{12.4f, 7}, {12, 30}, {16, 37}, {20, 30}, {19.6f, 7}}, 21, metal);
    Grip(brush, -2, 5, jewel);
    // The guard goes on after blade and grip to hide their joint: it spans y 6.1 to 9.1, while the
    // blade starts at 7 and the leather ends at about 6.1.
    brush.Solid(Slanted(Taper({8.5f, 7.6f}, {23.5f, 7.6f}, 3, 3)), Gold, 1.6f);
    brush.Solid(Slanted(Disc({16, 7.6f}, 2.2f)), jewel, 2);
}

void Sword(IconBrush& brush, const Color& metal, const Color& jewel) {
    Blade(brush, {{13.8f, 9}, {13.8f, 30}, {16, 35.5f}, {18.2f, 30}, {18.2f, 9}}, 18, metal);
    Grip(brush, 0.5f, 7, jewel);
    // The outer points lie higher than the inner ones, so the guard bends towards the tip.
    brush.Solid(Slanted(Curve({{9.5f, 11}, {12.5f, 8.6f}, {19.5f, 8.6f}, {22.5f, 11}}, 2.4f, 2.4f)), Gold,
                1.4f);
}

void Dagger(IconBrush& brush, const Color& metal, const Color& jewel) {
    // The tip lies at x 20.6 instead of on the axis, which makes the blade look curved. It is
    // therefore drawn without Blade, whose groove is a straight line at x 16; the groove below
    // follows the bend.
    brush.Solid(
        Slanted(Polygon({{11.4f, 14}, {11, 20}, {13.6f, 26.6f}, {20.6f, 33.4f}, {21.4f, 24}, {20.6f, 14}})),
        metal, 3);
    brush.Flat(Slanted(Curve({{16, 15}, {16.2f, 21}, {18.4f, 28}}, 1.2f, 0.6f)), Toned(metal, -0.35f));
    brush.Solid(Slanted(Taper({16, 2}, {16, 11}, 3.8f, 3)), Leather, 1.8f);
    for (float y : {4.4f, 7.4f})
        brush.Flat(Slanted(Line({14.4f, y}, {17.6f, y + 1}, 0.9f)), Toned(Leather, -0.4f));
    brush.Solid(Slanted(Disc({16, 1}, 2.8f)), jewel, 2.6f);
    brush.Solid(Slanted(Curve({{8.4f, 14.8f}, {12, 12.6f}, {20, 12.6f}, {23.6f, 14.8f}}, 3, 3)), Gold, 1.6f);
}

void Bow(IconBrush& brush, const Color& wood, const Color& wrap) {
    const std::vector<Vec2> limb{{6, 28.5f}, {9, 26.5f}, {19, 25}, {24.5f, 19}, {25.5f, 9.5f}, {28.5f, 6}};
    // The bow is laid out on the diagonal already and needs no Slanted. The string is drawn twice,
    // 2.1 wide in dark and 0.9 in light, which leaves a dark line of 0.6 on either side. The dark
    // colour equals Ink in icon_brush.cpp, which is local to that file, so the two have to be
    // changed together.
    brush.Flat(Line({6.4f, 27.6f}, {27.6f, 6.4f}, 2.1f), Rgb(0x0A0C12));
    brush.Flat(Line({6.4f, 27.6f}, {27.6f, 6.4f}, 0.9f), Rgb(0xF1EBDD));
    // Painted over the string, so that its ends vanish under the limb.
    brush.Solid(Curve(limb, 3.2f, 3.2f), wood, 1.8f);
    brush.Solid(Taper({19.6f, 24.4f}, {24, 19.8f}, 4.6f, 4.6f), wrap, 2.2f);
    // An arrow on the string, so that it is a weapon and no branch.
    brush.Solid(Taper({8, 8}, {25.2f, 25.2f}, 1.4f, 1.4f), Toned(wood, 0.35f), 1);
    brush.Solid(Polygon({{29.5f, 29.5f}, {23, 27.2f}, {27.2f, 23}}), Steel, 1.6f);
    // Both joins the two feathers into one shape, so a single dark line runs around the pair and
    // none between them.
    brush.Solid(Both(Taper({7, 7}, {10, 11.6f}, 2, 1), Taper({7, 7}, {11.6f, 10}, 2, 1)), wrap, 1);
}

void Staff(IconBrush& brush, const Color& wood, const Color& stone) {
    // The glow comes first; later it would lie like a veil over the wood and the stone.
    brush.Glow(Slanted(Disc({16, 27}, 3)), Color(Vec3(stone), 0.75f), 7);
    brush.Solid(Slanted(Curve({{16, -4}, {15.3f, 8}, {16.5f, 16}, {16, 22}}, 2.4f, 3.2f)), wood, 1.6f);
    brush.Solid(Slanted(Taper({14.2f, 14}, {18, 14}, 2.6f, 2.6f)), Gold, 1.3f);
    // With round 4.4 on a radius of 4.2 the shading reaches the middle, so the stone looks like a
    // ball and not like a flat disc with a bevel.
    brush.Solid(Slanted(Disc({16, 27.4f}, 4.2f)), stone, 4.4f);
    brush.Flat(Slanted(Disc({15.2f, 29}, 1.3f)), Rgb(0xFFFFFF, 0.85f));
    // The prongs follow the stone so that they seem to hold it. Side mirrors them about the axis
    // at x 16.
    for (float side : {-1.0f, 1.0f})
        brush.Solid(Slanted(Curve(
                        {{16, 21}, {16 + side * 5.2f, 23.5f}, {16 + side * 5.6f, 28}, {16 + side * 3.4f, 32}},
                        2.8f, 1)),
                    wood, 1.3f);
}

void Mace(IconBrush& brush, const Color& metal, const Color& jewel) {
    brush.Solid(Slanted(Taper({16, -1}, {16, 23}, 2.8f, 2.6f)), Wood, 1.5f);
    brush.Solid(Slanted(Disc({16, -1.2f}, 2.1f)), jewel, 2);
    brush.Solid(Slanted(Taper({13.8f, 6}, {18.2f, 6}, 2.4f, 2.4f)), Gold, 1.2f);
    // Eight points stand 45 degrees apart; turning by half of that puts a notch instead of a point
    // on the line of the shaft.
    brush.Solid(Slanted(Star({16, 26}, 8, 7.8f, 5, 22.5f)), metal, 2.2f);
    brush.Solid(Slanted(Disc({16, 26}, 4.2f)), Toned(metal, 0.1f), 4);
    brush.Solid(Slanted(Disc({16, 26}, 1.7f)), jewel, 1.7f);
}

void Shield(IconBrush& brush, const Color& field, const Color& emblem) {
    const std::vector<Vec2> rim{{5, 27.5f},    {16, 30},   {27, 27.5f},  {26.6f, 15},
                                {22.5f, 7.5f}, {16, 2.2f}, {9.5f, 7.5f}, {5.4f, 15}};
    Shape outer = Polygon(rim);
    // The whole shield is first filled with the emblem colour, of which only the border survives
    // the next stroke.
    brush.Solid(outer, emblem, 2.2f);
    // Adding to the distance shrinks the shape by 2.8 units. The dark outline of the field takes
    // 1.1 of that, so a border of about 1.7 stays visible. The shape is captured by value and thus
    // copied into the new one.
    brush.Solid([=](Vec2 p) { return outer(p) + 2.8f; }, field, 4);
    brush.Solid(Star({16, 17.5f}, 4, 7.4f, 2.6f), emblem, 1.6f);
}

// ---- Armour

void Top(IconBrush& brush, const Color& main, const Color& second) {
    brush.Solid(Polygon({{9, 27},
                         {12.8f, 28},
                         {16, 25.2f},
                         {19.2f, 28},
                         {23, 27},
                         {24.6f, 18},
                         {22.4f, 10},
                         {23, 4},
                         {9, 4},
                         {9.6f, 10},
                         {7.4f, 18}}),
                main, 3);
    brush.Flat(Line({16, 23.5f}, {16, 6}, 1), Toned(main, -0.45f));
    brush.Flat(Curve({{9.6f, 15}, {13, 13}, {16, 15}, {19, 13}, {22.4f, 15}}, 1, 1), Toned(main, -0.45f));
    brush.Solid(Taper({9.6f, 7.6f}, {22.4f, 7.6f}, 2.8f, 2.8f), second, 1.4f);
    brush.Solid(Disc({16, 7.6f}, 1.9f), Gold, 1.8f);
    // Two plates per shoulder, the upper one second so that it overlaps the lower. The boxes are
    // turned about their own middles, for example 18.6 + 6 / 2 = 21.6, and side changes the sign
    // of the angle, so the outer ends droop on both sides.
    for (float side : {-1.0f, 1.0f}) {
        brush.Solid(
            Turned(Box({16 + side * 9 - 4.4f, 18.6f, 8.8f, 6}, 2.8f), {16 + side * 9, 21.6f}, side * -24),
            second, 2.6f);
        brush.Solid(
            Turned(Box({16 + side * 8.4f - 4, 22.2f, 8, 5}, 2.4f), {16 + side * 8.4f, 24.7f}, side * -18),
            main, 2.4f);
    }
}

void Legs(IconBrush& brush, const Color& main, const Color& second) {
    // The corners at y 17 form the gap between the legs; it is part of one outline, so the dark
    // line follows it up.
    brush.Solid(Polygon({{8, 27},
                         {24, 27},
                         {25.4f, 14},
                         {24, 3},
                         {18, 3},
                         {16.6f, 17},
                         {15.4f, 17},
                         {14, 3},
                         {8, 3},
                         {6.6f, 14}}),
                main, 3);
    for (float x : {10.6f, 21.4f}) brush.Solid(Star({x, 12}, 4, 3.8f, 2.3f), second, 1.8f);
    brush.Solid(Taper({8.6f, 26.2f}, {23.4f, 26.2f}, 3.4f, 3.4f), second, 1.6f);
    brush.Solid(Box({13.8f, 24, 4.4f, 4.4f}, 0.8f), Gold, 1.4f);
}

void Helmet(IconBrush& brush, const Color& main, const Color& second) {
    // The plume is painted before the dome, which then covers its lower edge.
    brush.Solid(Curve({{7, 25}, {12, 30}, {20, 29.4f}, {25.4f, 22}}, 3.6f, 1.6f), second, 1.7f);
    // The disc is cut off below y 14 and the face part starts at 16. The overlap of two units lets
    // them merge into one shape without a line between them.
    Shape dome = Both(
        Shared(Disc({16, 16}, 10.6f), Box({0, 14, 32, 18})),
        Polygon({{5.4f, 16}, {26.6f, 16}, {25.4f, 5}, {19.6f, 2.6f}, {16, 6}, {12.4f, 2.6f}, {6.6f, 5}}));
    brush.Solid(dome, main, 3.6f);
    brush.Flat(Polygon({{8.6f, 17}, {14.6f, 15}, {14.4f, 12.2f}, {9.4f, 13.4f}}), Rgb(0x0A0C12));
    brush.Flat(Polygon({{23.4f, 17}, {17.4f, 15}, {17.6f, 12.2f}, {22.6f, 13.4f}}), Rgb(0x0A0C12));
    // Comes after the eye slits, as its upper end is wide enough to reach their inner corners.
    brush.Solid(Taper({16, 25.6f}, {16, 10}, 3, 1.8f), Gold, 1.4f);
}

void Gloves(IconBrush& brush, const Color& main, const Color& second) {
    auto turned = [](Shape shape) { return Turned(std::move(shape), Middle, -14); };
    for (int finger = 0; finger < 4; ++finger) {
        // The fingers stand at x 10.4, 14.1, 17.8 and 21.5; the two outer ones end lower than the
        // two in the middle.
        const float x = 10.4f + 3.7f * float(finger), top = finger == 0 ? 25.4f : finger == 3 ? 25 : 27.6f;
        brush.Solid(turned(Taper({x, 17}, {x, top}, 3.4f, 3)), main, 1.7f);
    }
    brush.Solid(turned(Curve({{21, 12}, {25.4f, 15}, {27, 19.6f}}, 4.2f, 3)), main, 1.8f);
    // The palm reaches up to y 19.4 and the fingers start at 17, so it hides their round lower
    // ends, and the root of the thumb with them. The cuff and the gold band then cover the palm's
    // lower edge in the same way.
    brush.Solid(turned(Box({8.4f, 9.4f, 15.2f, 10}, 3)), main, 3);
    brush.Solid(turned(Polygon({{7.4f, 10.6f}, {24.6f, 10.6f}, {27, 2.6f}, {5, 2.6f}})), second, 2.4f);
    brush.Solid(turned(Taper({8.4f, 10.8f}, {23.6f, 10.8f}, 2, 2)), Gold, 1.1f);
}

void Boots(IconBrush& brush, const Color& main, const Color& second) {
    auto boot = [&](Vec2 at) {
        // Takes the corners by value, so it can shift its own copy before making the polygon.
        auto moved = [=](std::vector<Vec2> corners) {
            for (Vec2& corner : corners) corner += at;
            return Polygon(std::move(corners));
        };
        brush.Solid(
            moved({{6, 27}, {14.6f, 27}, {14.2f, 13.6f}, {22, 10.4f}, {23.6f, 6}, {6.4f, 6}, {6.8f, 14}}),
            main, 3);
        brush.Solid(Taper(at + Vec2(7, 5.4f), at + Vec2(23, 5.4f), 2.6f, 2.6f), Toned(Leather, -0.3f), 1.2f);
        brush.Solid(Taper(at + Vec2(6.4f, 25.6f), at + Vec2(14.4f, 25.6f), 3.6f, 3.6f), second, 1.7f);
        brush.Solid(Taper(at + Vec2(8, 15.4f), at + Vec2(13.6f, 15.4f), 1.8f, 1.8f), Gold, 1);
    };
    // The rear boot first, then the front one, 6 units to the left and 2.4 lower, so that it
    // overlaps the first.
    boot({5, 1.4f});
    boot({-1, -1});
}

// ---- Jewellery

void Band(IconBrush& brush, const Color& metal, const Color& stone) {
    brush.Solid(Ring(Disc({16, 12.6f}, 8.4f), 3.4f), metal, 1.7f);
    // The setting covers the top of the band, whose circle reaches y 12.6 + 8.4 = 21, and the
    // stone then covers the middle of the setting.
    brush.Solid(Star({16, 23}, 4, 6.6f, 4.8f), metal, 2);
    brush.Solid(Disc({16, 23}, 3.9f), stone, 3.8f);
    brush.Flat(Disc({14.8f, 24.4f}, 1), Rgb(0xFFFFFF, 0.85f));
}

void Earring(IconBrush& brush, const Color& metal, const Color& stone) {
    brush.Solid(Curve({{10.6f, 23.4f}, {12, 28.4f}, {17.6f, 28}, {16, 19}}, 1.6f, 2), metal, 1);
    // At y 11.4 the disc is about 5.1 wide to either side and the triangle 5, so the sides run on
    // smoothly into a drop.
    brush.Solid(Both(Disc({16, 8.6f}, 5.8f), Polygon({{11, 11.4f}, {21, 11.4f}, {16, 19.4f}})), stone, 4.4f);
    // The bead hides both the tip of the drop at 19.4 and the end of the hook at 19.
    brush.Solid(Disc({16, 18.6f}, 2.4f), metal, 2);
    brush.Flat(Disc({14, 10}, 1.1f), Rgb(0xFFFFFF, 0.85f));
}

void Pendant(IconBrush& brush, const Color& metal, const Color& stone) {
    for (float side : {-1.0f, 1.0f})
        brush.Solid(Curve({{16 + side * 7, 29}, {16 + side * 10, 23}, {16 + side * 2, 15}}, 1.6f, 1.6f),
                    metal, 1);
    brush.Solid(Star({16, 10}, 4, 8.4f, 5.6f), metal, 2);
    brush.Solid(Disc({16, 10}, 3.8f), stone, 3.6f);
}

void Belt(IconBrush& brush, const Color& leather, const Color& metal) {
    brush.Solid(Curve({{3.6f, 20}, {9, 15}, {23, 15}, {28.4f, 20}}, 6.6f, 6.6f), leather, 2.2f);
    // Ring turns the box into a frame, so the leather shows through the buckle; the pin is laid
    // across it last.
    brush.Solid(Ring(Box({11.4f, 10.6f, 9.2f, 9.6f}, 1.6f), 2.2f), metal, 1.2f);
    brush.Solid(Line({15.4f, 15.4f}, {22, 15.4f}, 1.6f), metal, 1);
}

// ---- Things to use

void Scroll(IconBrush& brush, const Color& paper, const Color& seal) {
    brush.Solid(Box({7.4f, 6, 17.2f, 20}), paper, 1.6f);
    for (float y : {21.4f, 18.4f}) brush.Flat(Line({10.6f, y}, {21.4f, y}, 1), Toned(paper, -0.5f));
    // The rolls sit on the two ends of the sheet, at y 6 and 26, and must follow it to cover its
    // edges.
    for (float y : {5.6f, 26.4f})
        brush.Solid(Taper({6.6f, y}, {25.4f, y}, 4.4f, 4.4f), Toned(paper, -0.15f), 2.2f);
    brush.Solid(Star({16, 12.6f}, 8, 4.4f, 3.4f), seal, 2.4f);
}

void Key(IconBrush& brush, const Color& metal, const Color& stone) {
    brush.Solid(
        Slanted(Both(Line({16, 19}, {16, 0}, 3), Both(Box({16, 0, 6.4f, 2.6f}), Box({16, 4.8f, 5, 2.6f})))),
        metal, 1.5f);
    brush.Solid(Slanted(Disc({16, 25}, 7)), metal, 2);
    brush.Solid(Slanted(Disc({16, 25}, 3.6f)), stone, 3.4f);
}

void Pouch(IconBrush& brush, const Color& cloth, const Color& cord) {
    brush.Solid(Polygon({{13, 21}, {19, 21}, {23, 28.6f}, {16, 27}, {9, 28.6f}}), Toned(cloth, 0.15f), 2);
    brush.Solid(Both(Disc({16, 12.4f}, 10), Box({6.4f, 2.6f, 19.2f, 9}, 4)), cloth, 5);
    // The cord hides the neck, where the gathered cloth starts at y 21 and the round body ends at
    // 22.4.
    brush.Solid(Taper({12, 22}, {20, 22}, 2.4f, 2.4f), cord, 1.2f);
    brush.Solid(Star({16, 11}, 4, 4.6f, 1.8f), cord, 1.2f);
}

void Chest(IconBrush& brush, const Color& wood, const Color& metal) {
    brush.Solid(Box({3.6f, 14, 24.8f, 12}, 5), Toned(wood, 0.12f), 3);
    // The body reaches up to 17 while the lid starts at 14; the overlap hides most of the lid's
    // lower rounding, so it looks domed only at the top.
    brush.Solid(Box({3.6f, 5, 24.8f, 12}, 1), wood, 2);
    for (float x : {8.4f, 23.6f}) brush.Solid(Line({x, 6.2f}, {x, 24.6f}, 2.4f), metal, 1.2f);
    brush.Solid(Box({13.2f, 12.6f, 5.6f, 7}, 1.2f), metal, 1.6f);
    brush.Flat(Disc({16, 15.8f}, 1.1f), Rgb(0x0A0C12));
}

void Fang(IconBrush& brush, const Color& bone, const Color& root) {
    // The width falls from 10 to 1 along the curve, which makes the point. The second colour then
    // caps the blunt upper end.
    brush.Solid(Curve({{11, 24}, {18, 19}, {21, 11}, {18.6f, 3}}, 10, 1), bone, 4);
    brush.Solid(Taper({7.4f, 21}, {13.6f, 28}, 4, 4), root, 2);
}

void Wing(IconBrush& brush, const Color& feathers, const Color& tips) {
    constexpr Vec2 Wrist{11, 24};
    for (Vec2 tip : {Vec2(8, 4), Vec2(16, 5), Vec2(23, 10), Vec2(28, 17), Vec2(29, 26)}) {
        // The full feather is laid in the tip colour and then covered for 70 percent of its
        // length, so that colour stays at the end and as a thin edge. For the tip (29, 26) the
        // cover ends at (23.6, 25.4).
        brush.Solid(Taper(Wrist, tip, 6, 2.4f), tips, 1);
        brush.Flat(Taper(Wrist, glm::mix(Wrist, tip, 0.7f), 5.6f, 3), feathers);
    }
    // The arm of the wing passes through Wrist, where the five feathers begin, and hides their
    // starts.
    brush.Solid(Curve({{4, 12}, {6, 21}, Wrist, {17, 27}}, 4, 3), feathers, 2);
}

void Fairy(IconBrush& brush, const Color& dress, const Color& wings) {
    for (float side : {-1.0f, 1.0f})
        brush.Solid(
            Both(Taper({16, 17}, {16 + 9 * side, 23}, 2, 9), Taper({16, 16}, {16 + 7 * side, 10}, 2, 6)),
            wings, 2);
    brush.Solid(Taper({16, 19}, {16, 8}, 3, 6), dress, 2);
    brush.Solid(Disc({16, 23}, 3), Rgb(0xFFE0C4), 2);
}

void SunSign(IconBrush& brush, const Color& light, const Color&) {
    // Cutting the disc out leaves the ground clear in the middle, unlike painting a second disc on
    // top. The second colour has no use here.
    brush.Solid(Without(Star({16, 16}, 12, 14, 9.5f), Disc({16, 16}, 6.5f)), light, 1.5f);
}

void Glass(IconBrush& brush, const Shape& body, const Color& liquid, float level) {
    brush.Solid(body, Rgb(0xB7C9D6), 1.6f);
    // The larger of two distances is the overlap of two shapes: the body shrunk by 1.3 for the
    // thickness of the glass, and everything below level.
    Shape inside = [=](Vec2 p) { return std::max(body(p) + 1.3f, p.y - level); };
    // Lightest at the surface, with tone 0.1, and darker with depth: 10 units down it is -0.25.
    brush.Fill(inside, [&](Vec2 p) { return Toned(liquid, (p.y - level) * 0.035f + 0.1f); });
    // A bright strip just under the surface. Sharing it with the liquid trims it to the walls,
    // whatever the form of the body.
    brush.Flat(Shared(inside, Box({0, level - 1.2f, 32, 1.2f})), Toned(liquid, 0.45f));
}

void Potion(IconBrush& brush, const Color& liquid, const Color&) {
    // The cork goes in before the glass, so the neck, which ends at 25.4, covers its lower end.
    brush.Solid(Taper({16, 25}, {16, 28.6f}, 5, 5.4f), Leather, 2);
    Glass(brush, Both(Disc({16, 11.6f}, 9.6f), Box({13, 18, 6, 7.4f}, 1)), liquid, 14.6f);
    brush.Solid(Taper({12.4f, 24}, {19.6f, 24}, 2, 2), Gold, 1);
    // Reflections must come after Glass, or the body would paint over them.
    brush.Flat(Curve({{9.6f, 10}, {10, 14.4f}, {12.4f, 17}}, 1.4f, 1), Rgb(0xFFFFFF, 0.75f));
    brush.Flat(Disc({19.4f, 8.4f}, 1.2f), Toned(liquid, 0.5f));
    brush.Flat(Disc({16.4f, 11}, 0.8f), Toned(liquid, 0.5f));
}

void Flask(IconBrush& brush, const Color& liquid, const Color&) {
    for (float side : {-1.0f, 1.0f})
        brush.Solid(Curve({{16 + side * 4, 23}, {16 + side * 10.4f, 22}, {16 + side * 10, 15}}, 2, 2), Gold,
                    1);
    brush.Solid(Star({16, 28.4f}, 4, 3.4f, 2.2f), liquid, 2);
    Glass(brush,
          Both(Polygon({{6.6f, 3},
                        {25.4f, 3},
                        {26.4f, 9},
                        {19.4f, 19},
                        {19.4f, 25},
                        {12.6f, 25},
                        {12.6f, 19},
                        {5.6f, 9}}),
               Box({6, 2.4f, 20, 4}, 2)),
          liquid, 16.4f);
    brush.Solid(Taper({11.8f, 24}, {20.2f, 24}, 2.6f, 2.6f), Gold, 1.2f);
    brush.Solid(Star({16, 9}, 4, 4, 1.6f), Gold, 1.2f);
    brush.Flat(Line({9, 8.4f}, {12.4f, 13.6f}, 1.2f), Rgb(0xFFFFFF, 0.7f));
}

void Arrows(IconBrush& brush, const Color& wood, const Color& feather) {
    // The middle arrow is last in the list, so it lies over the outer two. The comparison with 16
    // is exact, since a float holds that number without rounding; it lifts this arrow by 2 units.
    for (float x : {10.4f, 21.6f, 16.0f}) {
        const float up = x == 16 ? 2 : 0;
        brush.Solid(Slanted(Taper({x, 1 + up}, {x, 26 + up}, 1.7f, 1.7f)), wood, 1);
        brush.Solid(Slanted(Polygon({{x, 33 + up}, {x - 3, 25.6f + up}, {x, 27 + up}, {x + 3, 25.6f + up}})),
                    Steel, 1.6f);
        for (float side : {-1.0f, 1.0f})
            brush.Solid(
                Slanted(Polygon(
                    {{x, 8 + up}, {x + side * 2.6f, 5.4f + up}, {x + side * 2.6f, -1 + up}, {x, 1.6f + up}})),
                feather, 1.2f);
    }
    // The strap lies over the three shafts and ties them into a bundle.
    brush.Solid(Slanted(Taper({9.4f, 15}, {22.6f, 15}, 3.2f, 3.2f)), Leather, 1.6f);
}

void Gem(IconBrush& brush, const Color& stone, const Color&) {
    brush.Glow(Disc({16, 16}, 8), Color(Vec3(stone), 0.55f), 8);
    const Vec2 top{16, 29}, bottom{16, 3}, left{7.4f, 19}, right{24.6f, 19}, inner{13, 16.4f},
        other{19.4f, 17};
    // One outline for the whole stone, then flat facets without lines of their own. The six
    // triangles must cover the outline's area completely, or the dark ground would show in the
    // gaps. They share the points inner and other, so moving one of these keeps the cover closed.
    brush.Outline(Polygon({top, right, bottom, left}));
    // Tones follow a light from the upper left: bright on this side, darkest at the lower right.
    brush.Flat(Polygon({top, left, inner}), Toned(stone, 0.35f));
    brush.Flat(Polygon({top, inner, other}), Toned(stone, 0.65f));
    brush.Flat(Polygon({top, other, right}), Toned(stone, 0.1f));
    brush.Flat(Polygon({left, bottom, inner}), Toned(stone, -0.1f));
    brush.Flat(Polygon({inner, bottom, other}), Toned(stone, 0.15f));
    brush.Flat(Polygon({other, bottom, right}), Toned(stone, -0.4f));
}

void Coins(IconBrush& brush, const Color& metal, const Color&) {
    auto coin = [&](Vec2 at) {
        auto flat = [=](float radius) {
            // Stretching y by 1.75 before measuring flattens the disc: radius 7.6 becomes about
            // 4.3 in height. It also overstates distances up and down, and the factor 0.75 is a
            // middle way between 1 across and 0.57 upwards.
            return [=](Vec2 p) { return Disc({0, 0}, radius)((p - at) * Vec2(1, 1.75f)) * 0.75f; };
        };
        // The coin joined with a copy 2.2 units lower gives the thick edge; the face is then laid
        // on top.
        brush.Solid(Both(flat(7.6f), [=](Vec2 p) { return flat(7.6f)(p + Vec2(0, 2.2f)); }),
                    Toned(metal, -0.25f), 1.2f);
        brush.Solid(flat(7.4f), metal, 1.4f);
        brush.Flat(Ring(flat(4.8f), 0.9f), Toned(metal, -0.3f));
    };
    // Stacks grow upwards in steps of 3.4, so a coin covers the one below except for its edge. The
    // last coin tops the right stack, moved 1.8 to the left.
    for (float y : {6.4f, 9.8f}) coin({22.4f, y});
    for (float y : {6.0f, 9.4f, 12.8f, 16.2f, 19.6f}) coin({10, y});
    coin({20.6f, 13.2f});
}

}  // namespace

Painting PaintItemIcon(const std::string& name, const std::vector<std::string>& colors, int pixels) {
    using Brush = void (*)(IconBrush&, const Color&, const Color&);
    // Built on the first call and kept. The keys are the names callers pass and differ from some
    // function names: ring leads to Band and sign to SunSign.
    static const std::map<std::string, Brush> brushes = {{"greatsword", Greatsword},
                                                         {"sword", Sword},
                                                         {"dagger", Dagger},
                                                         {"bow", Bow},
                                                         {"staff", Staff},
                                                         {"mace", Mace},
                                                         {"shield", Shield},
                                                         {"top", Top},
                                                         {"legs", Legs},
                                                         {"helmet", Helmet},
                                                         {"gloves", Gloves},
                                                         {"boots", Boots},
                                                         {"potion", Potion},
                                                         {"flask", Flask},
                                                         {"arrows", Arrows},
                                                         {"gem", Gem},
                                                         {"coins", Coins},
                                                         {"ring", Band},
                                                         {"earring", Earring},
                                                         {"pendant", Pendant},
                                                         {"belt", Belt},
                                                         {"scroll", Scroll},
                                                         {"key", Key},
                                                         {"pouch", Pouch},
                                                         {"chest", Chest},
                                                         {"wing", Wing},
                                                         {"fairy", Fairy},
                                                         {"sign", SunSign},
                                                         {"fang", Fang}};
    auto found = brushes.find(name);
    // Checked before front and back are used, as these need at least one colour.
    if (found == brushes.end() || colors.empty()) throw DataError("no icon " + name);
    IconBrush brush(pixels);
    // A single colour serves as both main and second; with more than two, those in between are
    // ignored. Malformed colours throw from HexColor.
    found->second(brush, HexColor(colors.front()), HexColor(colors.back()));
    return brush.Picture();
}

}  // namespace ZoMobile::Tools
