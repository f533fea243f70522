#include <cmath>

#include "base/text.h"
#include "tools/drawing/icon_brush.h"
#include "tools/pack/pack.h"
#include "tools/tables/cape_source.h"

namespace ZoMobile::Tools {

namespace {

constexpr int Pixels = 64, Grades = 5;
constexpr Vec2 Middle{16, 16};
constexpr Color Gold = Rgb(0xE3B341), Steel = Rgb(0xD7DFE8);

template <class Draw>
void Add(Pack& pack, const std::string& path, Draw draw) {
    IconBrush brush(Pixels);
    draw(brush);
    pack.Add(path + ".png", brush.Picture().Png());
}

Shape PatternShape(int pattern) {
    switch (pattern) {
        case 1:
            return Both(Line({9, 0}, {9, 32}, 3), Line({23, 0}, {23, 32}, 3));
        case 2:
            return Both(Line({0, 0}, {32, 32}, 3.5f), Line({0, 32}, {32, 0}, 3.5f));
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

void AddCapes(Pack& pack) {
    for (int i = 0; const CapeSource::Cloth& cloth : CapeSource::Cloths)
        Add(pack, "ZoCapes/cloak_c_0" + std::to_string(i++), [&](IconBrush& brush) {
            brush.Fill(Box({-1, -1, 34, 34}), [&](Vec2 p) {
                const float fold = std::sin((p.x - 16) * (0.7f + p.y / 80));
                return p.y < 2 || p.y > 30 ? Toned(Gold, 0.2f * fold - 0.2f)
                                           : Toned(Rgb(cloth.color), 0.12f * fold - 0.08f);
            });
        });
    for (int pattern = 1; pattern < std::ssize(CapeSource::Patterns); ++pattern)
        Add(pack, "ZoCapes/cloak_m_0" + std::to_string(pattern),
            [&](IconBrush& brush) { brush.Solid(PatternShape(pattern), Gold, 1); });

    const auto capes = CapeSource::All();
    ByteWriter table;
    table.Put(std::uint16_t(capes.size()));
    for (const CapeSource& cape : capes) {
        const std::string name = LatinFromText(cape.name);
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
                brush.Solid(Star({16, 18}, 8 - flag, 8.5f, 3.6f), flag < 2 ? Gold : Steel, 1);
            });
    AddCapes(pack);
}

}  // namespace ZoMobile::Tools
