/*
 * Paints the parts of a window's skin by name, as layers of shapes and colours laid one over
 * another. PaintSkin looks the name up in a table of brushes and hands the brush a Sheet, which
 * turns the brush's units into the pixels of the picture. Shapes are functions that give a point's
 * distance to an edge, positive outside, and colours can be functions of the point as well. Names
 * with the prefix for signs go to PaintSign and need no entry in the table. What a layer covers
 * depends on its place in the order, so shadows and outlines are painted before the bodies above
 * them.
 */
#include "tools/drawing/skin.h"

#include <algorithm>
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <map>

#include "base/errors.h"
#include "base/numbers.h"
#include "tools/drawing/signs.h"
#include "ui/farholt_theme.h"

namespace ZoMobile::Tools {

namespace {

using Theme = FarholtTheme;

constexpr Color Slate = Rgb(0x2B3340), SlateDeep = Rgb(0x171B23), Ink = Rgb(0x05060A);
constexpr Color Bronze = Rgb(0x8C6F2E), Clear{0};

// The share is clamped, so a point beyond the range of a gradient gets the end colour and not one
// past it.
Color Mixed(const Color& a, const Color& b, float share) { return glm::mix(a, b, Clamp01(share)); }
Color Faded(Color color, float alpha) {
    // Multiplies rather than sets, so a colour that is already faded stays in proportion: 0.9
    // faded by 0.8 is 0.72.
    color.a *= alpha;
    return color;
}
/// Darker below 1; above it nearer to white, which keeps gold from turning yellow.
Color Lit(const Color& color, float factor) {
    // A factor of 0.7 scales each channel to 70%. A factor of 1.25 goes 0.25 * 0.6 = 15% of the
    // way to white, and 1 changes nothing. The alpha is kept in both cases.
    Vec3 lit = factor < 1 ? Vec3(color) * factor : glm::mix(Vec3(color), Vec3(1), (factor - 1) * 0.6f);
    return {lit, color.a};
}

/// What a brush paints on; in units, y up.
struct Sheet {
    // Borrowed, so the picture has to outlive the sheet.
    Painting& picture;
    float width, height;
    SkinState state;

    static constexpr float Unit = SkinPixels;
    // The rectangle drawn in by the margin on all four sides: with a margin of 2, a sheet of 40 by
    // 20 gives {2, 2, 36, 16}. A margin above half the shorter side makes a size negative.
    Rect All(float margin = 0) const { return {margin, margin, width - 2 * margin, height - 2 * margin}; }
    Vec2 Middle() const { return {width / 2, height / 2}; }

