/*
 * Supplies the hub's look: colours as hex text, names for zone numbers, and sprites for its shapes
 * and glyphs. The sprite functions differ in key, border and painter and leave the rest to Kept.
 * It paints a shape on first use and returns the same sprite afterwards.
 */
#include "windows/social/hub/skin.h"

#include <fmt/core.h>

#include <algorithm>
#include <array>
#include <map>

#include "base/numbers.h"

namespace ZoMobile::SocialHubSkin {

namespace {

/// Shapes have so many pixels for a unit.
constexpr int Scale = 2;
constexpr float FrameWidth = 3;

// The key must tell apart whatever the painter captures, such as the radius. Each painter type has
// a map of its own, since a static in a template belongs to one instantiation.
template <class Painter>
Ref<Sprite> Kept(const std::string& key, int border, Painter paint) {
    static std::map<std::string, Ref<Sprite>> sprites;
    Ref<Sprite>& sprite = sprites[key];
    // A sprite that has lost its picture is painted again under the same key.
    if (sprite && sprite->Picture()) return sprite;
    auto [side, pixels] = paint();
    auto texture = Texture::Make(side, side, std::move(pixels), TextureFormat::Alpha8);
    // The texture gets a way to paint its pixels anew. This copy of paint outlives the call, so
    // painters must capture by value.
    texture->ReleasePixels([paint] { return paint().pixels; });
    const auto whole = static_cast<float>(side);
    return sprite =
               Sprite::Make(texture, {0, 0, whole, whole}, Vec4(static_cast<float>(border)), 100 * Scale);
}

struct ZoneRow {
    std::array<std::uint8_t, 5> zones;  ///< filled up with 0
    const char* name;
};

constexpr ZoneRow ZoneRows[] = {
    {{1, 5, 6}, "Brackwold Castle"},
    {{2, 7, 8}, "Aurenth Castle"},
    {{11, 13, 14}, "Dorvak Ulvenor"},
    {{12, 15, 16}, "Aurenth Ulvenor"},
    {{21, 22, 23, 24, 25}, "Havelmere"},
    {{29}, "Eski Yol"},
    {{30}, "Cairnhold"},
    {{31}, "Sisli Geçit"},
    {{32}, "Desperation Abyss"},
    {{33}, "Hell Abyss"},
    {{34}, "Dragon Cave"},
    {{35}, "Cairnhold Castellan"},
    {{36}, "Cairnhold Mahzeni"},
    {{48}, "Arena"},
    {{51}, "Kum Arenası"},
    {{52}, "Taş Arenası"},
    {{53}, "Kül Arenası"},
    {{54}, "Buz Arenası"},
    {{55}, "Yıkık Tapınak"},
    {{56}, "Kayıp Tapınak"},
    {{61}, "Sancak Vadisi"},
    {{62}, "Rennic Prairie"},
    {{63}, "Kızıl Yamaç"},
    {{64}, "Rüzgârlı Ova"},
    {{65}, "Tuzlu Kıyı"},
    {{66}, "Demir Boğaz"},
    {{69}, "Karlı Meydan"},
    {{71}, "Grestan Land"},
    {{72}, "Selvora"},
    {{73}, "Grestan Land Base"},
    {{75}, "Kurak Yayla"},
    {{76}, "Sınır Karakolu"},
    {{77, 78}, "Klan Meydanı"},
    {{81, 82, 83}, "Monster Stone"},
    {{84}, "Border Defence War"},
    {{85}, "Kargaşa Zindanı"},
    {{86}, "Kale Dibi"},
    {{87}, "Gölge Dağı"},
    {{89}, "Son Siper"},
    {{92}, "Prison"},
    {{93}, "Derin Mağara"},
    {{94}, "Unutulmuş Mahzen"},
    {{95}, "Yalnız Kule"},
    {{96, 97, 98, 99}, "Turnuva Alanı"},
};

}  // namespace

// Leaves out alpha and expects channels from 0 to 1: 0.2 becomes 51 and so 33, while a value above
// 1 would give more than two digits.
std::string Hex(const Color& color) {
    return fmt::format("{:02X}{:02X}{:02X}", RoundToInt(color.r * 255), RoundToInt(color.g * 255),
                       RoundToInt(color.b * 255));
}

std::string Zone(std::uint8_t zone) {
    // Zone 0 must be excluded because short rows are filled up with 0; it would otherwise match
    // the first row. A number without a row, such as 40, gives "Bölge 40".
    for (const ZoneRow& row : ZoneRows)
        if (zone != 0 && std::count(row.zones.begin(), row.zones.end(), zone) > 0) return row.name;
    return fmt::format("Bölge {}", zone);
}

Ref<Sprite> Round(int radius) {
    // The border covers the rounded corner and 2 pixels more, 34 for a radius of 16, so that
    // stretching leaves the corners in shape.
    return Kept(fmt::format("r{}", radius), Scale * radius + 2,
                [radius] { return SocialHubGlyph::Round(Scale * radius); });
}

Ref<Sprite> Frame(int radius) {
    return Kept(fmt::format("f{}", radius), Scale * radius + 2,
                [radius] { return SocialHubGlyph::Frame(Scale * radius, FrameWidth); });
}

Ref<Sprite> Tab(bool frame) {
    // The two keys keep the filled and the framed tab apart.
    return Kept(frame ? "tabf" : "tab", 34,
                [frame] { return SocialHubGlyph::Tab(32, frame ? FrameWidth : 0); });
}

Ref<Sprite> Disc() {
    return Kept("disc", 0, [] { return SocialHubGlyph::Disc(48, 0); });
}

Ref<Sprite> Glow() {
    return Kept("glow", 0, [] { return SocialHubGlyph::Disc(64, 24); });
}

Ref<Sprite> Glyph(SocialGlyph icon) {
    return Kept(fmt::format("g{}", static_cast<int>(icon)), 0,
                [icon] { return SocialHubGlyph::Render(icon); });
}

}  // namespace ZoMobile::SocialHubSkin
