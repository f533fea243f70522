/*
 * Paints the frames of effect pictures from formulas instead of image files. A brush is a function
 * that gives the light at a place and time; PaintFrame looks up brush and palette by name, asks
 * the brush once for each pixel, and turns the light into both colour and opacity. The small
 * helpers at the top shape distances into light, and the brushes are built from them. Nothing is
 * random between runs: the seeds are constants or follow from the place and the time, so the same
 * names and frame ask for the same light.
 */
#include "tools/effects/pictures.h"

#include <cmath>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <map>
#include <numbers>

#include "base/errors.h"
#include "base/numbers.h"

namespace ZoMobile::Tools {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// 1 at no distance, about 0.37 at one width and near nothing at two; the sign of the distance does
// not matter, the width must not be 0.
float Bell(float away, float width) { return std::exp(-away * away / (width * width)); }
// Also falls when from is the larger: Step(0.9, 0.85, r) is 1 within 0.85 and 0 beyond 0.9. The
// two must differ.
float Step(float from, float to, float value) {
    return glm::smoothstep(0.0f, 1.0f, (value - from) / (to - from));
}
float Around(Vec2 p) { return std::atan2(p.y, p.x); }
/// A bright line in a soft light.
float Stroke(float away, float width) { return Bell(away, width) + 0.35f * Bell(away, width * 3.5f); }
Vec2 Polar(float angle, float length) { return Vec2(std::cos(angle), std::sin(angle)) * length; }
/// The point as it lies in the nearest of so many equal sectors, which is mirrored at its middle.
Vec2 Folded(Vec2 p, int sectors) {
    // With 4 sectors a point at 80 degrees is 10 short of the nearest axis at 90, so it lands at
    // 10 degrees. What a brush draws just above the positive x axis thus appears in each sector,
    // on both sides of its middle.
    return Polar(std::abs(std::remainder(Around(p), 2 * Pi / float(sectors))), glm::length(p));
}
/// From -1 to 1, with corners.
float Jagged(float along, std::uint32_t seed) {
    // Noise is taken at whole steps only and joined by straight lines, which makes the corners;
    // the seed picks another line.
    const float whole = std::floor(along);
    return Lerp(Noise({whole, 0}, 64, seed), Noise({whole + 1, 0}, 64, seed), along - whole) * 2 - 1;
}

// Places go from -1 to 1, the time of a brush with frames from 0 to below 1.

float Glow(Vec2 p, float) { return 0.75f * Bell(glm::length(p), 0.5f) + 0.6f * Bell(glm::length(p), 0.2f); }
float Star(Vec2 p, float) {
    // Each ray narrows from 0.15 at the middle to 0.03 at the edge, where its light reaches 0 as
    // well.
    const Vec2 q = Folded(p, 4);
    return 1.1f * Bell(q.y, 0.03f + 0.12f * (1 - q.x)) * (1 - q.x) + 0.7f * Bell(glm::length(p), 0.32f);
}
float Flare(Vec2 p, float) {
    // The angle is spread over 0 to 28, the same 28 that Noise is given, so the two change
    // together. Squaring the noise keeps most rays short and lets few come near the full reach of
    // 1.
    const float reach = 0.3f + 0.7f * std::pow(Noise({(Around(p) / Pi + 1) * 14, 0}, 28, 3), 2.0f);
    return 1.2f * std::max(1 - glm::length(p) / reach, 0.0f) + 0.4f * Bell(glm::length(p), 0.45f);
}
float Wave(Vec2 p, float) {
    const float away = glm::length(p) - 0.82f;
    // Inside the ring the light trails off over 0.22, outside over 0.06, so the wave seems to run
    // outwards.
    return (0.6f * Bell(away, 0.04f) + 0.5f * Bell(away, away < 0 ? 0.22f : 0.06f)) *
           (0.7f + 0.5f * Noise(p * 5.0f, 64, 2));
}
float Rune(Vec2 p, float) {
    const float r = glm::length(p);
    const Vec2 sign = Folded(p, 12), star = Folded(p, 6);
    // Below 0 within a small diamond around 0.77 on the axis, between the two outer rings; cutting
    // it off at 0 later fills the diamond evenly.
    const float diamond = std::abs(sign.x - 0.77f) + sign.y * 0.8f - 0.045f;
    // The nearest of all lines counts, rather than their sum, so crossings do not glow brighter.
    // The last one runs from the ring at 0.66 to 0.3 at 30 degrees, and folding makes a star of
    // six points from it.
    const float line =
        std::min({std::abs(r - 0.88f), std::abs(r - 0.66f), std::abs(r - 0.22f), std::max(diamond, 0.0f),
                  DistanceToLine(star, {0.66f, 0}, Polar(Pi / 6, 0.3f))});
    return 0.8f * Stroke(line, 0.014f) + 0.14f * Step(0.9f, 0.85f, r);
}
/// For light that is added to bright ground, where a white core would take its colour.
float Circle(Vec2 p, float t) { return std::min(std::pow(Rune(p, t) * 0.8f, 1.4f), 0.45f); }
float Mark(Vec2 p, float) {
    const float r = glm::length(p);
    // r - 0.04 is negative in the middle, and the cut at 0 below turns that into a filled dot.
    const float line =
        std::min({std::abs(r - 0.8f), DistanceToLine(Folded(p, 4), {0.4f, 0}, {0.6f, 0.14f}), r - 0.04f});
    return 0.7f * Stroke(std::max(line, 0.0f), 0.05f) + 0.15f * Step(0.82f, 0.78f, r);
}
float Swirl(Vec2 p, float) {
    // The angle covers 3 units in all, so there are three arms, and both sides of the seam at half
    // a turn have the same fraction, 0.5.
    const float r = glm::length(p), along = glm::fract(Around(p) / Pi * 1.5f);
    // Along an arm the radius grows from 0.62 to 0.84 and the line gets wider; the sine is 0 at
    // both ends, so no arm begins or stops abruptly.
    return Stroke(r - 0.62f - 0.22f * along, 0.008f + 0.03f * along) * std::sin(along * along * Pi);
}
float Crack(Vec2 p, float) {
    // Nine sectors, each with one crack. The whole part of the number seeds its jags, the fraction
    // tells how far the point is from its middle.
    const float r = glm::length(p), sector = (Around(p) / Pi + 1) * 4.5f;
    // 0.7 is about a ninth of a full turn in radians, which makes the fraction a length at this
    // radius. The jags grow with r too, so the cracks meet in the middle.
    const float off =
        (glm::fract(sector) - 0.5f) * r * 0.7f + Jagged(r * 9, std::uint32_t(sector)) * 0.09f * r;
    return Stroke(off, 0.004f + 0.022f * (1 - r)) * Step(1, 0.6f, r) + 0.5f * Bell(r, 0.2f);
}
float Slash(Vec2 p, float) {
    // The blade follows a parabola and is gone at about 0.92 to either side. The small constants
    // in the widths below keep them above 0 where taper is 0.
    const float taper = std::max(1 - p.x * p.x / 0.85f, 0.0f), away = p.y - 0.2f + 0.45f * p.x * p.x;
    return (Bell(away, 0.005f + 0.05f * taper) +
            0.6f * Bell(away, 0.01f + (away < 0 ? 0.24f : 0.08f) * taper)) *
           std::sqrt(taper);
}
float Cross(Vec2 p, float) {
    // Taking 0.08 off the distance and stopping at 0 gives arms of even brightness, 0.16 thick,
    // with the soft edge outside.
    return Stroke(std::max(DistanceToLine(Folded(p, 4), {0, 0}, {0.5f, 0}) - 0.08f, 0.0f), 0.08f) * 0.75f;
}
float Chevron(Vec2 p, float) {
    return Stroke(DistanceToLine({std::abs(p.x), p.y}, {0, 0.35f}, {0.55f, -0.25f}), 0.1f) * 0.85f;
}
float Flake(Vec2 p, float) {
    const Vec2 q = Folded(p, 6);
    return Stroke(
               std::min(DistanceToLine(q, {0, 0}, {0.8f, 0}), DistanceToLine(q, {0.42f, 0}, {0.62f, 0.2f})),
               0.045f) *
           0.85f;
}
float Bubble(Vec2 p, float) {
    const float r = glm::length(p);
    return 0.55f * Bell(r - 0.78f, r < 0.78f ? 0.2f : 0.06f) + 0.12f * Step(0.8f, 0.7f, r) +
           0.8f * Bell(glm::distance(p, {-0.3f, 0.38f}), 0.14f);
}
float Guard(Vec2 p, float) {
    // Half the width: 0 at the foot at -0.8, growing to 0.58 at 0.1 and the same above.
    const float half = 0.58f * std::sqrt(Clamp01((p.y + 0.8f) / 0.9f));
    // The largest of the three is negative only where all of them are, which is inside the shield.
    const float away = std::max({std::abs(p.x) - half, p.y - 0.7f + 0.25f * std::abs(p.x), -0.8f - p.y});
    return Stroke(away, 0.04f) * 0.8f + (away < 0 ? 0.35f + 0.4f * Bell(p.x, 0.04f) : 0);
}
float Smoke(Vec2 p, float) {
    return Step(0.95f, 0.1f, glm::length(p) + 0.5f * (Clouds(p * 2.0f, 16, 3, 7) - 0.5f)) *
           (0.25f + 0.55f * Clouds(p * 3.0f, 16, 3, 1));
}
float Flame(Vec2 p, float t) {
    // Subtracting the time moves the pattern upwards. A whole round shifts it by 4, the number
    // that Clouds is given too; keep them the same.
    const float lick = Clouds({p.x * 2.4f, p.y * 1.6f - t * 4}, 4, 3, 5) - 0.5f;
    // Sideways distance counts for more higher up, which draws the flame to a tip, and the licks
    // tear at it more there.
    const float away =
        glm::length(Vec2(p.x * (1.35f + 0.6f * p.y), p.y + 0.15f)) + lick * (0.75f + 0.45f * p.y);
    return 1.15f * Step(0.85f, 0.05f, away);
}
float Blast(Vec2 p, float t) {
    // The ball grows from 0.45 to about 0.87 in the last of 8 frames, quickly at first. Dividing
    // by reach lets the billows grow with it.
    const float reach = 0.45f + 0.45f * std::sqrt(t), billow = Clouds(p * (3.2f / reach) + 9.0f, 32, 3, 4);
    const float body = Step(reach, reach * 0.55f, glm::length(p) + 0.45f * (billow - 0.5f));
    // The flash in the middle lasts for the first third of the time; after that its factor is
    // negative and darkens the middle, so the sum is held at 0 or more.
    return body *
           std::max(0.55f + 1.2f * billow + 0.5f * Bell(glm::length(p), 0.3f) * (1 - 3 * t) - 1.25f * t,
                    0.0f);
}
float Bolt(Vec2 p, float t) {
    // The four frames give the seeds 0, 10, 20 and 30, so the bolt jumps to a new way in each
    // instead of gliding.
    const auto seed = std::uint32_t(t * 40);
    auto way = [&](std::uint32_t own) {
        return 0.3f * Jagged(p.y * 5 + 9, own) + 0.1f * Jagged(p.y * 17 + 20, own + 1);
    };
    // The foot is drawn to x = 0, so the bolt strikes the same spot in each frame, while the fork
    // sinks from 0.3 to -0.15.
    const float trunk = way(seed) * Step(-1, -0.7f, p.y), fork = 0.3f - t * 0.6f;
    // At the fork the branch lies on the trunk and moves off with the depth below it: to the left
    // for seeds 0 and 20, to the right for 10 and 30.
    const float branch = trunk + (fork - p.y) * (seed % 20 ? 0.9f : -0.9f) + way(seed + 5) * (fork - p.y);
    return (1.1f * Stroke(p.x - trunk, 0.06f) +
            (p.y < fork ? 0.7f * Stroke(p.x - branch, 0.035f) * Step(0.6f, 0, fork - p.y) : 0)) *
           Step(1, 0.7f, p.y);
}
float Crackle(Vec2 p, float t) {
    // Five sectors that turn with the time; the seeds step by 10 a frame, so no two arms or frames
    // share one.
    const float r = glm::length(p), sector = glm::fract(Around(p) / (2 * Pi) + t * 0.37f) * 5;
    const float off = (glm::fract(sector) - 0.5f) * r * 1.25f +
                      Jagged(r * 6, std::uint32_t(sector) + std::uint32_t(t * 40)) * 0.3f * r;
    return Stroke(off, 0.028f) * Step(1, 0.5f, r) + 0.7f * Bell(r, 0.22f);
}
/// Points up.
float Shard(Vec2 p, float) {
    // Both slopes give a half width of 0.405 at -0.45, where they meet; change one and the outline
    // gets a step.
    const float half = p.y > -0.45f ? (0.9f - p.y) * 0.3f : (p.y + 0.9f) * 0.9f, away = std::abs(p.x) - half;
    return (away < 0 ? (p.x < 0 ? 0.62f : 0.85f) + 0.4f * Bell(p.x, 0.04f) : 0.45f * Bell(away, 0.16f));
}
float Icicle(Vec2 p, float t) { return Shard({p.x * 2.2f, -p.y}, t); }
float Arrow(Vec2 p, float) {
    const float side = std::abs(p.x);
    // The outline is the union of head, vanes and shaft, by their smallest value. Three times the
    // vanes' distance only makes the glow around them tighter.
    const float head = std::max(side - (0.92f - p.y) * 1.7f, 0.62f - p.y),
                vane = std::max({side - 0.45f, p.y + 0.5f + side * 0.3f, -0.78f - side * 0.3f - p.y});
    const float away = std::min({head, vane * 3, std::max(side - 0.1f, std::abs(p.y) - 0.8f)});
    return away < 0 ? (head < 0 ? 1.1f : 0.75f) : 0.35f * Bell(away, 0.25f);
}
float Axe(Vec2 p, float) {
    const float haft = DistanceToLine(p, {-0.1f, -0.7f}, {-0.1f, 0.6f}) - 0.05f;
    // Inside a circle, between two edges that spread away from the haft, and not far behind it;
    // all three must be negative.
    const float head =
        std::max({glm::distance(p, {-0.1f, 0.35f}) - 0.62f,
                  std::abs(p.y - 0.35f) - 0.1f - 0.9f * (p.x + 0.1f) * (p.x + 0.1f), -0.25f - p.x});
    return head < 0   ? 0.8f + 0.5f * Step(0.3f, 0.5f, p.x)
           : haft < 0 ? 0.55f
                      : 0.3f * Bell(glm::length(p) - 0.75f, 0.1f);
}
float Beam(Vec2 p, float) {
    return (0.6f * Bell(p.x, 0.5f) + 0.6f * Bell(p.x, 0.14f)) * Step(1, -0.5f, p.y) * Step(-1, -0.88f, p.y);
}
/// Left behind by what flies upwards.
float Streak(Vec2 p, float) { return 0.85f * Bell(p.x, 0.3f + 0.2f * p.y) * Step(-1, 0.8f, p.y); }
/// Goes round a tube, whose foot is at its lower edge.
float Wall(Vec2 p, float) {
    // The way round covers 0 to 24, matching the 24 for Noise. The height of the light lies
    // between 0.1 and 0.95.
    const float height = 0.1f + 0.85f * Noise({(p.x + 1) * 12, 0}, 24, 8);
    return (0.55f * Step(height, -1, p.y) + 0.3f * Bell(p.y + 0.9f, 0.15f)) * Step(-1, -0.92f, p.y);
}
/// Along a blade, upwards.
float Blade(Vec2 p, float t) {
    const float lick = Clouds({p.x * 2, p.y * 4 - t * 4}, 4, 2, 6);
    return 0.72f * Step(0.95f, 0, std::abs(p.x) + 1.1f * (0.6f - lick) * std::abs(p.x) * 2) *
           (0.35f + 0.8f * lick) * Step(1, 0.7f, std::abs(p.y));
}
float Current(Vec2 p, float t) {
    return (Stroke(p.x - 0.5f * Jagged(p.y * 7 + 9, std::uint32_t(t * 60)), 0.07f) * 0.75f +
            0.2f * Bell(p.x, 0.5f)) *
           Step(1, 0.75f, std::abs(p.y));
}
/// The lower right corner is the middle of a disc that is mirrored both ways.
float RuneQuarter(Vec2 p, float t) { return Rune(Vec2(1 - p.x, p.y + 1) * 0.5f, t); }
float WaveQuarter(Vec2 p, float t) { return Wave(Vec2(1 - p.x, p.y + 1) * 0.5f, t); }
float Halo(Vec2 p, float t) { return 0.55f * Swirl(p * 1.25f, t); }

struct Brush {
    float (*light)(Vec2, float);
    // The height defaults to the width, which must therefore stay declared before it.
    int width, height = width, frames = 1;
    float opacity = 1;   ///< less for what is drawn several times over
    bool framed = true;  ///< fades out towards all edges
};

const Brush& BrushOf(const std::string& name) {
    // Built at the first call and unchanged afterwards, so the references handed out stay valid.
    // Quarters and wall are not framed, as they have to meet their neighbours, or themselves round
    // the tube, without a dark seam.
    static const std::map<std::string, Brush> brushes = {
        {"glow", {Glow, 64}},
        {"star", {Star, 64}},
        {"flare", {Flare, 128}},
        {"wave", {Wave, 128}},
        {"circle", {Circle, 256}},
        {"rune", {Rune, 256}},
        {"mark", {Mark, 128}},
        {"swirl", {Swirl, 128}},
        {"halo", {Halo, 128}},
        {"crack", {Crack, 256}},
        {"slash", {Slash, 128}},
        {"cross", {Cross, 64}},
        {"chevron", {Chevron, 64}},
        {"flake", {Flake, 64}},
        {"bubble", {Bubble, 96}},
        {"guard", {Guard, 96}},
        {"smoke", {Smoke, 64, 64, 1, 0.65f}},
        {"flame", {Flame, 64, 64, 4}},
        {"blast", {Blast, 96, 96, 8}},
        {"bolt", {Bolt, 64, 256, 4}},
        {"crackle", {Crackle, 96, 96, 4}},
        {"shard", {Shard, 64}},
        {"icicle", {Icicle, 96}},
        {"arrow", {Arrow, 32, 128}},
        {"axe", {Axe, 96}},
        {"streak", {Streak, 32, 64}},
        {"haze", {Glow, 64, 64, 1, 0.45f}},
        {"beam", {Beam, 32, 64}},
        {"wall", {Wall, 128, 64, 1, 1, false}},
        {"blade", {Blade, 32, 96, 7, 0.33f}},
        {"current", {Current, 32, 96, 7, 0.33f}},
        {"runeQuarter", {RuneQuarter, 128, 128, 1, 1, false}},
        {"waveQuarter", {WaveQuarter, 64, 64, 1, 1, false}}};
    if (!brushes.contains(name)) throw DataError("there is no brush for effects called '" + name + "'");
    return brushes.at(name);
}

/// Rim, body and core.
const std::array<std::uint32_t, 3>& PaletteOf(const std::string& name) {
    static const std::map<std::string, std::array<std::uint32_t, 3>> palettes = {
        {"fire", {0xD42A06, 0xFF8A14, 0xFFF3B8}},  {"ice", {0x1F6FE0, 0x5CC8FF, 0xF2FDFF}},
        {"storm", {0x5226E0, 0xA47CFF, 0xFFFFFF}}, {"poison", {0x2A6A10, 0x7FD41C, 0xE6FF8A}},
        {"life", {0x0FA85A, 0x4CF08A, 0xF0FFE6}},  {"holy", {0xE89A10, 0xFFD84A, 0xFFFFF0}},
        {"rage", {0xA00A14, 0xF5362A, 0xFFD2A0}},  {"mana", {0x1C2ED0, 0x4A78FF, 0xDCE8FF}},
        {"wind", {0x10A08C, 0x66EED0, 0xF4FFFC}},  {"steel", {0x5C7090, 0xC0D0E6, 0xFFFFFF}},
        {"earth", {0x5A4028, 0x9A7448, 0xE0C090}}, {"wood", {0x8A5A20, 0xE0B060, 0xFFF6DC}},
        {"shadow", {0x16101E, 0x2C2236, 0x54405E}}};
    if (!palettes.contains(name)) throw DataError("there is no palette called '" + name + "'");
    return palettes.at(name);
}

}  // namespace

