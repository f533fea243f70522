/*
 * Paints a window with two pages, its buttons and arrows, the header of the quick bar and a
 * glowing ring. Page lays the frame that both pages share, and each page adds its own pieces in
 * order, later ones on top. The pieces come from Part, which has PaintSkin paint at two pixels a
 * unit and Halved bring that down to one. Pieces that AddHuntArt takes straight from PaintSkin
 * keep the two pixels.
 */
#include <cmath>
#include <numbers>

#include "base/numbers.h"
#include "tools/drawing/skin.h"
#include "tools/pack/pack.h"
#include "ui/farholt_theme.h"

namespace ZoMobile::Tools {

namespace {

// ---- The pages of the main window; a pixel is a unit here

constexpr int PageWidth = 991, PageHeight = 928;

// Four pixels become one, each weighed by its alpha, or clear ones would darken the edges: two
// opaque red ones and two clear ones give full red at alpha 0.5. Where all four are clear, the new
// pixel is left as it was.
Painting Halved(Painting fine) {
    static_assert(SkinPixels == 2);
    Painting half(fine.Width() / 2, fine.Height() / 2);
    for (int y = 0; y < half.Height(); ++y)
        for (int x = 0; x < half.Width(); ++x) {
            Color sum(0);
            for (int i = 0; i < 4; ++i) {
                const Color pixel = fine.At(2 * x + i % 2, 2 * y + i / 2);
                sum += Color(Vec3(pixel) * pixel.a, pixel.a);
            }
            if (sum.a > 0) half.At(x, y) = Color(Vec3(sum) / sum.a, sum.a / 4);
        }
    return half;
}

/// Frames are painted small and stretched, which is much quicker.
Painting Part(const char* name, int width, int height) {
    const int border = SkinBorder(name), small = 2 * border + 16;
    // Stretching needs a border and sides longer than the small frame's; this also keeps the
    // divisor in from above 0.
    if (!border || std::min(width, height) <= small) return Halved(PaintSkin(name, width, height));
    Painting frame = Halved(PaintSkin(name, small, small)), whole(width, height);
    // Both borders are copied as they are, and the 16 pixels between them are stretched. With a
    // border of 10, small is 36, and a side of 100 takes its pixel 50 from 10 + 40 * 16 / 80 = 18
    // and its last, 99, from 35.
    auto from = [&](int at, int size) {
        return at < border           ? at
               : at >= size - border ? at - size + small
                                     : border + (at - border) * 16 / (size - 2 * border);
    };
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) whole.At(x, y) = frame.At(from(x, width), from(y, height));
    return whole;
}

struct Page {
    Painting art{PageWidth, PageHeight};

    /// From the upper left corner.
    void Lay(const char* part, int x, int y, int width, int height) {
        // A painting counts y from below: the title at 10 with a height of 74 lands at 928 - 10 -
        // 74 = 844.
        art.Lay(Part(part, width, height), x, PageHeight - y - height);
    }

