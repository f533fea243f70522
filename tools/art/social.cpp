/*
 * Paints the small pictures of the private chat and ten class signs, and adds them to the pack.
 * Bubble and ClassSign work in pixels, the latter on a field of 64 by 64 with y pointing up, while
 * the chat window comes from PaintSkin. PaintSocialArt paints five sign shapes twice, in a warm
 * and a cool colour.
 */
#include <fmt/core.h>

#include "tools/drawing/skin.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

namespace {

Painting Bubble(Color fill, Color rim, float corner) {
    constexpr int Side = 24;
    Painting art(Side, Side);
    art.Paint(Box({0, 0, Side, Side}, corner), rim);
    // The fill lies one pixel further in, and its corner is one smaller so that both curves share
    // a centre and the rim stays equally thick.
    art.Paint(Box({1, 1, Side - 2, Side - 2}, corner - 1), fill);
    return art;
}

/// On 64 pixels: a sword, a bow, a staff, a sun and a claw.
Shape ClassSign(int family) {
    switch (family) {
        case 0:
            return Both(Polygon({{24, 19}, {19, 24}, {47, 52}, {55, 55}, {52, 47}}),
                        Both(Line({15, 31}, {31, 15}, 4), Line({12, 12}, {23, 23}, 5)));
        case 1:
            // The bow is a ring cut off left of x 24. At x 25 a circle of radius 25 around (18,
            // 32) reaches 24 up and down, so the string from y 9 to 55 meets its ends.
            return Both(Both(Shared(Ring(Disc({18, 32}, 25), 4), Box({24, 0, 40, 64})),
                             Line({25, 9}, {25, 55}, 1.5f)),
                        Both(Line({10, 32}, {52, 32}, 2.5f), Polygon({{50, 37}, {60, 32}, {50, 27}})));
        case 2:
            return Both(Line({14, 10}, {36, 36}, 4.5f), Both(Ring(Disc({43, 44}, 10), 3), Disc({43, 44}, 5)));
        case 3:
            return Both(Ring(Disc({32, 32}, 13), 3.5f),
                        Both(Line({32, 7}, {32, 57}, 5), Line({7, 32}, {57, 32}, 5)));
        default:
            return Both(
                Polygon({{22, 10}, {38, 54}, {45, 50}}),
                Both(Polygon({{10, 18}, {23, 54}, {30, 51}}), Polygon({{36, 9}, {50, 46}, {56, 41}})));
    }
}

}  // namespace

void PaintSocialArt(Pack& pack) {
    pack.Add("UI/ZO/pm_window.png", PaintSkin("tooltip", 287, 177).Png());
    pack.Add("UI/ZO/pm_bubble_in.png", Bubble(Rgb(0x2E2A24), Rgb(0x6E5C34), 7).Png());
    pack.Add("UI/ZO/pm_bubble_out.png", Bubble(Rgb(0x1F2C38), Rgb(0x44627C), 7).Png());
    pack.Add("UI/ZO/pm_send.png", Bubble(Rgb(0x6F5514), Rgb(0xC9A227), 5).Png());
    constexpr int Families = 5;
    for (int index = 0; index < 2 * Families; ++index) {
        Painting art(64, 64);
        // Index 7 is family 2, the staff, in the second colour.
        art.Paint(ClassSign(index % Families), Rgb(index < Families ? 0xFFD2B8 : 0xCFE4FF));
        pack.Add(fmt::format("UI/ZO/class_{}.png", index), art.Png());
    }
}

}  // namespace ZoMobile::Tools
