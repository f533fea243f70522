/*
 * Paints small sprites from formulas. Each public function hands a key, a size, a border and a
 * formula for one pixel to Painted, which makes the sprite at the first call and later returns the
 * one kept under that key. Glyph stands between for white shapes that are given as an inside test.
 * All share one table, so each picture needs a key of its own.
 */
#include "windows/merchants/stalls/stall_art.h"

#include <algorithm>
#include <map>

#include "catalogs/lazy_table.h"
#include "engine/draw/painted_texture.h"

namespace ZoMobile::StallArt {

namespace {

Color Byte(float red, float green, float blue, float alpha = 255) {
    return Color(red, green, blue, alpha) / 255.0f;
}

/// The formula gets a pixel from the lower left, and how many lie between it and the nearest edge.
Ref<Sprite> Painted(std::string_view key, Vec2 size, float border, std::function<Color(Vec2, float)> color) {
    // The table keeps the view and not its text, so a key must live as long as the table, as
    // literals do. For a known key the size, border and formula are ignored.
    static LazyTable<std::map<std::string_view, Ref<Sprite>>> sprites;
    Ref<Sprite>& sprite = (*sprites)[key];
    if (sprite) return sprite;
    auto texture = PaintTexture(int(size.x), int(size.y), [=](Vec2 at) {
        return color(at, std::min({at.x, at.y, size.x - 1 - at.x, size.y - 1 - at.y}));
    });
    return sprite = Sprite::Make(texture, {0, 0, size.x, size.y}, Vec4(border));
}

Ref<Sprite> Glyph(std::string_view key, bool (*inside)(float x, float y)) {
    return Painted(key, {32, 32}, 0, [inside](Vec2 at, float) {
        // Four samples around the pixel's centre give an alpha from 0 to 1 in quarters, which
        // smooths the rim. Subtracting 15.5 puts the origin in the middle of the 32 pixels, with y
        // upward.
        float share = 0;
        for (float x : {-0.25f, 0.25f})
            for (float y : {-0.25f, 0.25f}) share += inside(at.x - 15.5f + x, at.y - 15.5f + y) ? 0.25f : 0;
        return Color(1, 1, 1, share);
    });
}

}  // namespace

Ref<Sprite> Frame() {
    return Painted("frame", {48, 48}, 8, [](Vec2 at, float edge) {
        static const Color rim[] = {Byte(8, 8, 6),        Byte(150, 128, 70), Byte(123, 106, 58),
                                    Byte(96, 84, 46),     Byte(30, 30, 20),   Byte(84, 78, 48),
                                    Byte(14, 16, 12, 220)};
        return edge < 7 ? rim[int(edge)] : Byte(10, 13, 9, 190) + Byte(10, 11, 8, 10) * (at.y / 47);
    });
}

Ref<Sprite> Pill() {
    static constexpr Vec2 Size{48, 42};
    return Painted("pill", Size, 14, [](Vec2 at, float edge) {
        constexpr float Radius = 10;
        const Vec2 middle = at + 0.5f, beyond = glm::max(Radius - middle, middle - (Size - Radius));
        // In a corner the distance is taken from the centre of the rounding: pixel (3, 3) has
        // beyond (6.5, 6.5) of length 9.19, so inside is 0.81 and the outline gets an alpha of
        // about 206.
        const float inside = beyond.x > 0 && beyond.y > 0 ? Radius - glm::length(beyond) : edge + 0.5f;
        if (inside < 0) return Color(0);
        if (inside < 1.2f) return Byte(40, 34, 20, std::min(inside, 1.0f) * 255);
        if (inside < 3.4f) return Byte(222, 204, 150);
        return inside < 4.6f ? Byte(70, 60, 36) : Byte(4, 4, 4) + Byte(26, 26, 24, 0) * (at.y / 41);
    });
}

Ref<Sprite> IconFrame() {
    return Painted("icon", {16, 16}, 4, [](Vec2, float edge) {
        return edge < 1 ? Byte(60, 44, 16) : edge < 3 ? Byte(214, 178, 96) : Byte(6, 6, 6);
    });
}

Ref<Sprite> ButtonFace() {
    return Painted("button", {16, 28}, 4, [](Vec2 at, float edge) {
        static const Color rim[] = {Byte(10, 10, 6), Byte(176, 150, 78), Byte(54, 48, 28)};
        return edge < 3 ? rim[int(edge)] : Byte(14, 16, 10) + Byte(32, 30, 18, 0) * (at.y / 27);
    });
}

Ref<Sprite> Ornament() {
    return Painted("corner", {34, 34}, 0, [](Vec2 at, float) {
        const Color outline = Byte(40, 30, 12), light = Byte(232, 200, 120), dark = Byte(150, 118, 56);
        // Here y counts down from the top, and the diamond is a distance in steps from (12, 12).
        // It is tested first, so it covers the arms.
        const int x = int(at.x), y = 33 - int(at.y), diamond = std::abs(x - 12) + std::abs(y - 12);
        if (diamond <= 5) return diamond >= 4 ? outline : y < 12 ? light : dark;
        const bool upright = y >= 3 && x >= 3 && x <= 7 && y <= 30 - x / 3,
                   level = y >= 3 && y <= 7 && x >= 3 && x <= 30 - y / 3;
        if (!upright && !level) return Color(0);
        if (y == 3 || x == 3 || (level && y == 7 && x >= 8) || (upright && x == 7 && y >= 8)) return outline;
        return (level ? y : x) < 5 ? light : dark;
    });
}

Ref<Sprite> Eye() {
    return Glyph("eye", [](float x, float y) {
        const float oval = x * x / (14 * 14) + y * y / (8.5f * 8.5f);
        return (oval >= 0.62f && oval <= 1) || std::hypot(x, y) <= 4.2f;
    });
}

Ref<Sprite> SpeechBubble() {
    return Glyph("bubble", [](float x, float y) {
        const bool tail = y < -5 && x > -9 && y > -13 && x < (y + 13) * 0.9f - 9;
        // The outer test on x catches the dots at -6 and 6 together; all three are cut out of the
        // bubble.
        const bool dot = std::abs(y - 2) < 1.8f && (std::abs(x) < 1.8f || std::abs(std::abs(x) - 6) < 1.8f);
        return (tail || std::hypot(x / 13, (y - 2) / 9.5f) <= 1) && !dot;
    });
}

}  // namespace ZoMobile::StallArt
