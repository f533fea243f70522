/*
 * Paints landscapes from short descriptions and adds them to the pack, as JPEG or, where the sky
 * is see-through, as PNG. Paint builds a Painter for a Vista, which first works out the ridge
 * heights, and then colours the rows in background tasks. For a point, Painter::At chooses between
 * water and Land; Land goes from the nearest ridge to the farthest and falls through to Sky when
 * none covers the point. After its constructor the Painter is just read, which is what lets the
 * tasks share it without a lock.
 */
#include "tools/entrance/vistas.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <glm/common.hpp>
#include <glm/geometric.hpp>

#include "base/async/background.h"
#include "base/numbers.h"
#include "tools/drawing/jpeg.h"
#include "tools/pack/pack.h"

// Wide views of the world, for the screens that players wait at. Places are in heights of the picture, from
// its lower left corner.

namespace ZoMobile::Tools {

namespace {

constexpr int Height = 720;
// An upper bound for Vista::aspect: the ridge heights are kept up to this x plus a margin, and
// beyond that the land would run on flat.
constexpr float Widest = 2.5f;

// The share is clamped, so callers may pass sums that leave 0 to 1 and still get one of the two
// colours.
Color Mixed(const Color& a, const Color& b, float share) { return glm::mix(a, b, Clamp01(share)); }
// Some callers give the higher bound first, which turns the step round: Smooth(0.0016f, 0, x) is 1
// at x = 0 and 0 from 0.0016 on.
float Smooth(float low, float high, float x) { return glm::smoothstep(low, high, x); }

/// Towers with pointed roofs that stand on a ridge.
struct Tower {
    // x is the middle of the tower and width its full width. The height counts from Foot, and a
    // roof of 0 means a flat top with battlements.
    float x, width, height, roof;
};

// The vistas are written with designated initializers, which C++ wants in the order of
// declaration, so fields can't be reordered here without reordering them there.
struct Vista {
    std::uint32_t seed;
    Color zenith, horizon;  ///< of the sky
    Color far, near;        ///< of the land
    Vec2 light;             ///< sun or moon
    float lightSize;
    Color lightColor;
    float clouds;               ///< how much of the sky they take
    float peaks;                ///< how high and sharp the mountains are
    std::vector<Tower> castle;  ///< on the second ridge from the front
    // Above 0 it also takes away the pines and the nearest ridge, so that the shore starts at
    // ridge 1.
    float water = 0;            ///< its height
    float aspect = 16.0f / 9;
    bool stars = false;
    bool openSky = false;  ///< lets through what lies behind, but for the stars
};

class Painter {
public:
    // Column i holds the height at i / 1440 - 0.2, for about 4176 columns a ridge. RidgeAt sums
    // six octaves of noise, too much to repeat for each look at a pixel.
    explicit Painter(const Vista& vista) : v_(vista) {
        for (int ridge = 0; ridge < Ridges; ++ridge)
            for (int i = 0; i < Columns; ++i)
                heights_[static_cast<std::size_t>(ridge)].push_back(
                    RidgeAt(static_cast<float>(i) / Fine - Beside, ridge));
    }

    Color At(Vec2 p) const {
        if (p.y >= v_.water) return Land(p);
        // Still water shows what stands above it, broken by small waves.
        float depth = v_.water - p.y, wave = Noise({p.x * 9, p.y * 130}, 4096, v_.seed + 77) - 0.5f;
        // The mirrored point lies above the water line, so Land is never asked about the water
        // itself. With water at 0.17 and p.y at 0.07, depth is 0.1 and the colour comes from 0.26.
        // The sideways shift grows with depth, so reflections break up towards the viewer.
        Color mirrored = Land({p.x + wave * 0.05f * depth * 8, v_.water + depth * 0.9f});
        Color deep = Mixed(v_.near, v_.horizon, 0.18f);
        return Mixed(mirrored, deep, 0.25f + depth) + Color(Vec3(wave * 0.05f), 0);
    }

private:
    static constexpr int Ridges = 6;  ///< 0 is the nearest

