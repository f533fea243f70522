/*
 * Paints square skill icons in three layers: a dark plate, one motif chosen by name and a rim.
 * PaintSkillIcon reads two colour strings into Hues, and every motif draws on these, so the same
 * motif can serve skills of different colours. Motifs are built from Shapes, which give the
 * distance to an outline; Energy uses that distance to make a part glow, while the brush's Solid
 * and Flat paint the plainer parts. Places are in the brush's units with y up, whatever the pixel
 * count, and later shapes cover earlier ones.
 */
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <map>

#include "base/numbers.h"
#include "tools/drawing/icon_brush.h"
#include "tools/drawing/icons.h"

namespace ZoMobile::Tools {

namespace {

constexpr Vec2 Middle{16, 16};
constexpr Color White = Rgb(0xFFFFFF), Steel = Rgb(0xD3DAE3), Wood = Rgb(0x8A5F38), Gold = Rgb(0xE3B341);

/// The light of the deed, and the power behind it.
struct Hues {
    // Filled by position, light first. Some motifs build a changed pair for a single part, so the
    // order matters there too.
    Color light, power;
};

/// Burning from within: white in the middle, coloured at the edge.
void Energy(IconBrush& brush, const Shape& shape, const Hues& hues, float core = 2.4f) {
    // The halo goes down before the body, which then covers its inner part.
    brush.Glow(shape, Color(Vec3(hues.power), 0.9f), 5);
    brush.Fill(shape, [&](Vec2 p) {
        // Depth is 0 at the edge and 1 from core units inwards, so core must not be zero. With
        // 2.4, a point 1.2 inside has depth 0.5 and is 0.25 * 0.85 = 21% white; the deepest points
        // reach 85%. Points just outside clamp to 0 and keep the pure light colour for the soft
        // edge.
        const float depth = Clamp01(-shape(p) / core);
        return Color(glm::mix(Vec3(hues.light), Vec3(1), depth * depth * 0.85f), 1);
    });
}

// The two ends must differ, since a zero vector has no direction to normalize. With way along the
// arrow and side a quarter turn from it, all parts are placed relative to the tip or the tail and
// so fit any direction.
Shape Arrow(Vec2 from, Vec2 to, float width = 1.6f) {
    const Vec2 way = glm::normalize(to - from), side(-way.y, way.x);
    // The barbs lie 6.6 behind the tip and the notch between them 4.8. The shaft ends only 3
    // behind the tip, so it runs past the notch into the head.
    Shape arrow =
        Both(Taper(from, to - way * 3.0f, width, width),
             Polygon({to, to - way * 6.6f + side * 3.6f, to - way * 4.8f, to - way * 6.6f - side * 3.6f}));
    // Three pairs of feathers, each slanting back and outwards from its root on the shaft. The
    // first starts 0.6 from the tail, so it reaches 1.8 units behind the given start.
    for (float place : {0.6f, 3.0f, 5.4f})
        for (float wing : {-2.6f, 2.6f}) {
            const Vec2 root = from + way * place;
            arrow = Both(arrow, Taper(root, root - way * 2.4f + side * wing, 1.3f, 0.9f));
        }
    return arrow;
}

/// The trace of a blade, thick in the middle.
Shape Trace(Vec2 from, Vec2 to, float thick) {
    // As in Arrow, the ends must differ, or side would have no direction.
    const Vec2 middle = (from + to) * 0.5f, half = to - middle, side = glm::normalize(Vec2(-half.y, half.x));
    // Two discs that share a slice of this thickness.
    const float reach = glm::length(half), radius = (reach * reach + thick * thick / 4) / thick;
    return Shared(Disc(middle + side * (radius - thick / 2), radius),
                  Disc(middle - side * (radius - thick / 2), radius));
}

// Size is the reach from the centre to each end, while width is the full thickness of a beam: a
// size of 8.4 makes beams 16.8 long.
Shape Cross(Vec2 at, float size, float width) {
    return Both(Box({at.x - width / 2, at.y - size, width, size * 2}, 1),
                Box({at.x - size, at.y - width / 2, size * 2, width}, 1));
}

// ---- Blades

void Slash(IconBrush& brush, const Hues& hues) {
    Energy(brush, Crescent({13, 13}, 15, {9.4f, 9.4f}, 15.2f), hues);
    // Blade, guard and grip share this pivot, and all are centred on x 14, so they stay in line
    // after the turn.
    auto turned = [](Shape shape) { return Turned(std::move(shape), {14, 14}, -45); };
    brush.Solid(turned(Polygon({{11.8f, 8}, {11.8f, 25}, {14, 29.4f}, {16.2f, 25}, {16.2f, 8}})), Steel,
                1.8f);
    brush.Solid(turned(Taper({9, 7.6f}, {19, 7.6f}, 2.6f, 2.6f)), Gold, 1.3f);
    brush.Solid(turned(Taper({14, 1.4f}, {14, 6}, 2.4f, 2.4f)), Wood, 1.2f);
}

void Cleave(IconBrush& brush, const Hues& hues) {
    Shape shield = Polygon({{6, 25}, {16, 27.6f}, {26, 25}, {25, 13}, {16, 3.6f}, {7, 13}});
    brush.Solid(shield, Rgb(0x6A7482), 2.6f);
    // The bolt runs from y 30 to y 2, beyond the shield at both ends, so the shield looks split
    // from top to bottom.
    Energy(brush,
           Polygon(
               {{20.4f, 30}, {14.4f, 20}, {17, 18.4f}, {11.6f, 2}, {21, 15.6f}, {18.2f, 17.4f}, {24.6f, 29}}),
           hues, 1.8f);
}

void Cuts(IconBrush& brush, const Hues& hues) {
    Energy(brush, Trace({3.4f, 8}, {27, 29}, 4.4f), hues, 1.6f);
    Energy(brush, Trace({5, 27.6f}, {28.6f, 4}, 4.4f), hues, 1.6f);
    // The flash sits close to where the two traces cross, at about 14.6, 18.
    Energy(brush, Star(Middle + Vec2(0, 1), 4, 6, 1.4f), hues, 1.6f);
}

void Venom(IconBrush& brush, const Hues& hues) {
    auto turned = [](Shape shape) { return Turned(std::move(shape), Middle, 140); };
    brush.Solid(turned(Polygon({{13.4f, 13}, {13.6f, 21}, {17.4f, 29}, {18.6f, 21}, {18.4f, 13}})),
                hues.light, 2);
    brush.Solid(turned(Taper({10.6f, 12.4f}, {21.4f, 12.4f}, 2.6f, 2.6f)), Gold, 1.2f);
    brush.Solid(turned(Taper({16, 4.6f}, {16, 10.4f}, 2.6f, 2.6f)), Wood, 1.2f);
    // The drops are not turned with the dagger, so they hang upright. Their core of 3 is more than
    // the radius of 1.8, so the centre only gets to depth 0.6, about 31% white, and the drops keep
    // their colour.
    for (Vec2 drop : {Vec2(9.4f, 5.6f), Vec2(14.8f, 3.8f), Vec2(5, 10.4f)})
        Energy(brush,
               Both(Disc(drop, 1.8f),
                    Polygon({drop + Vec2(-1.5f, 0.9f), drop + Vec2(0, 4), drop + Vec2(1.5f, 0.9f)})),
               hues, 3);
}

void Quake(IconBrush& brush, const Hues& hues) {
    for (int i = 0; i < 5; ++i) {
        // Five rocks with heights 5.6, 8.6, 13, 8.6 and 5.6, rising to the middle. They stand 5.8
        // apart and are 6 wide, so their feet overlap and leave no gaps.
        const float x = 4.4f + 5.8f * float(i), height = i == 2 ? 13.0f : i % 2 ? 8.6f : 5.6f;
        brush.Solid(Polygon({{x - 3, 5},
                             {x - 1.6f, 5 + height * 0.7f},
                             {x + 0.6f, 5 + height},
                             {x + 2.2f, 5 + height * 0.6f},
                             {x + 3, 5}}),
                    hues.power, 2.4f);
    }
    // An arrow pointing down. Its tip at y 14.6 lies below the top of the middle rock at 18, so it
    // has to come after the rocks.
    Energy(brush,
           Polygon({{16, 14.6f},
                    {11.6f, 19.6f},
                    {14, 19.6f},
                    {14, 28.6f},
                    {18, 28.6f},
                    {18, 19.6f},
                    {20.4f, 19.6f}}),
           hues, 2);
    Energy(brush, Curve({{2, 4}, {9, 5.6f}, {16, 3.6f}, {23, 5.6f}, {30, 4}}, 1.8f, 1.8f), hues, 1);
}

void Hurl(IconBrush& brush, const Hues& hues) {
    Energy(brush, Crescent({13.4f, 14}, 12.6f, {15.6f, 16.4f}, 12), {hues.light, Toned(hues.power, -0.2f)},
           1.4f);
    // The pivot lies on the handle's axis at x 18; head and handle need the same turn to stay
    // joined.
    auto turned = [](Shape shape) { return Turned(std::move(shape), {18, 17}, -28); };
    brush.Solid(turned(Taper({18, 5}, {18, 28}, 2.4f, 2.2f)), Wood, 1.3f);
    brush.Solid(
        turned(Polygon(
            {{17, 26.4f}, {20, 26.4f}, {27.4f, 29}, {28.4f, 22}, {26.6f, 16}, {20, 20.4f}, {17, 20.4f}})),
        hues.light, 2.6f);
}

// ---- Arrows

void OneArrow(IconBrush& brush, const Hues& hues) {
    // Adding the shift to x and taking it from y moves a streak straight sideways from the
    // diagonal, so the two run parallel to the arrow on either side.
    for (float shift : {-4.6f, 4.6f})
        brush.Flat(Taper({4 + shift, 4 - shift}, {15 + shift, 15 - shift}, 0.4f, 1.1f),
                   Color(Vec3(hues.power), 0.9f));
    Energy(brush, Arrow({5, 5}, {27.6f, 27.6f}, 1.9f), hues, 1.6f);
}

void Piercing(IconBrush& brush, const Hues& hues) {
    // The ring's centre lies on the arrow's line, where x equals y, so the arrow painted over it
    // goes through the middle.
    brush.Solid(Ring(Disc({18, 18}, 8.6f), 3.4f), Rgb(0x77828F), 1.6f);
    Energy(brush, Arrow({3, 3}, {29.4f, 29.4f}, 2.6f), hues, 1.8f);
}

void Volley(IconBrush& brush, const Hues& hues) {
    // The arrows start close together and fan out from steep to flat. Their ends are chosen so
    // that all are about 21 to 23 units long.
    Energy(brush, Arrow({6.4f, 4}, {8.6f, 25}), hues, 1.4f);
    Energy(brush, Arrow({7.6f, 4}, {19.6f, 23.4f}), hues, 1.4f);
    Energy(brush, Arrow({8.6f, 4}, {28, 14.6f}), hues, 1.4f);
}

// ---- Strength of one's own

void Cry(IconBrush& brush, const Hues& hues) {
    // A horn and its call.
    brush.Solid(Curve({{5, 20}, {7.4f, 11.6f}, {14, 9.4f}, {19.4f, 14.6f}}, 2.4f, 8.4f), Rgb(0xE9DDC2), 2.6f);
    brush.Solid(Turned(Box({15.4f, 12.6f, 7.6f, 2.6f}, 1.2f), {19.2f, 14}, -42), Gold, 1.2f);
    // A wedge from the horn's mouth at 19, 15 cuts each ring down to an arc. Its other corners lie
    // far outside the icon, so its far side does not cut the arcs.
    for (float radius : {7.0f, 11.4f})
        Energy(brush, Shared(Ring(Disc({19, 15}, radius), 2), Polygon({{19, 15}, {17, 40}, {44, 17}})), hues,
               1.2f);
}

void Guard(IconBrush& brush, const Hues& hues) {
    Shape shield = Polygon({{5.6f, 26}, {16, 28.8f}, {26.4f, 26}, {25.8f, 14.4f}, {16, 3}, {6.2f, 14.4f}});
    brush.Glow(shield, Color(Vec3(hues.light), 0.5f), 4);
    brush.Solid(shield, hues.power, 3);
    // The turn comes from the stone's own x, 11 * 13 = 143 degrees for the first, so no two lie
    // alike. The inner radius of 3.8 is more than half of 5.4, which bulges the sides out into
    // six-cornered stones instead of triangles.
    for (Vec2 stone : {Vec2(11, 20.6f), Vec2(20.6f, 21), Vec2(16, 13)})
        brush.Solid(Star(stone, 3, 5.4f, 3.8f, stone.x * 13), hues.light, 2.2f);
}

void Wind(IconBrush& brush, const Hues& hues) {
    // Each gust widens along its way, and its last points bend back into a curl.
    Energy(brush, Curve({{3, 20}, {14, 20.4f}, {22, 21}, {25, 25.4f}, {20.8f, 28}, {18.4f, 25}}, 1.4f, 2.6f),
           hues, 1.4f);
    Energy(
        brush,
        Curve({{6, 14}, {17, 14.4f}, {25.6f, 14}, {28.6f, 9.6f}, {24.4f, 6.4f}, {21.6f, 9.4f}}, 1.4f, 2.6f),
        hues, 1.4f);
    Energy(brush, Curve({{3, 8.6f}, {10, 8.6f}, {15.4f, 7.6f}, {15.8f, 4}, {12.6f, 3.4f}}, 1.4f, 2.2f), hues,
           1.4f);
}

void Veil(IconBrush& brush, const Hues& hues) {
    // The disc is cut off at y 7, two units below its centre, which gives the dome a flat foot.
    Shape dome = Shared(Disc({16, 9}, 16), Box({0, 7, 32, 25}));
    // Strongest at the edge, thin inside: the opacity is 0.12 + 0.4 = 0.52 on the outline and
    // falls to 0.12 from seven units inwards, so the plate shows through behind the figure.
    brush.Fill(dome,
               [&](Vec2 p) { return Color(Vec3(hues.light), 0.12f + 0.4f * Clamp01(1 + dome(p) / 7)); });
    Energy(brush, Shared(Ring(Disc({16, 9}, 13), 1.9f), Box({0, 7, 32, 25})), hues, 1);
    brush.Solid(Disc({16, 16}, 2.9f), White, 2);
    brush.Solid(Polygon({{11.4f, 6.6f}, {12.6f, 12}, {16, 13.6f}, {19.4f, 12}, {20.6f, 6.6f}}), White, 2);
}

// ---- Fire, ice and light

void Spark(IconBrush& brush, const Hues& hues) {
    // The power colour takes the place of the light here, which keeps the tail apart from the
    // brighter star at its wide end.
    Energy(brush, Taper({4, 4}, {17, 17}, 0.6f, 4.4f), {hues.power, Toned(hues.power, -0.3f)}, 4);
    Energy(brush, Star({20, 20}, 4, 10, 3, 0), hues, 3);
    // A smaller star at 45 degrees fills the gaps of the first, for eight rays of alternating
    // length.
    Energy(brush, Star({20, 20}, 4, 6.4f, 2.6f, 45), hues, 3);
}

void Fireball(IconBrush& brush, const Hues& hues) {
    // Three tongues that widen towards the ball. Size scales only the wide ends, so a smaller tail
    // is slimmer but just as long: at 0.62 the middle one narrows from 17 to about 10.5.
    auto tail = [](float size) {
        return Both(Taper({2.4f, 13.6f}, {18.6f, 20}, 0.6f, 15 * size),
                    Both(Taper({3, 3}, {18.6f, 18.6f}, 0.8f, 17 * size),
                         Taper({13.6f, 2.4f}, {20, 18.6f}, 0.6f, 15 * size)));
    };
    const Color ember = Toned(hues.power, -0.15f),
                flame(glm::mix(Vec3(hues.power), Vec3(hues.light), 0.45f), 1);
    // From wide to narrow: halo, ember, the slimmer flame and last the ball, which hides where the
    // tongues meet.
    brush.Glow(tail(1), Color(Vec3(hues.power), 0.7f), 4);
    brush.Flat(tail(1), ember);
    brush.Flat(tail(0.62f), flame);
    Energy(brush, Disc({20, 20}, 7.6f), hues, 6);
}

void Blizzard(IconBrush& brush, const Hues& hues) {
    std::vector<Shape> arms;
    for (int i = 0; i < 6; ++i) {
        Shape arm = Both(Line({16, 16}, {16, 28.6f}, 2),
                         Both(Line({16, 22}, {19.8f, 25.8f}, 1.7f), Line({16, 22}, {12.2f, 25.8f}, 1.7f)));
        // Each arm is built upright and then turned around the middle, 60 degrees further than the
        // last.
        arms.push_back(Turned(arm, Middle, 60.0f * float(i)));
    }
    Energy(
        brush,
        [=](Vec2 p) {
            // The smallest distance joins all arms, as a chain of Both would, so the flake glows
            // as one shape. The start value only has to exceed any distance within the icon.
            float nearest = 1e9f;
            for (const Shape& arm : arms) nearest = std::min(nearest, arm(p));
            return nearest;
        },
        hues, 1.6f);
}

void Lightning(IconBrush& brush, const Hues& hues) {
    Energy(
        brush,
        Polygon({{18.6f, 30}, {8, 14.6f}, {14.6f, 14.6f}, {10.4f, 2}, {24, 18.4f}, {17, 18.4f}, {24.4f, 30}}),
        hues, 2.6f);
}

void Icicle(IconBrush& brush, const Hues& hues) {
    for (Vec2 at : {Vec2(8, 19), Vec2(20, 7)}) brush.Solid(Star(at, 4, 3.6f, 1.3f), hues.light, 1);
    // Upright, the shard is 35 units long and leaves the icon, but it is turned onto the longer
    // diagonal. Its ends, 18 and 17 from the middle, then lie about 12.7 and 12 off it along each
    // axis.
    Shape shard =
        Turned(Polygon({{16, 34}, {20, 23}, {18.4f, 4}, {16, -1}, {13.6f, 4}, {12, 23}}), Middle, -45);
    brush.Glow(shard, Color(Vec3(hues.power), 0.9f), 5);
    brush.Solid(shard, hues.light, 2.4f);
    // One half of the shard, from its axis at x 16 outwards, makes a darker face. It needs the
    // same pivot and angle as the shard.
    brush.Flat(Turned(Polygon({{16, 33}, {19, 23}, {17.6f, 4}, {16, 0}}), Middle, -45),
               Color(Vec3(hues.power), 0.75f));
}

void Smite(IconBrush& brush, const Hues& hues) {
    Energy(brush, Star({20, 20}, 8, 11.4f, 5.4f), hues, 3);
    // The handle ends at 17, 17, about 4.2 from the centre of the head, whose inner radius is 4.6,
    // so the head painted next hides its end.
    brush.Solid(Taper({4, 4}, {17, 17}, 2.8f, 2.6f), Wood, 1.4f);
    brush.Solid(Star({20, 20}, 6, 6.4f, 4.6f), Steel, 2.2f);
    brush.Solid(Disc({20, 20}, 2.2f), Gold, 2);
}

void Holy(IconBrush& brush, const Hues& hues) {
    // Long rays at even steps and short ones between them. They start 7.6 from the middle, outside
    // the disc of radius 6, so a gap remains.
    for (int i = 0; i < 8; ++i)
        Energy(brush,
               Turned(Taper({16, 23.6f}, {16, i % 2 ? 27.0f : 30.4f}, 2.8f, 0.6f), Middle, 45.0f * float(i)),
               hues, 2);
    Energy(brush, Disc(Middle, 6), hues, 5);
}

// ---- Help

void Heal(IconBrush& brush, const Hues& hues) {
    // The cross sits one unit above the middle to leave room for the curve beneath it.
    Energy(brush, Cross({16, 17}, 8.4f, 5.8f), hues, 2.6f);
    brush.Solid(Curve({{3.4f, 9.6f}, {9, 5}, {16, 3.8f}, {23, 5}, {28.6f, 9.6f}}, 2, 2), Gold, 1);
}

void GreatHeal(IconBrush& brush, const Hues& hues) {
    Energy(brush, Ring(Disc(Middle, 12), 1.7f), hues, 1);
    // The remainder picks left or right and the quotient lower or upper, which gives all four
    // corners. An offset of 8.5 both ways is 12.02 from the middle, so the stars sit on the ring
    // of radius 12.
    for (int i = 0; i < 4; ++i)
        Energy(brush, Star(Middle + Vec2(i % 2 ? 8.5f : -8.5f, i / 2 ? 8.5f : -8.5f), 4, 4, 1.4f), hues, 2);
    Energy(brush, Cross(Middle, 8.6f, 6), hues, 2.6f);
}

void Revive(IconBrush& brush, const Hues& hues) {
    for (float side : {-1.0f, 1.0f})
        for (int feather = 0; feather < 4; ++feather) {
            // Lift counts the feathers from the top down. Their tips move in and down, from 13.4
            // to 7.7 units beside the middle and from y 23.4 to 9.6, while the roots drop by only
            // 3.6 in all.
            const float lift = float(feather);
            brush.Solid(Taper({16 + side * 3.4f, 15 - lift * 1.2f},
                              {16 + side * (13.4f - lift * 1.9f), 23.4f - lift * 4.6f}, 3.4f, 2),
                        hues.light, 1.5f);
        }
    Energy(brush,
           Both(Disc({16, 19.4f}, 2.9f), Polygon({{12.4f, 15.4f}, {19.6f, 15.4f}, {17.6f, 4}, {14.4f, 4}})),
           hues, 2.4f);
    brush.Solid(
        [](Vec2 p) {
            // A halo seen at a slant. Scaling y by 2.2 squashes the circle of radius 4 to about
            // 1.8 in height, and the absolute value turns it into a band, one scaled unit to each
            // side. The scaling means this is only roughly a distance.
            return std::abs(Disc({0, 0}, 4)((p - Vec2(16, 26.4f)) * Vec2(1, 2.2f))) * 0.6f - 0.6f;
        },
        Gold, 1);
}

void Bless(IconBrush& brush, const Hues& hues) {
    // The upper ends are spread by 1.3 around x 16, so the outer rays lean away, from 8.4 to about
    // 6.1, and the middle one stays upright.
    for (float x : {8.4f, 16.0f, 23.6f})
        Energy(brush, Taper({x, 18}, {16 + (x - 16) * 1.3f, 28}, 2.2f, 0.8f), hues, 1.4f);
    brush.Solid(Polygon({{7.4f, 17.6f},
                         {24.6f, 17.6f},
                         {22.4f, 11},
                         {18, 8.6f},
                         {18, 6},
                         {22, 3.4f},
                         {10, 3.4f},
                         {14, 6},
                         {14, 8.6f},
                         {9.6f, 11}}),
                Gold, 2.4f);
    brush.Solid(Cross({16, 13.4f}, 2.9f, 1.7f), White, 1);
}

void NoImage(IconBrush& brush, const Hues& hues) {
    brush.Solid(Star(Middle, 4, 11, 7.4f), hues.power, 3);
    brush.Solid(Star(Middle, 4, 5.4f, 3.4f), hues.light, 2);
}

// The ground of the icon: a dark shade of the power colour that fades outwards to near black. The
// light is centred two units above the middle, and a point 21 units away has the full edge colour;
// the lower left corner, at about 24, is clamped to it.
void Plate(IconBrush& brush, const Hues& hues) {
    const Rect all{0, 0, IconBrush::Units, IconBrush::Units};
    brush.Fill(Box(all), [&](Vec2 p) {
        const float far = glm::length(p - Vec2(16, 18)) / 21;
        return Color(glm::mix(glm::mix(Vec3(hues.power) * 0.42f, Vec3(Rgb(0x171B23)), 0.35f),
                              Vec3(Rgb(0x0B0D12)), Clamp01(far)),
                     1);
    });
}

// Toned runs from about -0.5 at the bottom to 0.5 at the top, so the frame looks lit from above.
void Rim(IconBrush& brush) {
    brush.Fill(Ring(Box({0.6f, 0.6f, 30.8f, 30.8f}, 0.6f), 1.2f),
               [](Vec2 p) { return Toned(Rgb(0x8C6F2E), (p.y - 16) / 32); });
}

}  // namespace

Painting PaintSkillIcon(const std::string& name, const std::vector<std::string>& colors, int pixels) {
    using Brush = void (*)(IconBrush&, const Hues&);
    // Built on the first call and kept for later ones. A new motif needs its function above and an
    // entry here.
    static const std::map<std::string, Brush> brushes = {{"slash", Slash},         {"cleave", Cleave},
                                                         {"cuts", Cuts},           {"venom", Venom},
                                                         {"quake", Quake},         {"hurl", Hurl},
                                                         {"arrow", OneArrow},      {"piercing", Piercing},
                                                         {"volley", Volley},       {"cry", Cry},
                                                         {"guard", Guard},         {"wind", Wind},
                                                         {"veil", Veil},           {"spark", Spark},
                                                         {"fireball", Fireball},   {"blizzard", Blizzard},
                                                         {"lightning", Lightning}, {"icicle", Icicle},
                                                         {"smite", Smite},         {"holy", Holy},
                                                         {"heal", Heal},           {"greatheal", GreatHeal},
                                                         {"revive", Revive},       {"bless", Bless},
                                                         {"noimage", NoImage}};
    auto found = brushes.find(name);
    // An unknown name does not fall back to "noimage"; it throws. The count is tested here because
    // the next step reads both colours by index.
    if (found == brushes.end() || colors.size() != 2) throw DataError("no skill icon " + name);
    const Hues hues{HexColor(colors[0]), HexColor(colors[1])};
    IconBrush brush(pixels);
    // The plate fills the whole square and would hide anything painted before it. The rim comes
    // last to cover motifs that reach the edge.
    Plate(brush, hues);
    found->second(brush, hues);
    Rim(brush);
    return brush.Picture();
}

}  // namespace ZoMobile::Tools
