/*
 * Paints the pictures of the login screens into the pack: the gold lettering with or without an
 * emblem, the dusk view behind the server list, and the moon. PaintLoginArt drives it. PaintName
 * works out per pixel how much metal covers it and lets Gold colour it by height. The plain
 * wordmark is painted once, then laid over the dusk by PaintServerPage and stored as PNG under two
 * names. Rows count upwards, so a larger y is higher in the picture.
 */
#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/files.h"
#include "base/numbers.h"
#include "base/text.h"
#include "tools/drawing/jpeg.h"
#include "tools/drawing/lettering.h"
#include "tools/drawing/painting.h"
#include "tools/entrance/vistas.h"
#include "tools/pack/pack.h"

namespace ZoMobile::Tools {

namespace {

Color Gold(float height) {
    // Polished metal: bright above, with a dark band below the middle.
    constexpr Color stops[] = {Rgb(0x7A5416), Rgb(0xD9A441), Rgb(0x9C6F22), Rgb(0xF2CE7E), Rgb(0xFFF3CF)};
    // The factor stays below 4 so that stop + 1 never passes the last of the five colours: a
    // height of 1 gives 3.999, which mixes stops 3 and 4. A height of 0.5 gives 1.9995, almost
    // wholly stop 2.
    float at = Clamp01(height) * 3.999f;
    auto stop = static_cast<std::size_t>(at);
    return glm::mix(stops[stop], stops[stop + 1], at - static_cast<float>(stop));
}

/// A sword between two wings, above the name.
Shape Emblem(Vec2 middle, float size) {
    auto at = [=](float x, float y) { return middle + Vec2(x, y) * size; };
    Shape sign = Polygon({at(-0.035f, -0.1f), at(0, 0.62f), at(0.035f, -0.1f)});
    sign = Both(sign, Line(at(-0.14f, -0.1f), at(0.14f, -0.1f), 0.045f * size));
    sign = Both(sign, Line(at(0, -0.1f), at(0, -0.3f), 0.04f * size));
    sign = Both(sign, Disc(at(0, -0.34f), 0.05f * size));
    for (float side : {-1.0f, 1.0f})
        for (int feather = 0; feather < 5; ++feather) {
            float f = static_cast<float>(feather);
            Vec2 root = at(side * (0.13f + 0.02f * f), 0.04f + 0.05f * f);
            Vec2 tip = at(side * (0.62f + 0.10f * f), 0.06f + 0.13f * f);
            Vec2 low = at(side * (0.30f + 0.06f * f), -0.02f + 0.07f * f);
            sign = Both(sign, Polygon({root, tip, low}));
        }
    return sign;
}

Painting PaintName(const Bytes& font, int width, int height, bool emblem) {
    Painting picture(width, height);
    float size = static_cast<float>(width) * 0.165f,
          base = emblem ? static_cast<float>(height) * 0.2f : static_cast<float>(height) * 0.3f;
    Lettering name(font, "SARVENN", size, size * 0.06f, width, base);
    float capitals = size * 0.7f;
    Vec2 middle(static_cast<float>(width) / 2, base + capitals * 1.9f);
    // Without an emblem a tiny disc far outside the picture takes its place: its distance is huge,
    // so metal comes out 0 and the loop below serves both cases.
    Shape sign = emblem ? Emblem(middle, static_cast<float>(height) * 0.42f) : Disc({-1e4f, -1e4f}, 1);
    float rule = base - capitals * 0.33f, half = static_cast<float>(width) * 0.36f;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            Vec2 p(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
            // A shape gives the distance to its edge, negative inside, so 0.5 minus it makes a
            // soft step one pixel wide: a point right on the edge is half covered.
            float letters = name.At(p), metal = Clamp01(0.5f - sign(p));
            float line = std::abs(p.y - rule) < 1 ? Clamp01(1 - std::abs(p.x - middle.x) / half) : 0;
            float shadow = 0;
            // Looking 3 pixels up finds the metal above this pixel, so the dark rim reaches 3
            // pixels below the letters but 2 above and beside them.
            for (Vec2 off : {Vec2(0, 3), Vec2(-2, 2), Vec2(2, 2), Vec2(0, -2), Vec2(-2, 0), Vec2(2, 0)})
                shadow = std::max({shadow, name.At(p + off), Clamp01(0.5f - sign(p + off))});
            Color top = letters > 0
                            ? Gold((p.y - base) / capitals)
                            : Gold(0.25f + 0.75f * (p.y - middle.y) / (static_cast<float>(height) * 0.3f));
            float covered = std::max({letters, metal, line});
            // The rim is black and lies under the gold, so the colour is divided by the joint
            // alpha: covered 0.5 on full shadow gives alpha 0.875 and 0.57 of the gold. Where
            // alpha is 0 the division is skipped.
            float alpha = covered + shadow * 0.75f * (1 - covered);
            if (alpha > 0) picture.At(x, y) = Color(Vec3(top) * covered / alpha, alpha);
        }
    return picture;
}

/// Behind the servers and their channels: dark where they are listed, with the name above them.
Bytes PaintServerPage(const Painting& name) {
    Painting picture = PaintDusk();
    for (int x = 0; x < picture.Width(); ++x) {
        const float across = static_cast<float>(x) / static_cast<float>(picture.Width());
        const float veil = 0.92f * (1 - glm::smoothstep(0.62f, 0.82f, across));
        for (int y = 0; y < picture.Height(); ++y)
            picture.At(x, y) = glm::mix(picture.At(x, y), Rgb(0x020308), veil);
    }
    // The name is centred in the left four fifths, against the top: in the 1440 by 720 dusk, a
    // name of 600 by 200 lands at (276, 520).
    picture.Lay(name, (picture.Width() * 4 / 5 - name.Width()) / 2, picture.Height() - name.Height());
    return Jpeg(picture, 90);
}

/// With its halo, which fades before the picture ends.
Bytes PaintMoon() {
    constexpr int size = 666;
    constexpr float half = size / 2.0f, radius = half * 0.62f;
    Painting picture(size, size);
    for (int y = 0; y < size; ++y)
        for (int x = 0; x < size; ++x) {
            Vec2 p = (Vec2(x, y) + 0.5f - half) / radius;
            float away = glm::length(p);
            // Clamping comes before the power, since a negative base, as in the corners, would
            // give NaN. The halo reaches 0 at half / radius, about 1.61, which is the middle of
            // the picture's sides.
            float halo = std::pow(Clamp01((half / radius - away) / (half / radius - 0.95f)), 2.4f) * 0.5f;
            Color glow(0.62f, 0.68f, 0.82f, halo);
            float disc = Clamp01((1 - away) * radius + 0.5f);
            if (disc > 0) {
                float depth = std::sqrt(std::max(0.0f, 1 - away * away));
                // The divisor falls from 1 in the middle to 0.55 at the rim, which crowds the
                // patterns together there as on a ball.
                Vec2 on = p / (0.55f + 0.45f * depth) * 2.4f + 20.0f;
                float seas = glm::smoothstep(0.42f, 0.66f, Clouds(on, 4096, 5, 21));
                float dust = Clouds(on * 5.0f, 4096, 4, 22) - 0.5f;
                float light = Clamp01(
                    0.25f + 0.9f * glm::dot(Vec3(p, depth), glm::normalize(Vec3(-0.45f, 0.5f, 0.75f))));
                Vec3 ground =
                    glm::mix(Vec3(0.93f, 0.91f, 0.85f), Vec3(0.56f, 0.58f, 0.63f), seas) + dust * 0.22f;
                Color moon(glm::clamp(ground * light, 0.0f, 1.0f), 1);
                glow = glm::mix(glow, moon, disc);
            }
            picture.At(x, y) = glow;
        }
    return picture.Png();
}

}  // namespace

void PaintLoginArt(Pack& pack) {
    const Bytes& font = pack.Files().at("UI/FarholtZO/Fonts/Cinzel-ExtraBold.ttf");
    pack.Add("UI/Patcher/sarvenn-premium-logo.png", PaintName(font, 750, 500, true).Png());
    const Painting wordmark = PaintName(font, 600, 200, false);
    pack.Add("UI/Login/sarvenn_server_background.jpg", PaintServerPage(wordmark));
    // The same bytes are added twice, so the Add that moves them away has to come second.
    Bytes name = wordmark.Png();
    pack.Add("UI/ZO/login_name.png", name);
    pack.Add("UI/Loading/Premium/sarvenn-wordmark.png", std::move(name));
    pack.Add("UI/ZO/moon.png", PaintMoon());
}

}  // namespace ZoMobile::Tools