    // Every pixel asks for heights, so they are kept, finer than pixels and a little beyond the picture.
    static constexpr float Fine = 2 * Height, Beside = 0.2f;
    // The margin is needed because slopes are measured 0.006 to both sides and waves shift
    // reflections sideways, so Land asks for heights outside the picture.
    static constexpr int Columns = static_cast<int>((Widest + 2 * Beside) * Fine);
    float Ridge(float x, int ridge) const {
        // Stopping at Columns - 2 keeps from[1] inside the vector. An x of 0 becomes 288, and the
        // fraction mixes that column with the next.
        float at = Clamp((x + Beside) * Fine, 0.0f, Columns - 2.0f);
        const float* from = &heights_[static_cast<std::size_t>(ridge)][static_cast<std::size_t>(at)];
        return glm::mix(from[0], from[1], at - std::floor(at));
    }
    float RidgeAt(float x, int ridge) const {
        // Depth runs from 0 for the nearest ridge to 1 for the farthest. Near ridges use a higher
        // frequency, 2.7 against 1.1, and the shift by 17.3 and the seed give each ridge its own
        // outline.
        auto depth = static_cast<float>(ridge) / (Ridges - 1);
        float height = 0, weight = 1, wide = 1.1f + 1.6f * (1 - depth);
        for (int octave = 0; octave < 6; ++octave, weight *= 0.5f, wide *= 2.1f) {
            float noise = Noise({x * wide + static_cast<float>(ridge) * 17.3f, 3.5f}, 4096,
                                v_.seed + static_cast<std::uint32_t>(ridge));
            // Sharp crests far away, rounded hills before them.
            float crest = 1 - std::abs(2 * noise - 1);
            height += weight * glm::mix(noise, crest * crest, octave < 2 ? 1 : 0.8f * depth);
        }
        // With noise between 0 and 1, height lies between 0 and about 1.97. The nearest ridge then
        // stays between 0.015 and 0.113, and with peaks at 1 the farthest reaches from 0.16 to
        // 0.60.
        float amplitude = glm::mix(0.05f, 0.22f * v_.peaks, std::pow(depth, 0.8f));
        return 0.06f + 0.30f * depth + amplitude * (height - 0.9f);
    }

    /// How high the castle is there; below its ridge none.
    float Castle(float x) const {
        float top = 0;
        for (const Tower& tower : v_.castle) {
            float away = std::abs(x - tower.x), half = tower.width / 2;
            if (away > half * 1.3f) continue;
            float wall = Foot(tower) + tower.height;
            if (away <= half) top = std::max(top, wall);
            // A roof juts out to 1.3 times the half width and falls in a straight line to its
            // eaves. On flat tops the remainder of x * 260 raises every other strip, each 1/260
            // wide, by 0.006.
            if (tower.roof > 0)
                top = std::max(top, wall + tower.roof * (1 - away / (half * 1.3f)));
            else if (away <= half && std::fmod(x * 260, 2.0f) < 1)
                top = std::max(top, wall + 0.006f);
        }
        return top;
    }
    // Taken at the tower's middle alone, so its top is level on sloping ground. On flat land the
    // lowest 0.02 is buried: a wall of 0.05 shows 0.03. Castle and Window both start here, which
    // keeps windows in line with walls.
    float Foot(const Tower& tower) const { return Ridge(tower.x, 2) - 0.02f; }

    /// 1 on the half of a tower that looks towards the light.
    float LitSide(float x) const {
        // Half light is the answer for wide walls, since the test below leaves out widths from 0.1
        // up. Where narrow towers overlap, the last in the list decides.
        float lit = 0.5f;
        for (const Tower& tower : v_.castle)
            if (std::abs(x - tower.x) < tower.width * 0.65f && tower.width < 0.1f) {
                float right = Smooth(-0.004f, 0.004f, x - tower.x);
                lit = v_.light.x > tower.x ? right : 1 - right;
            }
        return lit;
    }

    Color Window(Vec2 p) const {
        for (const Tower& tower : v_.castle) {
            // Cells of 0.012 by 0.022 are counted from the tower's foot, and the lowest row stays
            // dark. Noise is asked at the cell's middle, so a whole window is lit or unlit
            // together. An alpha of 0 in the result means no window, which Land checks.
            Vec2 in = (p - Vec2(tower.x, Foot(tower))) / Vec2(0.012f, 0.022f);
            if (std::abs(p.x - tower.x) > tower.width * 0.36f || in.y < 1 || p.y > Foot(tower) + tower.height)
                continue;
            Vec2 cell = glm::floor(in), inside = in - cell;
            bool lit = Noise(cell + Vec2(0.5f), 4096, v_.seed + 5) > 0.52f;
            if (lit && inside.x > 0.36f && inside.x < 0.62f && inside.y > 0.3f && inside.y < 0.7f)
                return Rgb(0xFFC46B);
        }
        return Color(0);
    }

