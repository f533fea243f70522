/*
 * Computes the pictures that zones lay over ground, walls and plants, out of noise and seeded dice
 * instead of drawn files. Surfaces are brushes, functions from a place between 0 and 1 to a
 * colour; Woven runs such a brush over the pixels by way of Painted. Grass, leaves and blades are
 * thrown one by one instead, since later strokes must cover earlier ones. ZonePicture makes the
 * whole set at its first call and keeps it for the rest of the run, and AddZonePictures writes
 * part of it into the pack as PNG files, some of them at half size.
 */
#include "tools/zones/pictures.h"

#include <algorithm>
#include <functional>
#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <map>
#include <random>

#include "base/numbers.h"
#include "tools/zones/daylight.h"

namespace ZoMobile::Tools {

namespace {

/// Each pixel from its place, from 0 to 1 in both directions.
template <class Brush>
Painting Woven(int size, Brush color) {
    // The brush is asked at the middle of a pixel: with 128 pixels the first lies at 0.5 / 128 =
    // 0.0039 and the last at 0.9961, so it never sees exactly 0 or 1.
    return Painted(size, size, [&](int x, int y) {
        const auto painted = color((Vec2(x, y) + 0.5f) / float(size));
        // A brush that returns three numbers gets full opacity; one that returns four keeps its
        // own, which the ground pictures use for their height.
        if constexpr (decltype(painted)::length() == 3)
            return Color(painted, 1);
        else
            return painted;
    });
}

Vec3 Grey(float value) { return Vec3(value); }

/// A number from 0 to 1 that belongs to a whole place.
float Lot(Vec2 cell, int period, std::uint32_t seed) { return Noise(glm::floor(cell), period, seed); }

/// Stones that lie beside each other without order.
struct Pebble {
    float gap;   ///< to the neighbour, 0 at the border
    float tone;  ///< the stone's own
};
// Every cell holds one stone with its middle moved at random. A point belongs to the nearest
// middle, and the gap is how much farther away the second nearest is.
Pebble Pebbles(Vec2 at, int period, std::uint32_t seed) {
    const Vec2 cell = glm::floor(at);
    float nearest = 9, second = 9, tone = 0;
    // Only the cell itself and its eight neighbours are searched, so a middle must not stray far:
    // it stays within 0.375 of its cell's centre in both directions.
    for (int y = -1; y <= 1; ++y)
        for (int x = -1; x <= 1; ++x) {
            const Vec2 other = cell + Vec2(x, y);
            const Vec2 middle =
                other + 0.5f + (Vec2(Lot(other, period, seed), Lot(other, period, seed + 1)) - 0.5f) * 0.75f;
            const float away = glm::distance(at, middle);
            // The old nearest has to become the second before it is overwritten. Distances of 0.6,
            // 0.3 and 0.5 leave 0.3 and 0.5, a gap of 0.2.
            if (away < nearest) {
                second = nearest;
                nearest = away;
                tone = Lot(other, period, seed + 2);
            } else {
                second = std::min(second, away);
            }
        }
    return {second - nearest, tone};
}

// Cracks run where the third cloud passes its middle value of 0.5. Within 0.008 of it the tone
// drops by up to 0.12.
Vec3 Plaster(Vec2 at) {
    const float stains = Clouds(at * 4.0f, 4, 4, 11), grain = Noise(at * 128.0f, 128, 12);
    const float crack = std::abs(Clouds(at * 6.0f, 6, 4, 13) - 0.5f);
    return Grey(0.78f + 0.24f * stains + 0.06f * (grain - 0.5f) -
                0.12f * glm::smoothstep(0.008f, 0.0f, crack));
}

Vec3 Stone(Vec2 at) {
    constexpr int rows = 9;
    const float row = std::floor(at.y * rows);
    const int across = 5;
    Vec2 cell(at.x * across + Lot({row, 0}, rows, 21), at.y * rows);
    const float shift = (Lot({std::floor(cell.x + 0.5f), row}, 45, 22) - 0.5f) * 0.5f;
    cell.x += shift * (1 - std::abs(cell.x - std::floor(cell.x) - 0.5f) * 2);
    const Vec2 in = glm::fract(cell);
    // Distance to the nearest joint, weighted by the shape of a stone: a fifth of the picture wide
    // and a ninth high is 1.8 to 1, as is nearly 0.8 to 0.44. Without the weights, upright joints
    // would come out wider than level ones.
    const Vec2 border = glm::min(in, 1.0f - in) * Vec2(0.8f, 0.44f);
    const float rough = Clouds(at * 24.0f, 24, 4, 23);
    // Roughness moves the edge by up to 0.025, so the joints fray. Below 0.01 there is only
    // mortar, above 0.055 only stone.
    const float edge = std::min(border.x, border.y) + (rough - 0.5f) * 0.05f;
    const float tone = 0.66f + 0.2f * Noise({std::floor(cell.x), row}, 45, 24) + 0.3f * (rough - 0.5f);
    const float light = 0.10f * (in.y - 0.5f);
    return glm::mix(Vec3(0.46f, 0.44f, 0.41f), Vec3(1, 0.985f, 0.96f) * (tone + light),
                    glm::smoothstep(0.01f, 0.055f, edge));
}

// Every other row is moved by half a tile. The number of rows must stay even, or two rows with the
// same offset would meet where the picture is repeated.
Vec3 Roof(Vec2 at) {
    constexpr float rows = 10, across = 12;
    const float row = std::floor(at.y * rows);
    const float x = at.x * across + (int(row) % 2 ? 0.5f : 0.0f);
    const Vec2 in(x - std::floor(x), at.y * rows - row);
    // Each tile ends round, and lies over the row below.
    const float round = 0.22f * std::pow(std::abs(in.x - 0.5f) * 2, 3.0f);
    const float tone =
        0.62f + 0.3f * Lot({std::floor(x), row}, 12, 31) + 0.12f * (Clouds(at * 20.0f, 20, 3, 32) - 0.5f);
    float light = tone * (0.72f + 0.35f * (1 - in.y));
    // The curve is 0 in the middle of a tile and 0.22 at its sides. Up to it only half the light
    // is left, and over the next 0.10 the light comes back, which reads as the shadow of a round
    // end.
    light *= glm::mix(0.5f, 1.0f, glm::smoothstep(0.0f, 0.10f, in.y - round));
    light *= glm::mix(0.7f, 1.0f, glm::smoothstep(0.0f, 0.07f, std::min(in.x, 1 - in.x)));
    return Grey(light);
}

Vec3 Timber(Vec2 at) {
    constexpr float planks = 8;
    const float plank = std::floor(at.x * planks), in = at.x * planks - plank;
    // The grain is squeezed 16 times more across a plank than along it, which draws it out into
    // fibres. Each plank starts at a place of its own, so that the fibres don't run on into its
    // neighbour.
    const float grain = Clouds({at.x * 64, at.y * 4 + Lot({plank, 0}, 8, 41) * 3}, 64, 3, 42);
    const float tone = 0.6f + 0.22f * Lot({plank, 1}, 8, 43) + 0.4f * (grain - 0.5f);
    return Grey(tone * glm::mix(0.45f, 1.0f, glm::smoothstep(0.0f, 0.06f, std::min(in, 1 - in))));
}

Vec3 Cloth(Vec2 at) {
    const float weave = std::sin(at.x * 400) * std::sin(at.y * 400);
    return Grey(0.9f + 0.03f * weave + 0.12f * (Clouds(at * 5.0f, 5, 3, 51) - 0.5f));
}

// The sine makes seven whole waves from left to right, so its ridges meet at the borders; a cloud
// shifts them by up to 9 radians to keep them from looking regular.
Vec3 Bark(Vec2 at) {
    const float ridge = std::abs(Clouds({at.x * 12, at.y * 12}, 12, 3, 45) * 0.9f +
                                 std::sin(at.x * 6.2832f * 7 + Clouds(at * 3.0f, 3, 2, 46) * 9) * 0.2f);
    return Vec3(0.62f, 0.52f, 0.43f) * (0.35f + 0.8f * ridge + 0.12f * (Noise(at * 90.0f, 90, 47) - 0.5f));
}

// The opacity of these three is their height.

Color Earth(Vec2 at) {
    const Pebble pebble = Pebbles(at * 34.0f, 34, 61);
    const float soil = Clouds(at * 9.0f, 9, 5, 62), grit = Noise(at * 170.0f, 170, 63) - 0.5f;
    // Only pebbles with a tone above 0.8 come to light; the others stay under the soil. They rise
    // from a gap of 0.2 on, so they lie apart instead of touching.
    const float stone = pebble.tone > 0.8f ? glm::smoothstep(0.2f, 0.55f, pebble.gap) : 0;
    const float tone = 0.58f + 0.32f * soil + 0.09f * grit;
    return {glm::mix(Vec3(1, 0.97f, 0.93f) * tone, Vec3(0.84f, 0.9f, 1) * pebble.tone, stone * 0.8f),
            0.15f + 0.5f * soil + 0.05f * grit + 0.25f * stone};
}

Color Paving(Vec2 at) {
    // Bending the place before the stones are looked up makes their straight borders wavy.
    const Vec2 bent = at + 0.012f * Vec2(Clouds(at * 8.0f, 8, 2, 71), Clouds(at * 8.0f, 8, 2, 72));
    const Pebble stone = Pebbles(bent * 11.0f, 11, 73);
    const float rough = Clouds(at * 30.0f, 30, 4, 74) - 0.5f, gap = stone.gap + rough * 0.05f;
    // The fraction of a multiple draws another number from the same lot: a tone of 0.5 gives 3.65
    // and so 0.65. Thus the hue doesn't simply follow the brightness, and the height below does
    // the same with 3.7.
    const Vec3 hue = glm::mix(Vec3(1, 0.95f, 0.87f), Vec3(0.95f, 0.97f, 1), glm::fract(stone.tone * 7.3f));
    const Vec3 top = hue * (0.64f + 0.24f * stone.tone + 0.22f * rough) *
                     (0.9f + 0.1f * glm::smoothstep(0.1f, 0.35f, gap));
    // Rises steeply at the rim and flattens towards the middle: 0 up to a gap of 0.04, about 0.88
    // at 0.34. The max keeps the joints from falling below 0.
    const float dome = 1 - std::exp(-std::max(gap - 0.04f, 0.0f) * 7);
    return {glm::mix(Vec3(0.47f, 0.44f, 0.38f), top, glm::smoothstep(0.03f, 0.12f, gap)),
            0.08f + dome * (0.66f + 0.16f * glm::fract(stone.tone * 3.7f)) + 0.12f * rough};
}

Color Rock(Vec2 at) {
    // Folding the cloud at its middle makes sharp crests: 0.5 becomes 1, while 0 and 1 both become
    // 0.
    const float folds = 1 - std::abs(Clouds(at * 5.0f, 5, 6, 81) * 2 - 1);
    const Pebble slab = Pebbles((at + 0.16f * Clouds(at * 6.0f, 6, 5, 82)) * 5.0f, 5, 83);
    // The step starts at -0.25 although a gap is never negative. So a crack still keeps about
    // three quarters of the slab's height and stays shallow.
    const float height =
        0.55f * folds + (0.15f + 0.25f * slab.tone) * glm::smoothstep(-0.25f, 0.12f, slab.gap);
    return {Vec3(0.68f, 0.65f, 0.61f) * (0.4f + 0.7f * height + 0.16f * (Noise(at * 140.0f, 140, 84) - 0.5f)),
            height};
}

/// The net of light that waves throw on the ground.
Vec3 Caustics(Vec2 at) {
    const Vec2 bent = at + 0.07f * Vec2(Clouds(at * 5.0f, 5, 2, 85), Clouds(at * 5.0f, 5, 2, 86));
    // Brightest where two cells meet, as the gap is 0 there; at a gap of 0.2 only 0.37 is left.
    return Grey(std::exp(-Pebbles(bent * 8.0f, 8, 87).gap * 5));
}

/// Blades of grass from above, thrown one over the other; the picture goes on at its borders.
Painting Grass() {
    constexpr int size = 512;
    Painting painting(size, size, Color(0.42f, 0.44f, 0.36f, 1));
    std::mt19937 dice(91);
    auto roll = [&] { return float(dice() & 0xFFFF) / 65535; };
    for (int blade = 0; blade < 21000; ++blade) {
        Vec2 at(roll() * size, roll() * size);
        const float turn = roll() * 6.283f, length = 9 + 16 * roll();
        const Vec2 way(std::cos(turn), std::sin(turn));
        // Later blades are brighter as well as on top, from 0.42 to 0.84 before the dice, so the
        // lower ones look shaded.
        const float old = float(blade) / 21000, tone = (0.42f + 0.42f * old) * (0.75f + 0.5f * roll());
        const Color color(tone * (0.94f + 0.14f * roll()), tone, tone * 0.80f, 1);
        // Steps shorter than a pixel leave no holes in a blade.
        for (float step = 0; step < length; step += 0.7f) {
            at += way * 0.7f;
            // The remainder of a negative number is negative in C++, hence the second round: -1
            // becomes 511, and 512 becomes 0.
            auto wrap = [](float value) { return (int(std::floor(value)) % size + size) % size; };
            Color& below = painting.At(wrap(at.x), wrap(at.y));
            below = glm::mix(below, color * (0.8f + 0.35f * step / length), 0.75f);
        }
    }
    return painting;
}

// Both are measured in pixels from the leaf's middle, so {19, 10} is a leaf 38 long and 20 wide.
struct LeafShape {
    float length, width;
};

/// A twig full of leaves on nothing. Under the leaves the picture keeps their colour, so that no dark rim
/// shows.
Painting Leaves(std::uint32_t seed, int count, LeafShape leaf, bool needles) {
    constexpr int size = 512;
    Painting painting(size, size, Color(0.5f, 0.52f, 0.38f, 0));
    std::mt19937 dice(seed);
    auto roll = [&] { return float(dice() & 0xFFFF) / 65535; };
    for (int i = 0; i < count; ++i) {
        Vec2 at;
        float turn;
        if (needles) {  // along drooping twigs
            const float twig = std::floor(roll() * 9), along = roll();
            // The twigs fan out from a foot at (256, 478), with number 4 pointing straight towards
            // y = 0. Needles scatter by up to 17 pixels at the foot but only 4 at the tip, so the
            // twigs end thin.
            turn = (twig - 4) * 0.33f - 1.5708f;
            at = Vec2(256, 478) + Vec2(std::cos(turn), std::sin(turn)) * (40 + 390 * along) +
                 (Vec2(roll(), roll()) - 0.5f) * 26.0f * (1.3f - along);
            turn += (roll() < 0.5f ? 0.7f : -0.7f) + 0.3f * roll();
        } else {  // loosely around twigs that leave the middle
            constexpr int twigs = 11;
            const int twig = i % twigs;
            const float reach = 140 + 90 * std::abs(std::sin(float(twig) * 2.3f + float(seed)));
            // The root moves leaves outwards, where a twig has more room to fill; evenly rolled
            // ones would crowd in the middle.
            const float along = 0.1f + 0.9f * std::sqrt(roll()), away = reach * along;
            const float way = float(twig) * 6.2832f / twigs + 0.35f * std::sin(along * 4 + float(twig));
            // The sum of two rolls favours the twig itself over places far aside. The strip widens
            // from the middle to the tip.
            const float aside = (roll() + roll() - 1) * (26 + 30 * along);
            at = Vec2(256) + Vec2(std::cos(way), std::sin(way)) * away +
                 Vec2(-std::sin(way), std::cos(way)) * aside;
            turn = way + aside * 0.02f + (roll() - 0.5f) * 1.9f;
        }
        const float young = float(i) / float(count), tone = (0.36f + 0.5f * young) * (0.72f + 0.56f * roll());
        const Vec3 color = Vec3(0.95f + 0.2f * roll(), 1, 0.72f) * tone;
        const Vec2 way(std::cos(turn), std::sin(turn)), side(-way.y, way.x);
        // The searched square follows the length alone, so a leaf must not be wider than it is
        // long, or its sides would be cut off.
        const int reach = int(leaf.length) + 2;
        for (int y = -reach; y <= reach; ++y)
            for (int x = -reach; x <= reach; ++x) {
                const Vec2 off(x, y);
                const float l = glm::dot(off, way) / leaf.length, w = glm::dot(off, side) / leaf.width;
                const int px = int(at.x) + x, py = int(at.y) + y;
                // The shape is widest in the middle and runs out to a point at both ends. The
                // outermost pixels stay empty, which also keeps At within the picture.
                if (l * l + std::abs(w) > 1 || px < 1 || py < 1 || px >= size - 1 || py >= size - 1) continue;
                const float vein = std::abs(w) < 0.09f ? 0.75f : w > 0 ? 1.06f : 0.86f;
                painting.At(px, py) = Color(color * vein, 1);
            }
    }
    return painting;
}

/// Blades that grow from the lower border, some with a blossom.
Painting Blades(int blossoms) {
    constexpr int size = 128;
    Painting painting(size, size, Color(0.6f, 0.62f, 0.45f, 0));
    std::mt19937 dice(95);
    auto roll = [&] { return float(dice() & 0xFFFF) / 65535; };
    for (int blade = 0; blade < 46; ++blade) {
        const float foot = 14 + 100 * roll(), height = 50 + 72 * roll(), lean = (roll() - 0.5f) * 50;
        const float tone = 0.65f + 0.4f * roll();
        for (int y = 0; y < int(height); ++y) {
            const float up = float(y) / height, width = 3.2f * (1 - up) + 0.5f;
            // The square of the height keeps the foot upright and puts the bend near the tip.
            // Blades are at most 122 high, so only x needs a check against the borders.
            const float middle = foot + lean * up * up;
            for (int x = int(middle - width); x <= int(middle + width); ++x)
                if (x > 0 && x < size - 1)
                    painting.At(x, y) = Color(Vec3(0.98f, 1, 0.68f) * tone * (0.5f + 0.6f * up), 1);
        }
    }
    constexpr Vec3 colors[] = {
        {0.95f, 0.92f, 0.85f}, {0.95f, 0.75f, 0.2f}, {0.85f, 0.25f, 0.2f}, {0.6f, 0.5f, 0.9f}};
    // The blades have used up their rolls by now, so a different number of blossoms leaves them as
    // they are; more blossoms only add to the earlier ones. Stem, petals and heart must follow in
    // this order, as each covers part of the last.
    for (int i = 0; i < blossoms; ++i) {
        const Vec2 at(16 + 96 * roll(), 62 + 54 * roll());
        const Vec3 color = colors[i % 4];
        painting.Paint(Line({at.x, 20}, at, 2), Color(0.45f, 0.5f, 0.25f, 1));
        painting.Paint(Disc(at, 6.5f), Color(color, 1));
        painting.Paint(Disc(at, 2.2f), Color(color * 0.55f, 1));
    }
    return painting;
}

Vec3 Waves(Vec2 at) {
    auto height = [](Vec2 p) { return Clouds(p * 9.0f, 9, 4, 101); };
    constexpr float step = 1 / 256.0f;
    const Vec2 slope(height(at + Vec2(step, 0)) - height(at - Vec2(step, 0)),
                     height(at + Vec2(0, step)) - height(at - Vec2(0, step)));
    return {0.5f + slope.x * 4, 0.5f + slope.y * 4, height(at)};
}

/// The heights of two chains of mountains all around, as red and green.
Painting Ridges() {
    constexpr int around = 2048;
    Painting painting(around, 4);
    for (int x = 0; x < around; ++x) {
        const float at = float(x) / around;
        // A broad noise decides where the chain is massive, a folded one cuts the peaks into it.
        // Both periods are whole numbers for the full round, so that the end meets the beginning.
        auto chain = [&](int peaks, std::uint32_t seed) {
            const float mass = Noise({at * 5, 0.5f}, 5, seed + 9);
            const float jagged = 1 - std::abs(Clouds({at * float(peaks), 0.5f}, peaks, 6, seed) * 2 - 1);
            return (0.25f + 0.75f * mass) * (0.35f + 0.65f * jagged);
        };
        const Color heights(chain(22, 111), chain(34, 121) * 0.55f, 0, 1);
        for (int y = 0; y < 4; ++y) painting.At(x, y) = heights;
    }
    return painting;
}

}  // namespace

// The colour function may run for several rows at the same time, so it must not change anything
// that its calls share.
Painting Painted(int width, int height, const std::function<Color(int, int)>& color) {
    Painting painting(width, height);
    Spread(height, [&](int y) {
        for (int x = 0; x < width; ++x) painting.At(x, y) = color(x, y);
    });
    return painting;
}

// The first call makes all pictures, however few are needed. The reference stays valid until the
// program ends, and whoever changes the picture changes it for later callers too. An unknown name
// throws std::out_of_range.
Painting& ZonePicture(const std::string& name) {
    static std::map<std::string, Painting> pictures = {
        {"plaster", Woven(512, Plaster)},
        {"stone", Woven(512, Stone)},
        {"roof", Woven(512, Roof)},
        {"timber", Woven(512, Timber)},
        {"cloth", Woven(128, Cloth)},
        {"bark", Woven(512, Bark)},
        {"earth", Woven(512, Earth)},
        {"paving", Woven(512, Paving)},
        {"rock", Woven(512, Rock)},
        {"grass", Grass()},
        {"clouds", Woven(256, [](Vec2 at) { return Grey(Clouds(at * 4.0f, 4, 6, 131)); })},
        {"waves", Woven(256, Waves)},
        {"caustics", Woven(256, Caustics)},
        {"ridges", Ridges()},
        {"leaves", Leaves(141, 560, {19, 10}, false)},
        {"birch_leaves", Leaves(142, 820, {14, 8}, false)},
        {"needles", Leaves(143, 2600, {23, 2.6f}, true)},
        {"blades", Blades(0)},
        {"flowers", Blades(9)},
        {"bed_flowers", Blades(16)}};
    return pictures.at(name);
}

// Averages two by two pixels, opacity included, into a new picture. With an odd width or height
// the last column or row is dropped.
Painting Halved(Painting& picture) {
    return Painted(picture.Width() / 2, picture.Height() / 2, [&](int x, int y) {
        return (picture.At(2 * x, 2 * y) + picture.At(2 * x + 1, 2 * y) + picture.At(2 * x, 2 * y + 1) +
                picture.At(2 * x + 1, 2 * y + 1)) /
               4.0f;
    });
}

// Needs at least one slice, and the first sets the size for all. With slices of 512, row 1300 of
// the result is row 276 of slice 2.
Painting Stacked(const std::vector<Painting*>& slices) {
    const int size = slices[0]->Width();
    return Painted(size, size * int(slices.size()),
                   [&](int x, int y) { return slices[std::size_t(y / size)]->At(x, y % size); });
}

void AddZonePictures(Pack& pack) {
    auto add = [&](const std::string& name, const Painting& picture) {
        pack.Add("Zones/Pictures/" + name + ".png", picture.Png());
    };
    for (const char* name : {"stone", "roof", "cloth", "clouds", "waves", "caustics", "ridges", "leaves",
                             "birch_leaves", "needles", "blades", "flowers", "bed_flowers"})
        add(name, ZonePicture(name));
    // These four go out with 256 pixels instead of 512. The pictures in ZonePicture keep their
    // full size, and grass, earth and paving are not written here at all.
    for (const char* name : {"plaster", "timber", "bark", "rock"}) add(name, Halved(ZonePicture(name)));
}

}  // namespace ZoMobile::Tools
