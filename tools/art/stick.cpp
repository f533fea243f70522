/*
 * Paints the two pictures of an on-screen joystick, a translucent base with four arrows and a
 * domed knob, and adds them to the pack. Both are built from the bottom layer up in pixels, with y
 * pointing up, so the order of the Paint calls decides what covers what.
 */
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "tools/drawing/painting.h"
#include "tools/pack/pack.h"
#include "ui/farholt_theme.h"

namespace ZoMobile::Tools {

namespace {

constexpr float Half = 128;

/// Four small arrows inside the rim.
Shape Arrows(Vec2 middle) {
    // A disc of radius 0 is merely the seed to which the loop joins each arrow.
    Shape arrows = Disc(middle, 0);
    for (const Vec2 way : {Vec2(0, 1), Vec2(1, 0), Vec2(0, -1), Vec2(-1, 0)}) {
        // The side is the way turned by a quarter. For the way up, the tip is at (128, 232) and
        // the base 11 below it, 9 to each side.
        const Vec2 side(way.y, -way.x), tip = middle + way * 104.0f;
        arrows =
            Both(arrows, Polygon({tip, tip - way * 11.0f + side * 9.0f, tip - way * 11.0f - side * 9.0f}));
    }
    return arrows;
}

// Replaces the alpha and does not multiply it, so any transparency the colour had is lost.
Color Faded(Color color, float alpha) { return {color.r, color.g, color.b, alpha}; }

}  // namespace

void AddStick(Pack& pack) {
    const Vec2 middle(Half);
    Painting base(256, 256);
    base.Paint(Disc(middle, 122), [&](Vec2 at) {
        // Squaring the distance keeps the middle thin: alpha is 0.28 at the centre, about 0.36
        // halfway out and 0.58 at the rim.
        const float out = glm::distance(at, middle) / 122;
        return Faded(FarholtTheme::Bg, 0.28f + 0.3f * out * out);
    });
    base.Paint(Ring(Disc(middle, 120), 5), FarholtTheme::PrimaryBot);
    base.Paint(Ring(Disc(middle, 121), 2), FarholtTheme::Gold);
    base.Paint(Ring(Disc(middle, 78), 1.5f), Faded(FarholtTheme::Gold, 0.25f));
    base.Paint(Arrows(middle), Faded(FarholtTheme::Gold, 0.7f));
    pack.Add("UI/Joystick/joystick_base.png", base.Png());

    Painting knob(128, 128);
    const Vec2 center(64);
    // The shadow sits 3 lower and is 2 larger than the dome. It ends at y 119, under the dome's
    // top at 120, and so shows at the bottom but not above.
    knob.Paint(Disc(center - Vec2(0, 3), 58), Color(0, 0, 0, 0.4f));
    knob.Paint(Disc(center, 56), [&](Vec2 at) {
        // Domed metal, lit from above.
        const Vec2 from = (at - center) / 56.0f;
        // Height gives the slope of the light and the last term the bulge: 0.75 at the centre,
        // 0.95 at the top, 0.05 at the bottom.
        const float light = 0.5f + 0.45f * from.y + 0.25f * (1 - glm::dot(from, from));
        return glm::mix(FarholtTheme::PrimaryBot, FarholtTheme::Gold, glm::clamp(light, 0.0f, 1.0f));
    });
    knob.Paint(Ring(Disc(center, 42), 2), Faded(FarholtTheme::PrimaryText, 0.35f));
    knob.Paint(Ring(Disc(center, 56), 2), FarholtTheme::PrimaryText);
    pack.Add("UI/Joystick/joystick_knob.png", knob.Png());
}

}  // namespace ZoMobile::Tools