    Page() {
        Lay("window", 0, 0, PageWidth, PageHeight);
        Lay("title", 8, 10, PageWidth - 16, 74);
        Lay("close", 936, 22, 46, 46);
        for (int x : {52, 604}) Lay("button", x, 96, 332, 42);
    }
};

constexpr int Columns[] = {82, 373, 664};

Painting MainPage() {
    Page page;
    for (int x : {39, 351, 664}) page.Lay("panel", x, 162, 298, 198);
    for (int x : {47, 120, 192, 265, 359, 433, 505, 579, 672, 746, 819, 892})
        for (int y : {213, 287}) page.Lay("slot", x, y, 62, 62);
    page.Lay("panel", 39, 372, 923, 198);
    for (int x : Columns)
        for (int y : {386, 482}) page.Lay("title", x, y, 252, 33);

    page.Lay("panel", 122, 576, 348, 322);
    for (int x : {145, 224}) page.Lay("slot", x, 637, 59, 60);
    for (int y : {637, 675}) page.Lay("button", 294, y, 26, 26);
    for (int y : {746, 831}) {
        // The bar and both signs share a middle line: y + 18 + 14 / 2 and y + 2 + 46 / 2 are both
        // y + 25.
        page.Lay("minus", 140, y + 2, 45, 46);
        page.Lay("bar", 196, y + 18, 198, 14);
        page.Lay("plus", 413, y + 2, 46, 46);
    }

    page.Lay("button", 478, 582, 24, 24);
    page.Lay("field", 654, 577, 258, 34);
    page.Lay("panel", 524, 616, 388, 282);
    page.Lay("plus", 855, 621, 39, 35);
    page.Lay("list", 540, 661, 354, 110);
    for (int x : {542, 722}) page.Lay("button", x, 835, 171, 42);
    return page.art;
}

Painting MiscPage() {
    Page page;
    page.Lay("panel", 39, 162, 913, 262);
    for (int x : Columns) page.Lay("field", x + 60, 356, 132, 42);
    page.Lay("list", 39, 440, 913, 458);
    return page.art;
}

Painting Tick() {
    constexpr int side = 52;
    Painting tick(side, side);
    tick.Paint(Both(Line({11, 27}, {22, 14}, 7), Line({22, 14}, {42, 40}, 7)), FarholtTheme::Gold);
    return tick;
}

/// Lit in a colour, or dark.
Painting Half(Color light) {
    // A light without alpha asks for the disabled button, and painting it then adds nothing. The
    // size here is in units; Width below gives pixels, 250 for 125.
    Painting half = PaintSkin("button", 125, 42, light.a > 0 ? SkinState::Normal : SkinState::Disabled);
    half.Paint(Box({5, 5, float(half.Width() - 10), float(half.Height() - 10)}, 6), light);
    return half;
}

// ---- The quick bar's header, at two pixels a unit

Painting HeaderSheet() {
    constexpr int left = 305, top = 123, width = 187, height = 35, sheetHeight = 256;
    // Takes units from the upper left and gives pixels from the lower left: (0.5, 31.5) becomes
    // (1, 7), the lower left corner that Box wants.
    auto at = [](float x, float y) { return Vec2(x, height - y) * float(SkinPixels); };
    Painting header(width * SkinPixels, height * SkinPixels);
    // The client paints one sign over with the column beside it, so the plate is the same from left to right.
    const Shape plate = Box({at(0.5f, 31.5f).x, at(0.5f, 31.5f).y, 372, 62}, 8);
    header.Paint(plate,
                 [](Vec2 pixel) { return Color(Mixed(Rgb(0x0E1016), Rgb(0x2A3040), pixel.y / 70), 0.94f); });
    header.Paint(Ring(plate, 1.6f), Rgb(0xA88826));
    for (float x : {106.5f, 157.0f}) header.Paint(Line(at(x, 6), at(x, 26), 1.2f), FarholtTheme::Border);
    header.Paint(Polygon({at(113, 22.5f), at(126, 15), at(113, 7.5f)}), Rgb(0x6EEB78));
    header.Paint(Box({at(136.5f, 21.5f).x, at(136.5f, 21.5f).y, 26, 26}, 3), FarholtTheme::Error);

    const Vec2 hub = at(172, 15.5f);
    // A gear: its radius of 15 swings by 2.5 eight times around, and the clamp cuts the waves flat
    // into teeth.
    header.Paint(Without(
                     [hub](Vec2 pixel) {
                         const Vec2 out = pixel - hub;
                         return glm::length(out) - 15 -
                                Clamp(6 * std::cos(8 * std::atan2(out.y, out.x)), -2.5f, 2.5f);
                     },
                     Disc(hub, 6)),
                 FarholtTheme::Gold);
    Painting sheet(512 * SkinPixels, sheetHeight * SkinPixels);
    // The header's place, 305 from the left and 256 - 123 - 35 = 98 from below, becomes (610, 196)
    // in pixels.
    sheet.Lay(header, left * SkinPixels, (sheetHeight - top - height) * SkinPixels);
    return sheet;
}

// ---- The ring: clear inside, a glow towards its rim, and diamonds that show its turning

Painting AreaRing() {
    constexpr int side = 1024, diamonds = 48;
    constexpr float middle = side / 2.0f, rim = middle * 63 / 64,
                    sector = 2 * std::numbers::pi_v<float> / diamonds;
    Painting ring(side, side);
    for (int y = 0; y < side; ++y)
        for (int x = 0; x < side; ++x) {
            const Vec2 out = Vec2(x, y) + 0.5f - middle;
            const float inside = rim - glm::length(out);
            // The distance along the rim to the nearest of 48 even directions, at most half a
            // sector or about 33 pixels either way.
            const float along = std::remainder(std::atan2(out.y, out.x), sector) * rim;
            // The rim lies 504 pixels from the middle, so the line, which is gone 6 pixels beyond
            // it, still fits into 512.
            const float line = Clamp01(6 - std::abs(inside)),
                        glow = inside < 0 ? 0 : 0.55f * std::exp(-inside / 40);
            // Adding both distances makes a diamond, 10 pixels from its middle to each tip, with
            // the middle 22 inside the rim.
            const float diamond = Clamp01(10 - std::abs(along) - std::abs(inside - 22));
            // The strongest of the three wins; at the rim, line and glow together would pass full
            // alpha.
            ring.At(x, y) = Rgb(0x4FE8DC, std::max({0.9f * line, glow, 0.8f * diamond}));
        }
    return ring;
}

}  // namespace

void AddHuntArt(Pack& pack) {
    const std::pair<const char*, Painting> pictures[] = {{"dg_main", MainPage()},
                                                         {"dg_misc", MiscPage()},
                                                         {"dg_tl_on", Half(Rgb(0x2F9E55, 0.6f))},
                                                         {"dg_tl_off", Half(Color(0))},
                                                         {"dg_tr_on", Half(Rgb(0x9E3A2F, 0.55f))},
                                                         {"dg_tr_off", Half(Color(0))},
                                                         {"dg_tick", Tick()},
                                                         {"dg_thumb", PaintSkin("primary", 20, 46)},
                                                         {"dg_header", PaintSkin("title", 255, 34)},
                                                         {"dg_arrow_l", PaintSkin("left", 45, 50)},
                                                         {"dg_arrow_r", PaintSkin("right", 46, 50)}};
    for (const auto& [name, picture] : pictures)
        pack.Add(std::string("UI/ZO/quor_genie/") + name + ".png", picture.Png());
    pack.Add("UI/ZO/re_auto_02.png", HeaderSheet().Png());
    pack.Add("UI/ZO/genie_circle_03.png", AreaRing().Png());
}

}  // namespace ZoMobile::Tools
