/*
 * Makes the pictures that announce kills: digits and titles in metal letters, medals by rank, and
 * dark bands, and adds them to the pack. Lettered, Band and Medal each return a finished Painting,
 * and PaintKillBanners feeds them from tables of words and colours. The table of titles also
 * colours the medals, so the order of its entries matters. Paintings are counted in pixels from
 * the lower left, medals in the brush's own measure around (16, 16).
 */
#include <glm/common.hpp>

#include "base/numbers.h"
#include "tools/drawing/icon_brush.h"
#include "tools/drawing/lettering.h"
#include "tools/drawing/skin.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

namespace {

constexpr Color Gold = Rgb(0xE3B341);

/// Letters of metal with a dark line around them.
Painting Lettered(const Bytes& font, std::string_view text, int width, int height, const Color& metal) {
    // Size and places follow the height, so digits 104 high and titles 80 high keep the same
    // proportions.
    const float size = 0.86f * float(height);
    const Lettering letters(font, text, size, size * 0.02f, width, 0.19f * float(height));
    Painting face(width, height), all(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            face.At(x, y) = {Vec3(Toned(metal, 1.5f * (float(y) / float(height) - 0.4f))),
                             letters.At(Vec2(x, y))};
    // A second pass, because it reads the alpha of neighbours on all sides, which the first must
    // have finished.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int dy = -2; dy <= 4; dy += 2)
                for (int dx = -3; dx <= 3; dx += 2) {
                    const float near = face.At(Clamp(x + dx, 0, width - 1), Clamp(y + dy, 0, height - 1)).a;
                    all.At(x, y).a = std::max(all.At(x, y).a, 0.9f * near);
                }
    // The face comes last and covers the dark copy, which then shows only around the letters.
    all.Lay(face, 0, 0);
    return all;
}

/// A dark band between two lines, fading at both ends.
Painting Band(int width, int height, const Color& line) {
    Painting band(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            // Fades in over the outer fifth at each end, about 51 pixels on a band 256 wide.
            const float in = glm::smoothstep(0.0f, 0.2f, float(std::min(x, width - 1 - x)) / float(width));
            const int edge = std::min(y, height - 1 - y);
            // The ground takes on up to 0.3 of the line's colour, and about 0.11 nine pixels from
            // the edge.
            const Vec3 ground = Mixed(Vec3(Rgb(0x0B0D12)), Vec3(line), 0.3f * std::exp(-float(edge) / 9));
            band.At(x, y) = edge < 3 ? Color(Vec3(line), in) : Color(ground, 0.84f * in);
        }
    return band;
}

/// Crossed blades behind a stone; the higher the rank, the more rays.
Painting Medal(const Color& stone, int rank) {
    IconBrush brush(160);
    brush.Glow(Disc({16, 16}, 8), {Vec3(stone), 0.7f}, 7);
    brush.Solid(Star({16, 16}, 4 + rank, 13, 8), Toned(Gold, -0.15f), 1.2f);
    for (float turn : {-45.0f, 45.0f}) {
        // Blade and grip are drawn upright and then turned about the middle. Upright the tip
        // reaches y 33; turned by 45 degrees it comes to about 28.
        brush.Solid(Turned(Taper({16, 5}, {16, 33}, 3.2f, 0.8f), {16, 16}, turn), Rgb(0xD6DCE2), 1);
        brush.Solid(Turned(Both(Line({13, 5}, {19, 5}, 1.4f), Line({16, 0}, {16, 5}, 1.8f)), {16, 16}, turn),
                    Gold, 1);
    }
    brush.Solid(Disc({16, 16}, 6.6f), Gold, 1.2f);
    brush.Solid(Star({16, 16}, 4, 5.6f, 4), stone, 2.4f);
    return brush.Picture();
}

}  // namespace

void PaintKillBanners(Pack& pack) {
    // The font is asked of the pack, so it has to be available there under this path.
    const Bytes font = pack.Take("UI/FarholtZO/Fonts/Cinzel-ExtraBold.ttf");
    auto add = [&](const std::string& name, const Painting& picture) {
        pack.Add("UI/ZO/" + name + ".png", picture.Png());
    };

    for (int digit = 0; digit < 10; ++digit)
        add("kill_digit_" + std::to_string(digit), Lettered(font, std::to_string(digit), 72, 104, Gold));
    constexpr struct {
        const char *name, *words;
        std::uint32_t color;
    } titles[] = {{"first", "FIRST KILL", 0xC9CED6},        {"double", "DOUBLE KILL", 0xC9CED6},
                  {"multi", "MULTI KILL", 0xE3B341},        {"diamond", "DIAMOND KILL", 0x9CE4F2},
                  {"emerald", "EMERALD KILL", 0x2FBE77},    {"dominating", "DOMINATING", 0xE8822C},
                  {"ruby", "RUBY KILL", 0xE0433C},          {"olvine", "OLVINE KILL", 0xA8C84A},
                  {"sapphire", "SAPPHIRE KILL", 0x4B84F0},  {"legend", "LEGEND KILL", 0xB56CE8},
                  {"legendary", "LEGENDARY", 0xF2C24A},     {"hero", "LEGENDARY HERO", 0xF2C24A},
                  {"unstoppable", "UNSTOPPABLE", 0xFF6A3C}, {"dorvak", "DORVAK HERO", 0xFF9687},
                  {"aurenth", "AURENTH HERO", 0x71D7FF},    {"assist", "ASSIST", 0x9CC4F2}};
    for (const auto& title : titles)
        add(std::string("kill_title_") + title.name, Lettered(font, title.words, 720, 80, Rgb(title.color)));
    // Ranks 0 to 12 borrow the colours of the first 13 titles, so a title put in among those
    // shifts the medals. Two ranks share a number of rays: rank 7 has the colour of "olvine" and 4
    // + 3 = 7 rays.
    for (int rank = 0; rank <= 12; ++rank)
        add("kill_rank_" + std::to_string(rank), Medal(Rgb(titles[rank].color), rank / 2));
    constexpr std::uint32_t lines[] = {0xAEB8C4, 0xE3B341, 0xB56CE8, 0xE8622C, 0xE0433C};
    for (int band = 0; band < 5; ++band)
        add("kill_band_" + std::to_string(band), Band(256, 128, Rgb(lines[band])));

    // The feed cuts its frame out of a larger sheet.
    Painting sheet(992, 397);
    // Leaves 10 pixels free at both sides, 122 below and 100 above. Whoever cuts the frame out
    // depends on these numbers.
    sheet.Lay(Band(972, 175, Gold), 10, 122);
    add("KillFeed/kill_feed_frame", sheet);
    Painting header = PaintSkin("panel", 357, 66);
    // PaintSkin counts in units but Lay in pixels: margins of 20 and 13 units are 40 and 26 at two
    // pixels to the unit, so they are tied to SkinPixels.
    header.Lay(PaintSkin("title", 317, 40), 40, 26);
    add("ms_header", header);
    add("ms_body", Band(420, 76, Gold));
}

}  // namespace ZoMobile::Tools