    /// Shapes are given in units.
    void Paint(const Shape& shape, const std::function<Color(Vec2)>& color) {
        // The picture asks in pixels. Pixel (30, 10) becomes the point (15, 5) in units, and the
        // distance found there is scaled back, so that -1.5 units are reported as -3 pixels.
        // Without the last factor, edges would be measured in the wrong scale.
        picture.Paint([&](Vec2 p) { return shape(p / Unit) * Unit; },
                      [&](Vec2 p) { return color(p / Unit); });
    }
    void Paint(const Shape& shape, const Color& color) {
        Paint(shape, [&](Vec2) { return color; });
    }
    // The gradient spans the height of the sheet and not that of the shape. On a sheet 20 units
    // high, a point at y = 5 is a quarter of the way to the top colour, whichever shape it belongs
    // to, so nested layers shade alike.
    void Rising(const Shape& shape, const Color& bottom, const Color& top) {
        Paint(shape, [&, h = height](Vec2 p) { return Mixed(bottom, top, p.y / h); });
    }
};

/// A metal rim around a body that is lit from above.
struct Plate {
    Color bottom, top;
    Color rim;
    float corner = 3;
    bool sunken = false;
};
// Three filled boxes, each one unit further in, leave an outline and a rim one unit wide. The
// corner radius shrinks with them, 4, 3 and 2 for a corner of 3, which keeps the curves parallel.
// A corner below 1 would make the innermost radius negative.
void PaintPlate(Sheet& sheet, const Plate& plate) {
    sheet.Paint(Box(sheet.All(), plate.corner + 1), Faded(Ink, 0.9f));
    sheet.Rising(Box(sheet.All(1), plate.corner), Lit(plate.rim, 0.62f), Lit(plate.rim, 1.1f));
    sheet.Rising(Box(sheet.All(2), plate.corner - 1), plate.bottom, plate.top);
    // A thin light or shadow below the upper rim.
    float top = sheet.height - 2;
    // The uppermost unit of the body, from height - 3 to height - 2, kept 3 units from both sides
    // so that it stays clear of the rim.
    Rect edge{3, top - 1, sheet.width - 6, 1};
    sheet.Paint(Box(edge), plate.sunken ? Faded(Ink, 0.55f) : Color(1, 1, 1, 0.13f));
}

/// Dark or golden in every state of a button.
Plate ButtonPlate(SkinState state, Color bottom, Color top, Color rim) {
    switch (state) {
        case SkinState::Pressed:
            // Bottom and top change places as well as darken: the light then seems to come from
            // below, which makes the plate look pushed in.
            return {Lit(top, 0.7f), Lit(bottom, 0.7f), rim, 3, true};
        case SkinState::Highlighted:
            return {Lit(bottom, 1.25f), Lit(top, 1.25f), Lit(rim, 1.25f)};
        case SkinState::Disabled: {
            // What stands on a golden one is dark, and is read all the same.
            const float share = top.r > 0.5f ? 0.75f : 0.45f;
            auto grey = [&](Color c) {
                return Color(Vec3((c.r + c.g + c.b) / 3 * share + 0.05f), c.a * 0.8f);
            };
            return {grey(bottom), grey(top), grey(rim)};
        }
        default:
            return {bottom, top, rim};
    }
}

// The colour of the sign on an icon, chosen to go with what ButtonPlate does to the plate beneath
// it in the same state.
Color Marked(SkinState state) {
    switch (state) {
        case SkinState::Pressed:
            return Lit(Theme::Gold, 0.75f);
        case SkinState::Highlighted:
            return Lit(Theme::Gold, 1.25f);
        case SkinState::Disabled:
            return Faded(Theme::Muted, 0.5f);
        default:
            return Theme::Gold;
    }
}

// ---- Frames

void Diamond(Sheet& sheet, Vec2 at, float size, const Color& color) {
    sheet.Paint(Polygon({at + Vec2(0, size), at + Vec2(size, 0), at - Vec2(0, size), at - Vec2(size, 0)}),
                color);
}

void Window(Sheet& sheet) {
    // A soft shadow, then dark steel with a gold line that grows stronger at the corners.
    constexpr float Shadow = 6;
    // The body starts 6 units inside the sheet, and the margin around it belongs to the shadow.
    // Whoever places a window has to count that margin in.
    Shape body = Box(sheet.All(Shadow), 4);
    sheet.Paint(Box(sheet.All()), [&](Vec2 p) {
        // Inside the body the distance is negative and is raised to 0, so the shadow has its full
        // strength there. Three units outside, away is 0.5 and the strength 0.5 * 0.25 = 0.125;
        // from 6 units on it is 0.
        float away = std::max(body(p), 0.0f) / Shadow;
        return Faded(Ink, 0.5f * std::pow(Clamp01(1 - away), 2.0f));
    });
    sheet.Paint(body, Ink);
    sheet.Rising(Box(sheet.All(Shadow + 1), 3), Rgb(0x10131A), Rgb(0x1C212B));
    sheet.Rising(Ring(Box(sheet.All(Shadow + 2.5f), 2), 1), Faded(Bronze, 0.75f), Bronze);
    sheet.Paint(Ring(Box(sheet.All(Shadow + 4.5f), 1), 1), Faded(Ink, 0.6f));
    // The same inset as that of the golden ring, so that the arms lie on its corners. They end at
    // 8.5 + 13 = 21.5 units, within the border of 24 that the table gives for this brush. A longer
    // arm needs a larger border, or it is stretched with the sides.
    constexpr float In = Shadow + 2.5f, Arm = 13;
    for (float x : {0.0f, 1.0f})
        for (float y : {0.0f, 1.0f}) {
            // Here x and y merely tell which side is meant, and the vector to points from that
            // corner into the window.
            Vec2 corner{x ? sheet.width - In : In, y ? sheet.height - In : In}, to{x ? -1 : 1, y ? -1 : 1};
            sheet.Paint(Both(Line(corner, corner + Vec2(to.x * Arm, 0), 2),
                             Line(corner, corner + Vec2(0, to.y * Arm), 2)),
                        Theme::PrimaryTop);
            // The dark diamond is one unit larger and painted first, which leaves an outline
            // around the golden one.
            Diamond(sheet, corner, 4.5f, Ink);
            Diamond(sheet, corner, 3.5f, Theme::Gold);
        }
}

void Panel(Sheet& sheet) {
    sheet.Paint(Box(sheet.All(), 3), Faded(Ink, 0.75f));
    sheet.Rising(Box(sheet.All(1), 2), Faded(Rgb(0x1A1F29), 0.9f), Faded(Rgb(0x12151C), 0.9f));
    sheet.Paint(Ring(Box(sheet.All(1.5f), 2), 1), Faded(Bronze, 0.45f));
}

void List(Sheet& sheet) {
    sheet.Paint(Box(sheet.All(), 2), Faded(Ink, 0.62f));
    sheet.Paint(Ring(Box(sheet.All(0.5f), 2), 1), Faded(Bronze, 0.4f));
}

void Field(Sheet& sheet) { PaintPlate(sheet, {Rgb(0x0D1016), Rgb(0x07080C), Faded(Bronze, 0.8f), 2, true}); }

void Tooltip(Sheet& sheet) {
    sheet.Paint(Box(sheet.All(), 3), Faded(Rgb(0x07080C), 0.95f));
    sheet.Rising(Ring(Box(sheet.All(1), 2), 1), Faded(Bronze, 0.6f), Theme::PrimaryTop);
}

// ---- Buttons

void PlainButton(Sheet& sheet) { PaintPlate(sheet, ButtonPlate(sheet.state, SlateDeep, Slate, Bronze)); }
void Primary(Sheet& sheet) {
    PaintPlate(sheet, ButtonPlate(sheet.state, Theme::PrimaryBot, Theme::PrimaryTop, Theme::Gold));
}

void Tab(Sheet& sheet) {
    // A tab that is chosen arrives as Pressed.
    bool chosen = sheet.state == SkinState::Pressed;
    Color top = chosen ? Rgb(0x3A3320) : Slate, bottom = chosen ? Rgb(0x1C212B) : SlateDeep;
    // The chosen tab has colours of its own and is passed as Normal; as Pressed, ButtonPlate would
    // darken them and swap them.
    PaintPlate(sheet,
               ButtonPlate(chosen ? SkinState::Normal : sheet.state, bottom, top, Faded(Bronze, 0.9f)));
    if (chosen) sheet.Paint(Box({4, sheet.height - 4, sheet.width - 8, 2}, 1), Theme::Gold);
}

/// Glows where a tab is only lit, so that it is noticed when it blinks.
void CallingTab(Sheet& sheet) {
    if (sheet.state != SkinState::Highlighted) return Tab(sheet);
    // Normal once more, since these colours are the lit ones already and Highlighted would lighten
    // them a second time.
    PaintPlate(sheet, ButtonPlate(SkinState::Normal, Rgb(0x8A3A0C), Rgb(0xD9762B), Theme::Gold));
}

/// Pale when chosen: the window colours it.
void Channel(Sheet& sheet) {
    const bool chosen = sheet.state == SkinState::Pressed;
    PaintPlate(sheet,
               ButtonPlate(chosen ? SkinState::Normal : sheet.state, chosen ? Rgb(0x4E555F) : SlateDeep,
                           chosen ? Rgb(0x8A929D) : Slate, chosen ? Rgb(0xD5DAE0) : Faded(Bronze, 0.9f)));
}

/// Unseen until it is touched.
void Row(Sheet& sheet) {
    // Normal and Disabled share the last fill, so a disabled row looks like one at rest.
    Color fill = sheet.state == SkinState::Pressed       ? Faded(Theme::Gold, 0.22f)
                 : sheet.state == SkinState::Highlighted ? Faded(Theme::Gold, 0.1f)
                                                         : Faded(Theme::GhostBg, 0.6f);
    sheet.Paint(Box(sheet.All(1), 2), fill);
}

/// A small plate with a sign on it.
template <class Sign>
auto Icon(Sign sign) {
    // Makes a brush out of any function that takes a centre and a size and returns a shape. The
    // sign is copied into the brush, because the brush stays in the table long after this call.
    return [sign](Sheet& sheet) {
        PlainButton(sheet);
        // A fifth of the shorter side: 4 units on a plate of 30 by 20. Signs reach up to about one
        // and a half times this size from the middle, which keeps them inside the rim.
        float size = std::min(sheet.width, sheet.height) * 0.2f;
        // The first pass is one unit lower and dark, as a shadow; the second is at the middle in
        // the colour of the state. A shift.y other than 0 marks the shadow.
        for (Vec2 shift : {Vec2(0, -1), Vec2(0)})
            sheet.Paint(sign(sheet.Middle() + shift, size), shift.y ? Faded(Ink, 0.8f) : Marked(sheet.state));
    };
}
// The size scales the length of the strokes, while their width stays at 2.4 units, so small and
// large crosses look equally bold.
Shape Cross(Vec2 at, float s) {
    return Both(Line(at - Vec2(s), at + Vec2(s), 2.4f), Line(at + Vec2(-s, s), at + Vec2(s, -s), 2.4f));
}
Shape Plus(Vec2 at, float s) {
    return Both(Line(at - Vec2(s * 1.2f, 0), at + Vec2(s * 1.2f, 0), 2.4f),
                Line(at - Vec2(0, s * 1.2f), at + Vec2(0, s * 1.2f), 2.4f));
}
Shape Minus(Vec2 at, float s) { return Line(at - Vec2(s * 1.2f, 0), at + Vec2(s * 1.2f, 0), 2.4f); }
// The direction has to have length 1, as it sets the size too. For {1, 0} and a size of 10 the tip
// is 11 ahead of the centre, and the other two corners are 8 behind it and 12.5 to either side.
auto Arrow(Vec2 to) {
    return [to](Vec2 at, float s) {
        Vec2 side(-to.y, to.x);
        return Polygon(
            {at + to * s * 1.1f, at + (side * 1.25f - to * 0.8f) * s, at - (side * 1.25f + to * 0.8f) * s});
    };
}

Shape Lock(Vec2 at, float s) {
    const Vec2 arch = at + Vec2(0, s * 0.2f);
    // The ring is cut away below the centre, and the box reaches 0.4 sizes above it, so the ends
    // of the arch vanish in the body and leave no gap.
    return Both(Box({at.x - s * 1.2f, at.y - s * 1.4f, s * 2.4f, s * 1.8f}, 1.5f),
                Without(Ring(Disc(arch, s * 0.95f), 2.2f), Box({at.x - 2 * s, at.y - 2 * s, 4 * s, 2 * s})));
}
Shape Funnel(Vec2 at, float s) {
    return Polygon({at + Vec2(-1.5f, 1.3f) * s, at + Vec2(1.5f, 1.3f) * s, at + Vec2(0.35f, -0.1f) * s,
                    at + Vec2(0.35f, -1.5f) * s, at + Vec2(-0.35f, -1.1f) * s, at + Vec2(-0.35f, -0.1f) * s});
}
/// A head over shoulders.
Shape People(Vec2 at, float s) {
    // The shoulders are the top of a large disc, cut flat by the box at 1.5 sizes below the
    // centre. They end 0.15 sizes below the centre and the head begins 0.05 above it, which leaves
    // a narrow gap between them.
    return Both(
        Disc(at + Vec2(0, s * 0.8f), s * 0.75f),
        Shared(Disc(at - Vec2(0, s * 1.6f), s * 1.45f), Box({at.x - 2 * s, at.y - 1.5f * s, 4 * s, 2 * s})));
}
/// An eye: how something looks.
Shape Look(Vec2 at, float s) {
    // Two discs, shifted up and down by 1.2 sizes, overlap in a lens that is 1.8 sizes high and
    // about 3.4 wide.
    const Shape lens = Shared(Disc(at - Vec2(0, s * 1.2f), s * 2.1f), Disc(at + Vec2(0, s * 1.2f), s * 2.1f));
    return Both(Ring(lens, 1.6f), Disc(at, s * 0.5f));
}

/// To take hold of a window's upper left corner.
void Corner(Sheet& sheet) {
    sheet.Paint(Polygon({{0, 0}, {0, sheet.height}, {sheet.width, sheet.height}}), Faded(Theme::Gold, 0.55f));
}

/// Ticked while it is pressed.
void Check(Sheet& sheet) {
    Field(sheet);
    if (sheet.state == SkinState::Highlighted) sheet.Paint(Ring(Box(sheet.All(1.5f), 2), 1), Theme::Gold);
    if (sheet.state != SkinState::Pressed) return;
    // The lowest point of the tick, where both strokes meet. On a box of 20 by 20 it is (8.8, 6);
    // the short stroke ends at (5.2, 9.6) and the long one at (14.8, 14.4).
    Vec2 low = sheet.Middle() - Vec2(sheet.width * 0.06f, sheet.height * 0.2f);
    sheet.Paint(Both(Line(low, low + Vec2(-sheet.width, sheet.height) * 0.18f, 2.6f),
                     Line(low, low + Vec2(sheet.width * 0.3f, sheet.height * 0.42f), 2.6f)),
                Theme::Gold);
}

/// The same box as a picture that never changes.
auto CheckIn(SkinState state) {
    return [state](Sheet& sheet) {
        // Overrides the state that the caller asked for. The sheet belongs to a single call of
        // PaintSkin, so the change does not reach other pictures.
        sheet.state = state;
        Check(sheet);
    };
}

/// Behind the selected row of a list.
void Choice(Sheet& sheet) {
    sheet.Paint(Box(sheet.All(1), 2), Faded(Theme::Gold, 0.18f));
    sheet.Paint(Ring(Box(sheet.All(1.5f), 2), 1), Faded(Theme::Gold, 0.7f));
}

/// Tells how somebody is.
auto Light(Color color) {
    return [color](Sheet& sheet) {
        // The radius comes from the width alone, so the place should be square. The dark disc
        // shows as a rim of 1.5 units around the coloured one.
        sheet.Paint(Disc(sheet.Middle(), sheet.width / 2), Faded(Ink, 0.8f));
        sheet.Rising(Disc(sheet.Middle(), sheet.width / 2 - 1.5f), Lit(color, 0.6f), Lit(color, 1.3f));
    };
}

// ---- Others

/// A band for a window's name, with a diamond at each end.
void Title(Sheet& sheet) {
    float middle = sheet.width / 2;
    // 1 in the middle and 0 at both ends. On a band 100 wide, x = 75 gives 0.5, and the root taken
    // below lifts that to 0.71, so the band stays strong for longer and fades close to its ends.
    auto towardsEnds = [=](Vec2 p) { return Clamp01(1 - std::abs(p.x - middle) / middle); };
    sheet.Paint(Box(sheet.All()),
                [&](Vec2 p) { return Faded(Rgb(0x3A3320), 0.8f * std::sqrt(towardsEnds(p))); });
    for (float y : {0.5f, sheet.height - 0.5f})
        sheet.Paint(Box({0, y - 0.5f, sheet.width, 1}),
                    [&](Vec2 p) { return Faded(Theme::PrimaryTop, std::sqrt(towardsEnds(p))); });
}

void Slot(Sheet& sheet) {
    PaintPlate(sheet, {Rgb(0x1B2029), Rgb(0x0A0C11), Faded(Bronze, 0.85f), 2, true});
    Shape inside = Box(sheet.All(3));
    sheet.Paint(inside, [&](Vec2 p) {
        // Measured in halves of the sheet, so the glow is an ellipse that fits any proportions.
        // Halfway to the right edge the square is 0.25 and the strength 0.075; in the corners it
        // is 2 and is clamped to nothing.
        Vec2 off = (p - sheet.Middle()) / sheet.Middle();
        return Faded(Theme::Gold, 0.10f * Clamp01(1 - glm::dot(off, off)));
    });
}

void Divider(Sheet& sheet) {
    float middle = sheet.width / 2, y = sheet.height / 2;
    sheet.Paint(Box({0, y - 0.5f, sheet.width, 1}), [&](Vec2 p) {
        return Faded(Theme::PrimaryTop, 0.8f * Clamp01(1 - std::abs(p.x - middle) / middle));
    });
    // The diamond is 6 units high, so a lower divider goes without it.
    if (sheet.height >= 6) Diamond(sheet, {middle, y}, 3, Theme::Gold);
}

void Bar(Sheet& sheet) { PaintPlate(sheet, {Rgb(0x15181F), Rgb(0x07080C), Faded(Bronze, 0.7f), 1, true}); }
void BarFill(Sheet& sheet) { sheet.Rising(Box(sheet.All()), Theme::PrimaryBot, Theme::Gold); }
void Shade(Sheet& sheet) { sheet.Paint(Box(sheet.All(), 2), Faded(Ink, 0.45f)); }

// ---- The HUD

/// What fills a bar: glass with light on its upper half.
auto Filling(Color color) {
    return [color](Sheet& sheet) {
        // Two gradients with a step between them: from 0.62 at the bottom to 0.88, then from 1.12
        // to 1.36 at the top. The step at 52% of the height is what reads as a reflection on
        // glass.
        sheet.Paint(Box(sheet.All()), [&](Vec2 p) {
            const float height = p.y / sheet.height;
            return Lit(color, height > 0.52f ? 1.12f + 0.5f * (height - 0.52f) : 0.62f + 0.5f * height);
        });
        sheet.Paint(Box({0, sheet.height - 1.5f, sheet.width, 1}), Color(1, 1, 1, 0.28f));
        sheet.Paint(Box({0, 0, sheet.width, 1}), Faded(Ink, 0.35f));
    };
}

/// Lets texts be read over any world, without an edge.
void Haze(Sheet& sheet) {
    sheet.Paint(Box(sheet.All()), [&](Vec2 p) {
        const float right = p.x / sheet.width, down = 1 - p.y / sheet.height;
        // Beside a notch its left edge is seen, too.
        constexpr float Soft = 12;
        // Three fades multiplied: to the right, to the bottom, and over the first 12 units from
        // the left. In the centre of a haze of 240 by 100 they are about 0.79, 0.875 and 1, which
        // gives an alpha of 0.43.
        return Faded(Ink, 0.62f * std::pow(Clamp01(1 - right * right), 0.8f) *
                              Clamp01(1 - down * down * down) * Clamp01(p.x / Soft));
    });
}

/// For a name whose colour is too dark for anything else of this house.
void Nameplate(Sheet& sheet) { PaintPlate(sheet, {Rgb(0xD8CBAE), Rgb(0xF1E8D3), Faded(Bronze, 0.9f)}); }

/// The plate behind a target's name and life, with a place for its emblem at the left.
auto Plaque(Color metal) {
    return [metal](Sheet& sheet) {
        const float height = sheet.height, middle = height / 2;
        // The whole outline drawn in by a distance: a disc as high as the sheet, joined to a bar
        // whose right corners are cut off. Calls with 0, 1 and 2.2 give edge, rim and body. The
        // height should exceed 28.4 units, or the cut corners of the innermost outline cross each
        // other.
        auto shape = [=, width = sheet.width](float in) {
            return Both(Disc({middle, middle}, middle - in),
                        Shared(Box({middle, 4 + in, width - middle - in, height - 8 - 2 * in}, 3),
                               Polygon({{middle, 0},
                                        {width - 8 - in, 0},
                                        {width - in, 12 + in},
                                        {width - in, height - 12 - in},
                                        {width - 8 - in, height},
                                        {middle, height}})));
        };
        sheet.Paint(shape(0), Faded(Ink, 0.85f));
        sheet.Rising(shape(1), Lit(metal, 0.5f), Lit(metal, 1.15f));
        sheet.Rising(shape(2.2f), Faded(Rgb(0x0E1117), 0.92f), Faded(Rgb(0x222935), 0.92f));
        sheet.Rising(Ring(Disc({middle, middle}, middle - 3), 1.4f), Lit(metal, 0.6f), Lit(metal, 1.2f));
        // Light falls from a little above the centre: the shade grows with the distance from that
        // spot, so the centre itself is 20% of the way to the dark colour.
        sheet.Paint(Disc({middle, middle}, middle - 4), [=](Vec2 p) {
            return Mixed(Lit(metal, 0.35f), Rgb(0x0B0D12),
                         glm::length(p - Vec2(middle, middle * 1.2f)) / middle);
        });
    };
}

/// The same without that place.
auto MetalPlate(Color metal) {
    return [metal](Sheet& sheet) { PaintPlate(sheet, {SlateDeep, Slate, metal}); };
}

/// One that calls; names in any colour can be read on it.
void EmberPlate(Sheet& sheet) { PaintPlate(sheet, {Rgb(0x3A1B07), Rgb(0x6B330E), Rgb(0xF09A45)}); }

/// A window onto the world: only its rim.
void Lens(Sheet& sheet) {
    // Nothing is painted inside the rings, so the middle keeps the clear colour with which
    // PaintSkin fills the picture.
    sheet.Paint(Ring(Box(sheet.All(1.5f), 3), 3), Faded(Ink, 0.9f));
    sheet.Rising(Ring(Box(sheet.All(1.5f), 3), 1.4f), Bronze, Theme::Gold);
    for (float x : {2.0f, sheet.width - 2})
        for (float y : {2.0f, sheet.height - 2}) {
            Diamond(sheet, {x, y}, 4.5f, Ink);
            Diamond(sheet, {x, y}, 3.2f, Theme::Gold);
        }
}

struct Brush {
    std::function<void(Sheet&)> paint;
    // In units, for frames that are stretched; it has to cover all corner ornaments of the brush.
    int border = 0;
};
// An entry here is enough for both PaintSkin and SkinBorder to know a name. The list of names in
// the header is kept by hand.
const std::map<std::string, Brush> brushes = {
    {"window", {Window, 24}},
    {"panel", {Panel, 5}},
    {"list", {List, 4}},
    {"field", {Field, 5}},
    {"tooltip", {Tooltip, 5}},
    {"button", {PlainButton}},
    {"primary", {Primary}},
    {"tab", {Tab}},
    {"tab-calling", {CallingTab}},
    {"channel", {Channel}},
    {"row", {Row}},
    {"close", {Icon(Cross)}},
    {"left", {Icon(Arrow({-1, 0}))}},
    {"right", {Icon(Arrow({1, 0}))}},
    {"up", {Icon(Arrow({0, 1}))}},
    {"down", {Icon(Arrow({0, -1}))}},
    {"plus", {Icon(Plus)}},
    {"minus", {Icon(Minus)}},
    {"check", {Check}},
    {"ticked", {CheckIn(SkinState::Pressed)}},
    {"unticked", {CheckIn(SkinState::Normal)}},
    {"choice", {Choice}},
    {"choice-row",
     {[](Sheet& sheet) { sheet.state == SkinState::Highlighted ? Choice(sheet) : Row(sheet); }}},
    {"light-green", {Light(Rgb(0x3FBF5A))}},
    {"light-red", {Light(Rgb(0xE05555))}},
    {"light-grey", {Light(Rgb(0x5A606B))}},
    {"lock", {Icon(Lock)}},
    {"funnel", {Icon(Funnel)}},
    {"look", {Icon(Look)}},
    {"people", {Icon(People)}},
    {"corner", {Corner}},
    {"title", {Title}},
    {"slot", {Slot}},
    {"line", {Divider}},
    {"bar", {Bar}},
    {"barfill", {BarFill}},
    {"shade", {Shade}},
    {"fill-red", {Filling(Rgb(0xC0302B))}},
    {"fill-blue", {Filling(Rgb(0x2F6FCB))}},
    {"fill-green", {Filling(Rgb(0x4F9A35))}},
    {"fill-violet", {Filling(Rgb(0x8547B8))}},
    {"fill-teal", {Filling(Rgb(0x2C9C98))}},
    {"fill-grey", {Filling(Rgb(0x77808E))}},
    {"fill-ember", {Filling(Rgb(0xD9762B))}},
    {"fill-gold", {Filling(Rgb(0xD3A234))}},
    {"fill-white", {Filling(Rgb(0xE9DCCB))}},
    {"haze", {Haze}},
    {"nameplate", {Nameplate}},
    {"lens", {Lens}},
    {"plaque-iron", {Plaque(Rgb(0x77808E))}},
    {"plaque-bronze", {Plaque(Rgb(0xA9713A))}},
    {"plaque-silver", {Plaque(Rgb(0xC4CDD9))}},
    {"plaque-gold", {Plaque(Rgb(0xE3B341))}},
    {"plaque-red", {Plaque(Rgb(0xC6453C))}},
    {"plaque-blue", {Plaque(Rgb(0x5689CC))}},
    {"plate-iron", {MetalPlate(Rgb(0x77808E))}},
    {"plate-bronze", {MetalPlate(Rgb(0xA9713A))}},
    {"plate-silver", {MetalPlate(Rgb(0xC4CDD9))}},
    {"plate-gold", {MetalPlate(Rgb(0xE3B341))}},
    {"plate-red", {MetalPlate(Rgb(0xC6453C))}},
    {"plate-blue", {MetalPlate(Rgb(0x5689CC))}},
    {"plate-ember", {EmberPlate}},
};

// The reference points into the constant table and stays valid as long as the program runs.
const Brush& Named(const std::string& name) {
    auto brush = brushes.find(name);
    if (brush == brushes.end()) throw DataError("there is no brush named \"" + name + "\"");
    return brush->second;
}

}  // namespace

static constexpr std::string_view Sign = "sign-";

Painting PaintSkin(const std::string& name, int width, int height, SkinState state) {
    // The state plays no part for signs. They are square, with the shorter side as their size: 48
    // by 32 units ask for 64 pixels.
    if (name.starts_with(Sign))
        return PaintSign(name.substr(Sign.size()), std::min(width, height) * SkinPixels);
    Painting picture(width * SkinPixels, height * SkinPixels, Clear);
    Sheet sheet{picture, static_cast<float>(width), static_cast<float>(height), state};
    Named(name).paint(sheet);
    return picture;
}

// Throws for an unknown name as PaintSkin does, except that whatever begins with the prefix for
// signs gives 0 without being looked up.
int SkinBorder(const std::string& name) { return name.starts_with(Sign) ? 0 : Named(name).border; }

}  // namespace ZoMobile::Tools