    /// Pines at the lower edge.
    bool InForest(Vec2 p) const {
        // A pine stands up to one step of 0.035 right of its slot, and the widest reaches about
        // 0.055 to either side (0.21 * 0.18 * 1.45). Two slots each way therefore find every pine
        // that can cover the point.
        for (int tree = static_cast<int>(p.x / 0.035f) - 2; tree <= static_cast<int>(p.x / 0.035f) + 2;
             ++tree) {
            float wild = Noise({static_cast<float>(tree) * 3.7f, 0.5f}, 4096, v_.seed + 9);
            float edge = std::abs(static_cast<float>(tree) * 0.035f / v_.aspect - 0.5f) * 2;
            // Trees grow towards the sides and leave the middle of the view open: with wild at 0.5
            // a pine is 0.029 high in the middle and 0.167 at the edges.
            float high = (0.05f + 0.13f * wild) * (0.25f + 1.2f * edge * edge);
            float x = (static_cast<float>(tree) + wild) * 0.035f, up = (p.y - 0.015f) / high;
            if (up < 0 || up > 1) continue;
            // Nine tiers of branches, each widest at its lower end and a quarter narrower at its
            // top.
            float branches = 0.75f + 0.25f * (1 - std::fmod(up * 9, 1.0f));
            if (std::abs(p.x - x) < 0.21f * high * (1 - up) * branches + 0.001f) return true;
        }
        return p.y < 0.02f + 0.02f * Noise({p.x * 8, 1.5f}, 4096, v_.seed);
    }

    Color Land(Vec2 p) const {
        if (v_.water == 0 && InForest(p)) return Mixed(v_.near, Rgb(0x05070B), 0.7f);
        // The first ridge that covers the point wins, so the order from near to far is what hides
        // things. The castle belongs to index 2: ridges 0 and 1 can stand before it, and it stands
        // before 3 to 5.
        for (int ridge = v_.water > 0 ? 1 : 0; ridge < Ridges; ++ridge) {
            float top = Ridge(p.x, ridge);
            bool castle = ridge == 2 && p.y >= top && p.y < Castle(p.x);
            if (p.y >= top && !castle) continue;
            float depth = (static_cast<float>(ridge) + 0.5f) / Ridges;
            Color land = Mixed(v_.near, v_.far, depth);
            if (castle) {
                if (Color window = Window(p); window.a > 0) return window;
                // Ridge 2 itself uses a depth of 0.42; the smaller share keeps the castle darker
                // than the land it stands on.
                land = Mixed(v_.near, v_.far, 0.28f);
                return Mixed(land, v_.lightColor, 0.05f + 0.10f * LitSide(p.x));
            }
            // Slopes that look towards the light are brighter; mist lies in the valleys.
            float slope = (Ridge(p.x + 0.006f, ridge) - Ridge(p.x - 0.006f, ridge)) * 40;
            float facet = Clouds({p.x * 20 + p.y * 14, p.y * 16 - p.x * 6}, 4096, 5, v_.seed + 31);
            float rough = 0.55f - std::abs(2 * facet - 1) * 1.5f;
            float facing = slope * Clamp((p.x - v_.light.x) * 3, -1.0f, 1.0f) * -1 + rough * 1.2f;
            land = Mixed(land, v_.lightColor, Clamp01(0.08f + 0.13f * facing) * (0.4f + depth));
            // The second step leaves ridges 0 and 1 bare, gives ridge 2 almost nothing, ridge 3
            // about two thirds and the last two full snow.
            float snow = Smooth(0.34f, 0.5f, p.y + rough * 0.1f) * Smooth(0.4f, 0.7f, depth) * v_.peaks;
            land = Mixed(land, Mixed(v_.horizon, Color(1), 0.5f), snow * Clamp01(0.35f + 0.4f * facing));
            // Mist starts 0.04 below the crest and is full from 0.2 below it. It grows with depth,
            // so far valleys are the palest.
            return Mixed(land, v_.horizon,
                         0.55f * Smooth(0.16f, 0, top - p.y < 0 ? 0 : p.y - (top - 0.2f)) * depth);
        }
        return Sky(p);
    }

    /// How bright; only high above the land.
    float Star(Vec2 p) const {
        Vec2 cell = glm::floor(p * 90.0f) + 0.5f;
        auto chance = [&](std::uint32_t seed) { return Noise(cell, 4096, seed); };
        if (chance(8) < 0.8f) return 0;
        // The star moves at most 0.3 of a cell from the middle and has a radius of 0.144 cells, so
        // it never crosses into a neighbour and one cell is enough to look at. The seeds are
        // fixed, so the vistas share one pattern of stars.
        Vec2 star = (cell - 0.3f + 0.6f * Vec2(chance(3), chance(4))) / 90.0f;
        return Smooth(0.0016f, 0, glm::length(p - star)) * Smooth(0.4f, 0.8f, p.y);
    }

