/*
 * Paints the clans' flags and capes and writes the table of the cape shop. AddClanArt is the way
 * in: it paints the flags and leaves the rest to AddCapes, which takes its cloths, patterns and
 * prices from CapeSource. The pictures go through Add, which draws on a fresh brush and packs the
 * result at once, so the drawing lambdas may refer to locals. Places are in units of a square 32
 * wide, whatever the number of pixels.
 */
#include <fmt/format.h>

#include <cmath>

#include "base/text.h"
#include "tools/drawing/icon_brush.h"
#include "tools/pack/pack.h"
#include "tools/tables/cape_source.h"

namespace ZoMobile::Tools {

namespace {

constexpr int Pixels = 64, CapePixels = 128, Grades = 5;
constexpr Vec2 Middle{16, 16};
constexpr Color Gold = Rgb(0xE3B341), Steel = Rgb(0xD7DFE8);

template <class Draw>
void Add(Pack& pack, const std::string& path, Draw draw, int pixels = Pixels) {
    IconBrush brush(pixels);
    draw(brush);
    pack.Add(path + ".png", brush.Picture().Png());
}

Shape PatternShape(int pattern) {
    switch (pattern) {
        case 1:
            return Both(Line({5.5f, 0}, {5.5f, 32}, 2), Line({26.5f, 0}, {26.5f, 32}, 2));
        case 2:
            return Both(Line({6, 6}, {26, 26}, 3.5f), Line({6, 26}, {26, 6}, 3.5f));
        case 3:
            return Crescent(Middle, 10, {20, 18}, 8.5f);
        case 4:
            return Both(Taper({16, 9}, {4, 24}, 6, 1), Taper({16, 9}, {28, 24}, 6, 1));
        case 5:
            return Ring(Polygon({{16, 4}, {26, 16}, {16, 28}, {6, 16}}), 3);
        default:
            return Both(Ring(Disc(Middle, 10), 2.5f), Disc(Middle, 4));
    }
}

void AddCloth(Pack& pack, int number, Color color, bool royal) {
    auto draw = [&](IconBrush& brush) {
        brush.Fill(Box({-1, -1, 34, 34}), [&](Vec2 p) {
            // The folds grow tighter with height, from 0.7 at y 0 to 1.1 at y 32.
            const float fold = std::sin((p.x - 16) * (0.7f + p.y / 80));
            // Fur is decided first and reaches farther in than the gold hem, so a royal cloth
            // shows no hem.
            if (royal && (p.y < 3 || p.y > 28 || std::abs(p.x - 16) > 13.5f))
                return Toned(Steel, Noise(p * 1.4f, 64) > 0.78f ? -0.8f : 0.4f);  // fur
            return p.y < 1.2f || p.y > 30.5f ? Toned(Gold, 0.2f * fold - 0.2f)
                                             : Toned(color, 0.09f * fold - 0.06f);
        });
        if (royal) brush.Solid(Star({16, 10}, 8, 5.5f, 2.6f), Gold, 1);
    };
    Add(pack, fmt::format("ZoCapes/cloak_c_{:02}", number), draw, CapePixels);
}

void AddCapes(Pack& pack) {
    // A cloth's place in the list is the number in its file name, so a new one in the middle
    // renames those after it. Royal cloths bring their own ids, which must stay clear of these
    // numbers.
    for (int i = 0; const auto& cloth : CapeSource::Cloths) AddCloth(pack, i++, Rgb(cloth.color), false);
    for (const auto& cloth : CapeSource::RoyalCloths) AddCloth(pack, cloth.id, Rgb(cloth.color), true);
    for (int pattern = 1; pattern < std::ssize(CapeSource::Patterns); ++pattern) {
        // Stripes run all the way; a sign leaves the upper half to the clan's mark.
        const Shape whole = PatternShape(pattern);
        // The sign shrinks to 0.7 of its width and half its height around (16, 9.5): a disc of
        // radius 10 then reaches from y 4.5 to 14.5. The factor 1.2 moves no edge, as the edge
        // lies at 0.
        const Shape low = [whole](Vec2 p) {
            return whole((p - Vec2(16, 9.5f)) / Vec2(0.7f, 0.5f) + Middle) * 1.2f;
        };
        auto draw = [&](IconBrush& brush) {
            brush.Flat(Without(Box({-1, -1, 34, 34}), Box({1.4f, -2, 29.2f, 36})), Toned(Gold, -0.15f));
            brush.Solid(pattern == 1 ? whole : low, Gold, 1);
        };
        Add(pack, "ZoCapes/cloak_m_0" + std::to_string(pattern), draw, CapePixels);
    }

    const auto capes = CapeSource::All();
    ByteWriter table;
    table.Put(std::uint16_t(capes.size()));
    for (const CapeSource& cape : capes) {
        const std::string name = LatinFromText(cape.name);
        // Each value is written as wide as its field in CapeSource, so another type there changes
        // the file's layout. The length before a name counts the bytes of the converted text.
        table.Put(cape.id).Put(cape.price).Put(cape.points).Put(cape.grade).Put(cape.length);
        table.Put(std::uint16_t(name.size())).Append(AsBytes(name));
    }
    pack.Add("UI/ZO/cape_shop.bytes", table.Release());
}

}  // namespace

void AddClanArt(Pack& pack) {
    for (int flag = 0; flag < Grades; ++flag)
        for (const char* ending : {"", "_64x64"})
            Add(pack, "UI/ZO/mark_flag0" + std::to_string(flag) + ending, [&](IconBrush& brush) {
                brush.Solid(Polygon({{5, 30}, {27, 30}, {27, 9}, {16, 2}, {5, 9}}), Rgb(0x2B3340), 2);
                // The star loses a point with each flag, from 8 down to 4.
                brush.Solid(Star({16, 18}, 8 - flag, 8.5f, 3.6f), flag < 2 ? Gold : Steel, 1);
            });
    AddCapes(pack);
}

}  // namespace ZoMobile::Tools