int FrameCount(const std::string& brush) { return BrushOf(brush).frames; }

Painting PaintFrame(const std::string& name, const std::string& palette, int frame) {
    const Brush& brush = BrushOf(name);
    const auto [rim, body, core] = PaletteOf(palette);
    Painting picture(brush.width, brush.height);
    for (int y = 0; y < brush.height; ++y)
        for (int x = 0; x < brush.width; ++x) {
            // The first and last pixels lie exactly on -1 and 1, which needs brushes of at least 2
            // pixels each way.
            const Vec2 p = Vec2(x, y) / Vec2(brush.width - 1, brush.height - 1) * 2.0f - 1.0f;
            float light = brush.light(p, float(frame) / float(brush.frames));
            if (brush.framed) light *= Step(1, 0.88f, std::abs(p.x)) * Step(1, 0.92f, std::abs(p.y));
            // Light up to 0.1 is pure rim, 0.6 pure body, and from 1.15 on pure core; brushes may
            // well give more than 1.
            const Vec3 color = Mixed(Mixed(Rgb(rim), Rgb(body), Step(0.1f, 0.6f, light)), Rgb(core),
                                     Step(0.6f, 1.15f, light));
            // Light of 0.4 gives an opacity of 0.54, or 0.24 for a brush of opacity 0.45. The last
            // factor takes faint remains smoothly down to nothing.
            picture.At(x, y) = Color(color, brush.opacity * Clamp01(light * 1.35f) * Step(0, 0.08f, light));
        }
    return picture;
}

}  // namespace ZoMobile::Tools
