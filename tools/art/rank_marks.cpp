/*
 * Draws small square marks with an IconBrush and adds them to the pack: shields with a nation's
 * crest, medals in six tiers, a light circling a ring, and feathered wings. AddRankMarks builds
 * the names and hands Add a drawing function; Add makes a fresh brush, lets the function draw on
 * it and stores the result. The moving marks are stored as ten separate pictures, one for each
 * step. Shapes are placed around the point (16, 16) and not in pixels of the finished picture.
 */
#include <cmath>
#include <glm/trigonometric.hpp>
#include <string>

#include "tools/drawing/crest.h"
#include "tools/drawing/icon_brush.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

namespace {

constexpr int Pixels = 64, Tiers = 6, RingSteps = 10;
constexpr Vec2 Middle{16, 16};

// The outline drawn in by `in` at its sides, so that a smaller shield laid on a larger one leaves
// an even rim. The lower tip moves 1.3 times as far because the edges meet there at a slant: with
// 3 it goes from 4 to 7.9.
Shape Shield(float in) {
    return Polygon({{6 + in, 25 - in},
                    {16, 28 - in},
                    {26 - in, 25 - in},
                    {25 - in, 13},
                    {16, 4 + in * 1.3f},
                    {7 + in, 13}});
}

/// The higher, the more precious the metal and the richer the star.
void Medal(IconBrush& brush, int tier, bool ofTheMonth) {
    // Indexed by tier, so it needs an entry for each of the Tiers.
    const Color metals[] = {Rgb(0xF2C24A), Rgb(0xDDA63A), Rgb(0xD7DFE8),
                            Rgb(0xAEB8C4), Rgb(0xB9783C), Rgb(0x7E8794)};
    const Color cloth = ofTheMonth ? Rgb(0x8E2A9C) : Rgb(0x274F86);
    // Three spikes at each side come first, because the shield laid over them hides their roots at
    // x 8 and 24.
    if (ofTheMonth)
        for (float side : {-1.0f, 1.0f})
            for (float lift : {0.0f, 4.0f, 8.0f})
                brush.Solid(
                    Taper({16 + side * 8, 12 + lift}, {16 + side * (15 - lift * 0.3f), 16 + lift}, 3.4f, 1),
                    metals[tier], 1);
    brush.Solid(Shield(0), metals[tier], 2);
    brush.Solid(Shield(3), cloth, 2);
    brush.Solid(Star({16, 17},
                     tier < 2   ? 8
                     : tier < 4 ? 6
                                : 5,
                     6.4f, tier < 2 ? 3.4f : 2.8f),
                metals[tier], 1.6f);
    if (tier == 0) brush.Solid(Disc({16, 17}, 2), Rgb(0xD8342C), 1.2f);
}

void Emblem(IconBrush& brush, const Nation& nation) {
    brush.Solid(Shield(0), nation.metal, 2);
    brush.Solid(Shield(2.6f), nation.cloth, 2);
    brush.Flat(Crest(nation, {16, 17}, 7.5f), Rgb(0xF6E7C0));
}

/// A light on its way around the mark.
void Light(IconBrush& brush, int step) {
    // Ten steps of 36 degrees make one full round, so the last step leads back to the first.
    const float at = 360.0f * float(step) / RingSteps;
    brush.Fill(Ring(Disc(Middle, 14), 2.4f), [=](Vec2 p) {
        // With x before y, atan2 counts the angle from the +y direction towards +x. Adding 720
        // keeps fmod's input positive. At step 0 a point at -90 degrees is 90 behind and gets 0.75
        // cubed, about 0.42, while one at +90 is 270 behind and gets about 0.02: a tail that fades
        // away behind the light.
        const float angle = glm::degrees(std::atan2(p.x - 16, p.y - 16)),
                    behind = std::fmod(at - angle + 720, 360.0f);
        const float bright = std::pow(1 - behind / 360, 3.0f);
        return Color(1, 0.85f + 0.15f * bright, 0.5f + 0.5f * bright, 0.15f + 0.85f * bright);
    });
}

/// Of those who were born again; a glint runs along its feathers.
void Wings(IconBrush& brush, int glint) {
    // Five feathers a side fan out from 8 to 76 degrees, each 0.9 shorter than the one before.
    for (float side : {-1.0f, 1.0f})
        for (int feather = 0; feather < 5; ++feather) {
            const float angle = glm::radians(8.0f + 17.0f * float(feather)),
                        length = 14.0f - 0.9f * float(feather);
            const Vec2 root{16 + side * 1.5f, 10};
            brush.Solid(
                Taper(root, root + Vec2(side * std::cos(angle), std::sin(angle)) * length, 3.4f, 1.2f),
                feather == glint % 5 ? Rgb(0xFFF6D8) : Rgb(0xE3B341), 1);
        }
    brush.Solid(Disc({16, 11}, 3), Rgb(0x56B8E8), 1.4f);
}

template <class Draw>
void Add(Pack& pack, const std::string& name, Draw draw, const char* folder = "ZoRankMarks/") {
    IconBrush brush(Pixels);
    draw(brush);
    pack.Add(folder + name + ".png", brush.Picture().Png());
}

}  // namespace

void AddRankMarks(Pack& pack) {
    auto mark = [](int number) { return "ak_rank_s_0_" + std::to_string(number) + "_0"; };
    Add(pack, mark(1), [](IconBrush& brush) { Emblem(brush, Dorvak); });
    Add(pack, mark(2), [](IconBrush& brush) { Emblem(brush, Aurenth); });
    // Medals are numbered from 20, those of the month from 30: tier 3 gives 23 and 33.
    for (int tier = 0; tier < Tiers; ++tier)
        for (bool month : {false, true})
            Add(pack, mark((month ? 30 : 20) + tier), [=](IconBrush& brush) { Medal(brush, tier, month); });
    for (int step = 0; step < RingSteps; ++step)
        Add(pack, "ak_rank_frame_" + std::to_string(step), [=](IconBrush& brush) { Light(brush, step); });
    Add(
        pack, "s_0_8", [](IconBrush& brush) { Wings(brush, -1); }, "ZoRebirthMarks/");
    for (int step = 0; step < RingSteps; ++step)
        Add(
            pack, "s_0_10_" + std::to_string(step), [=](IconBrush& brush) { Wings(brush, step); },
            "ZoRebirthMarks/");
}

}  // namespace ZoMobile::Tools
