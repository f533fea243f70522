/*
 * Paints window frames, slot rims and ranking bars and adds them to the pack. The two frames are
 * put together on a Sheet, which takes units from the upper left corner; rims and bars are painted
 * straight into pixels counted from the lower left. The two public functions are independent of
 * each other.
 */
#include <cmath>

#include "tools/drawing/skin.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

namespace {

/// A picture of the house's parts, placed in units from its upper left corner.
struct Sheet {
    Painting art;
    // In units, unlike the height of the painting, which is in pixels; Lay needs it to turn y
    // over.
    int height;

    Sheet(int width, int height) : art(width * SkinPixels, height * SkinPixels), height(height) {}
    void Lay(const char* part, int x, int y, int w, int h) {
        art.Lay(PaintSkin(part, w, h), x * SkinPixels, (height - y - h) * SkinPixels);
    }
};

void AddContentsFrame(Pack& pack) {
    Sheet sheet(708, 790);
    sheet.Lay("window", 20, 8, 668, 760);
    sheet.Lay("title", 170, 22, 345, 52);
    sheet.Lay("close", 616, 54, 58, 56);
    // Twenty-five slots. The rows are 109 apart, but the columns step by 111, 117, 116 and 112, so
    // their places are listed and not calculated.
    for (int y : {152, 261, 370, 479, 588})
        for (int x : {77, 188, 305, 421, 533}) sheet.Lay("slot", x, y, 98, 98);
    sheet.Lay("left", 205, 690, 66, 54);
    sheet.Lay("right", 435, 690, 66, 54);
    pack.Add("UI/ZO/cx_window.png", sheet.art.Png());
}

void AddExchangeFrames(Pack& pack) {
    Sheet sheet(458, 454);
    sheet.Lay("window", 40, 50, 378, 402);
    sheet.Lay("list", 58, 192, 340, 204);
    sheet.Lay("button", 90, 401, 132, 36);
    sheet.Lay("button", 234, 401, 132, 36);
    pack.Add("UI/ZO/rce_window.png", sheet.art.Png());
    // These lie over the icons.
    auto rim = [&](const std::string& name, Color color, float width) {
        Painting picture(128, 128);
        // Only the ring is painted, and the middle stays clear. It lies 8 pixels in from the
        // picture's edge.
        picture.Paint(Ring(Box({8, 8, 112, 112}, 10), width), color);
        pack.Add("UI/ZO/" + name + ".png", picture.Png());
    };
    rim("rce_slot", Rgb(0x77808E), 3);
    rim("rce_slot_sel", Rgb(0xFFD75E), 9);
    rim("rce_base", Rgb(0xC9A227), 4);
}

}  // namespace

void AddUpgradeArt(Pack& pack) {
    AddContentsFrame(pack);
    AddExchangeFrames(pack);
}

void AddRankingArt(Pack& pack) {
    // Three tiers with six frames each, and a fourth column of three that stand still.
    constexpr std::uint32_t tiers[] = {0x9A7417, 0x6C7686, 0x85532A, 0x2C6E6B, 0x3A5686, 0x4A4358};
    Painting bars(512, 512);
    auto bar = [&](int tier, float left, int row, float gleam) {
        // Row 0 is the uppermost: its lower edge is at 512 - 11 - 27 = 474, and each further row
        // lies 32 lower.
        const Rect area{left, 512 - 11 - 32 * float(row) - 27, 114, 27};
        bars.Paint(Box(area, 6), [&](Vec2 at) {
            // A soft gleam around left + gleam. Brightness falls from 1.3 at its centre to 0.8 far
            // away, and at 16 pixels off it is about 0.98.
            const float light = std::exp(-std::pow((at.x - left - gleam) / 16, 2.0f));
            return Color(Vec3(Rgb(tiers[tier])) * (0.8f + 0.5f * light), 0.9f);
        });
    };
    for (int tier = 0; tier < 3; ++tier) {
        for (int frame = 0; frame < 6; ++frame)
            bar(tier, 12 + 128 * float(tier), frame, 12 + 18 * float(frame));
        // A gleam 100 pixels left of the bar adds practically nothing, so these stay at an even
        // 0.8.
        bar(tier + 3, 391, tier, -100);
    }
    pack.Add("UI/ZO/re_loyalty_mark.png", bars.Png());

    Painting slots(941, 261);
    // The frame sits in the lower right corner, 3 pixels from both edges; the rest of the large
    // sheet stays unpainted.
    slots.Paint(Ring(Box({882, 3, 56, 54}, 5), 2), Rgb(0xC9A227));
    pack.Add("UI/FarholtZO/Menu/ak_re_attendance_check.png", slots.Png());
}

}  // namespace ZoMobile::Tools