    Color Sky(Vec2 p) const {
        // Leaves before light, glow and clouds are drawn: the sky is clear apart from white stars
        // with an alpha of up to 0.8.
        if (v_.openSky) return Color(Vec3(1), 0.8f * Star(p));
        Color sky = Mixed(v_.horizon, v_.zenith, std::pow(Clamp01((p.y - 0.3f) / 0.7f), 0.7f));
        float away = glm::length(p - v_.light);
        if (v_.stars) sky += Color(Vec3(0.8f * Star(p)), 0);
        sky = Mixed(sky, v_.lightColor, 0.55f * std::exp(-away * 5) + 0.25f * std::exp(-away * 1.6f));
        // The bounds are reversed, giving 1 inside and 0 outside. A lightSize of 0 leaves at most
        // a faint dot about a pixel in radius.
        float disc = Smooth(v_.lightSize + 0.0015f, v_.lightSize - 0.0015f, away);
        float marks = v_.stars ? 0.22f * Smooth(0.42f, 0.62f, Clouds(p * 22.0f, 4096, 4, 12)) : 0;
        sky = Mixed(sky, Mixed(v_.lightColor, Color(1), 0.55f) * (1 - marks), disc);
        // Long clouds, lit from below where the light is near.
        float cloud = Clouds({p.x * 1.7f, p.y * 6.5f}, 4096, 6, v_.seed + 60);
        // More clouds lower both bounds: at 0.55 cover starts at a cloud value of 0.31 and is full
        // at 0.61, at 0.75 it runs from 0.11 to 0.41.
        float cover = Smooth(1.02f - v_.clouds, 1.32f - v_.clouds, cloud + 0.16f);
        Color lit = Mixed(Mixed(v_.zenith, v_.horizon, 0.6f), v_.lightColor, 0.75f * std::exp(-away * 2.2f));
        return Mixed(sky, lit, 0.8f * cover);
    }

