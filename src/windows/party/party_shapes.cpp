/*
 * Paints the small white shapes in code instead of loading pictures. Each shape is a yes-or-no
 * test on a point; ShapeSprite samples it for every pixel, turns the share of hits into alpha and
 * keeps the finished sprite for later calls.
 */
#include "windows/party/party_shapes.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/painted_texture.h"

namespace ZoMobile {

namespace {

using std::abs;
using std::hypot;

// Distance to the edge of a rounded square, negative inside: (12, 0) gives 0, the corner (12, 12)
// about 2.9.
float RoundDist(float x, float y) {
    constexpr float Half = 12, Radius = 7;
    const float qx = abs(x) - (Half - Radius), qy = abs(y) - (Half - Radius);
    return std::min(std::max(qx, qy), 0.0f) + hypot(std::max(qx, 0.0f), std::max(qy, 0.0f)) - Radius;
}

float DiamondDist(float x, float y) { return 0.92f * abs(x) + abs(y) - 24; }

struct Recipe {
    // Round and Frame have a border of 8, just over their corner radius of 7, so stretching leaves
    // the curve alone.
    int size, border;
    /// In pixels from the middle, y up.
    bool (*inside)(float x, float y);
};

// Indexed by PartyShape, so the order must be that of the enum.
constexpr Recipe recipes[] = {
    {24, 8, [](float x, float y) { return RoundDist(x, y) <= 0; }},
    {24, 8, [](float x, float y) { return RoundDist(x, y) > -1.6f && RoundDist(x, y) <= 0; }},
    {48, 0, [](float x, float y) { return DiamondDist(x, y) <= -3; }},
    {48, 0, [](float x, float y) { return DiamondDist(x, y) >= -4.5f && DiamondDist(x, y) <= -0.5f; }},
    {32, 0, [](float x, float y) { return abs(x) <= 11 && (abs(y) <= 1.6f || abs(abs(y) - 8) <= 1.6f); }},
    {32, 0,
     [](float x, float y) {
         // The cosine peaks eight times a turn, which makes eight teeth reaching 14 around a body
         // of 11.
         return hypot(x, y) >= 5 && hypot(x, y) <= (std::cos(8 * std::atan2(y, x)) > 0.3f ? 14 : 11);
     }},
    {32, 0, [](float x, float y) { return abs(x) <= 11 && (abs(x - y) <= 2.2f || abs(x + y) <= 2.2f); }},
    {32, 0,
     [](float x, float y) {
         return hypot(x, y - std::clamp(y, -1.0f, 8.0f)) <= 4.4f ||
                (y <= 2 && abs(hypot(x, y - 2) - 8) <= 1.2f) || (abs(y + 12.5f) <= 1.2f && abs(x) <= 5) ||
                (y >= -11.5f && y <= -6 && abs(x) <= 1.2f);
     }},
    {32, 0, [](float x, float y) { return abs(x + y) <= 2.4f && abs(x) <= 12; }},
    {32, 0,
     [](float x, float y) {
         return (y >= -2 && abs(hypot(x, y + 2) - 10.5f) <= 1.3f) ||
                (y >= -11 && y <= -1 && abs(abs(x) - 10.5f) <= 2.6f);
     }},
};

}  // namespace

Ref<Sprite> ShapeSprite(PartyShape shape) {
    static Ref<Sprite> sprites[std::size(recipes)];
    Ref<Sprite>& sprite = sprites[static_cast<int>(shape)];
    if (sprite) return sprite;
    const Recipe& recipe = recipes[static_cast<int>(shape)];
    const auto size = static_cast<float>(recipe.size);
    const auto texture = PaintTexture(recipe.size, recipe.size, [&](Vec2 pixel) {
        // Puts the origin in the middle: pixel 0 of 24 lies at -11.5.
        const Vec2 at = pixel - (size - 1) / 2;
        float alpha = 0;
        // Four samples a pixel smooth the edge; two hits give an alpha of 0.5.
        for (float x : {-0.25f, 0.25f})
            for (float y : {-0.25f, 0.25f}) alpha += recipe.inside(at.x + x, at.y + y) ? 0.25f : 0;
        return Color(1, 1, 1, alpha);
    });
    return sprite = Sprite::Make(texture, {0, 0, size, size}, Vec4(static_cast<float>(recipe.border)));
}

}  // namespace ZoMobile