    // A reference, so the Vista has to outlive the Painter; in Paint it does, as the caller holds
    // it for the whole call.
    const Vista& v_;
    std::array<std::vector<float>, Ridges> heights_;
};

// The width follows from the aspect: 2.5 at a height of 512 gives 1280. Since places are in
// heights, the same Vista shows the same view at another size.
Painting Paint(const Vista& vista, int height = Height) {
    int width = static_cast<int>(vista.aspect * static_cast<float>(height));
    Painting picture(width, height);
    Painter painter(vista);
    auto paintRow = [&](int y) {
        for (int x = 0; x < width; ++x) {
            // Two looks a pixel soften the edges.
            Vec2 p = Vec2(x, y) + 0.5f, step(0.25f);
            Color a = painter.At((p + step) / float(height)), b = painter.At((p - step) / float(height));
            // Colours are weighted by alpha, so that a clear look doesn't tint the edge: land
            // beside empty sky keeps the land's colour and gets alpha 0.5.
            float alpha = a.a + b.a;
            if (alpha > 0) picture.At(x, y) = Color((Vec3(a) * a.a + Vec3(b) * b.a) / alpha, alpha / 2);
        }
    };
    std::vector<BackgroundTask<void>> rows;
    for (int y = 0; y < height; ++y) rows.push_back(InBackground([&paintRow, y] { paintRow(y); }));
    // The tasks refer to paintRow, and through it to the picture and the painter, all locals here.
    // Each has to be taken before the function returns.
    for (auto& row : rows) row.Take();
    return picture;
}

// JPEG has no alpha, so this is for vistas with a closed sky; the one with openSky goes into the
// pack as PNG.
void Add(Pack& pack, const std::string& name, const Vista& vista) {
    Painting picture = Paint(vista);
    pack.Add(name + ".jpg", Jpeg(picture, 88));
}

}  // namespace

// The castle begins at x = 1.60, or 0.8 of the width, where the veil that PaintServerPage lays
// over the left has almost ended.
Painting PaintDusk() {
    return Paint({.seed = 173,
                  .zenith = Rgb(0x0A1126),
                  .horizon = Rgb(0xC77F4E),
                  .far = Rgb(0x665068),
                  .near = Rgb(0x0C0F16),
                  .light = {1.72f, 0.3f},
                  .lightSize = 0,
                  .lightColor = Rgb(0xFFCF94),
                  .clouds = 0.55f,
                  .peaks = 1,
                  .castle = {{1.72f, 0.24f, 0.06f, 0},
                             {1.62f, 0.036f, 0.13f, 0.055f},
                             {1.70f, 0.056f, 0.21f, 0.085f},
                             {1.78f, 0.036f, 0.14f, 0.06f},
                             {1.84f, 0.03f, 0.09f, 0.04f}},
                  .aspect = 2,
                  .stars = true});
}

void PaintVistas(Pack& pack) {
    Add(pack, "UI/Patcher/sarvenn-premium-world",
        {.seed = 11,
         .zenith = Rgb(0x0B1430),
         .horizon = Rgb(0xC98B5E),
         .far = Rgb(0x6E5A78),
         .near = Rgb(0x0E1119),
         .light = {1.28f, 0.74f},
         .lightSize = 0.07f,
         .lightColor = Rgb(0xFFDDAE),
         .clouds = 0.55f,
         .peaks = 1,
         .castle = {{0.42f, 0.20f, 0.05f, 0},
                    {0.34f, 0.035f, 0.12f, 0.05f},
                    {0.40f, 0.05f, 0.17f, 0.07f},
                    {0.47f, 0.032f, 0.10f, 0.045f},
                    {0.52f, 0.028f, 0.075f, 0.035f}},
         .stars = true});
    Add(pack, "UI/Loading/Premium/dorvak",
        {.seed = 29,
         .zenith = Rgb(0x231018),
         .horizon = Rgb(0xD8642F),
         .far = Rgb(0x6B3030),
         .near = Rgb(0x140B0D),
         .light = {0.62f, 0.47f},
         .lightSize = 0.05f,
         .lightColor = Rgb(0xFFB765),
         .clouds = 0.62f,
         .peaks = 1.25f,
         .castle = {{1.26f, 0.24f, 0.045f, 0},
                    {1.17f, 0.03f, 0.10f, 0.09f},
                    {1.24f, 0.045f, 0.15f, 0.13f},
                    {1.31f, 0.03f, 0.11f, 0.09f},
                    {1.36f, 0.024f, 0.07f, 0.07f}}});
    Add(pack, "UI/Loading/Premium/haven",
        {.seed = 47,
         .zenith = Rgb(0x2C6396),
         .horizon = Rgb(0xF3D9B0),
         .far = Rgb(0x7FA0B0),
         .near = Rgb(0x1E3A33),
         .light = {1.16f, 0.56f},
         .lightSize = 0.045f,
         .lightColor = Rgb(0xFFF0CF),
         .clouds = 0.5f,
         .peaks = 0.85f,
         .castle = {{0.52f, 0.30f, 0.045f, 0},
                    {0.40f, 0.03f, 0.085f, 0.035f},
                    {0.47f, 0.04f, 0.12f, 0.05f},
                    {0.54f, 0.055f, 0.16f, 0.065f},
                    {0.61f, 0.035f, 0.10f, 0.04f},
                    {0.66f, 0.026f, 0.07f, 0.03f}},
         .water = 0.17f});
    Add(pack, "UI/Loading/Premium/frontier",
        {.seed = 83,
         .zenith = Rgb(0x1A2530),
         .horizon = Rgb(0x9FB0A6),
         .far = Rgb(0x55666A),
         .near = Rgb(0x10171A),
         .light = {0.5f, 0.66f},
         .lightSize = 0.04f,
         .lightColor = Rgb(0xE9F0DC),
         .clouds = 0.75f,
         .peaks = 0.9f,
         .castle = {{1.30f, 0.05f, 0.13f, 0}, {1.38f, 0.16f, 0.035f, 0}, {1.46f, 0.035f, 0.075f, 0.03f}}});
    // Before the moon of the login page.
    pack.Add("UI/ZO/login_land.png", Paint({.seed = 131,
                                            .zenith = Rgb(0x000000),
                                            .horizon = Rgb(0x1A2436),
                                            .far = Rgb(0x36455F),
                                            .near = Rgb(0x07090D),
                                            .light = {0.9f, 0.6f},
                                            .lightSize = 0,
                                            .lightColor = Rgb(0x8E9CBC),
                                            .clouds = 0,
                                            .peaks = 0.55f,
                                            .castle = {{1.93f, 0.20f, 0.03f, 0},
                                                       {1.85f, 0.03f, 0.08f, 0.03f},
                                                       {1.91f, 0.045f, 0.12f, 0.05f},
                                                       {1.98f, 0.028f, 0.07f, 0.03f}},
                                            .aspect = Widest,
                                            .stars = true,
                                            .openSky = true},
                                           512)
                                         .Png());
}

}  // namespace ZoMobile::Tools
