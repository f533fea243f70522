/*
 * Builds heads of hair and beards as Body shapes out of tapering strands and balls. Hair and Beard
 * pick a recipe by the name of a style and throw for a name they don't know. Under the hair lies a
 * thin cap over the skull, and locks, spikes or a tail are joined onto it. Cap and locks measure
 * places by the same two angles around the skull and ask At where hair ends in a direction. What
 * looks random hangs only on a lock's number, so a style comes out the same on each run.
 */
#include "tools/figures/hair.h"

#include <cmath>
#include <glm/common.hpp>
#include <glm/gtc/constants.hpp>

#include "base/errors.h"
#include "tools/figures/anatomy.h"

namespace ZoMobile::Tools {

namespace {

constexpr Vec3 Middle(0, 1.705f, -0.012f), Reach(0.083f, 0.096f, 0.102f);

/// A number between 0 and 1 that belongs to a lock.
float Chance(int lock, int kind) {
    // The product wraps around in unsigned arithmetic, and 16 of its middle bits become the
    // result, both 0 and 1 included. A different `kind` gives the same lock another, unrelated
    // number.
    const std::uint32_t hash = std::uint32_t(lock * 7919 + kind * 104729 + 13) * 2654435761u;
    return float(hash >> 8 & 0xFFFF) / 65535;
}

/// A place over the skull: around, 0 at the front, and down from the crown, in degrees.
Vec3 OverSkull(float around, float down, float above) {
    // 90 around and 90 down gives the direction (1, 0, 0), a place 0.083 + `above` to the side of
    // the middle. A negative `above` sinks the place into the head, which roots use.
    const float a = glm::radians(around), d = glm::radians(down);
    const Vec3 direction(std::sin(a) * std::sin(d), std::cos(d), std::cos(a) * std::sin(d));
    return Middle + direction * (Reach + above);
}

struct Cut3 {
    float front, side, back;  ///< how far hair reaches down from the crown, in degrees
};
// Left and right are alike, and angles beyond a full turn are folded back. The front value holds
// up to about 40 degrees, the side value from about 76 to 90, and the back value from 153; between
// these they blend.
float At(const Cut3& ends, float around) {
    const float turn = std::abs(std::remainder(around, 360.0f)) / 180;  // 0 front, 1 back
    const float toSide = glm::smoothstep(0.22f, 0.42f, turn), toBack = glm::smoothstep(0.5f, 0.85f, turn);
    return glm::mix(glm::mix(ends.front, ends.side, toSide), ends.back, toBack);
}

/// Locks that lie side by side from the crown to their ends, and go on hanging for `hanging` metres.
Body Locks(int count, Cut3 ends, float thick, float wild, float hanging = 0, float crown = -25) {
    std::vector<Body> locks;
    for (int i = 0; i < count; ++i) {
        // The shift is at most half the spacing, so neighbours keep their order: with 24 locks, 15
        // degrees apart, each moves by 0 to 7.5.
        const float around = 360.0f * (float(i) + 0.5f * Chance(i, 0)) / float(count);
        // With `wild` at 1 the end moves by up to 7 degrees either way, and the sweep below turns
        // the lock sideways by up to 13.
        const float end = At(ends, around) + (Chance(i, 1) - 0.5f) * 14 * wild;
        const float sweep = (Chance(i, 2) - 0.5f) * 26 * wild;
        std::vector<Bead> beads;
        // Six beads run from a tenth of the way down to the end, so the roots don't all meet in
        // one point. An end at 60 degrees gives beads from 6 to 60.
        for (int step = 0; step <= 5; ++step) {
            const float share = float(step) / 5;
            // The crown lies behind the top of the head.
            Vec3 place = OverSkull(around + sweep * share, end * (0.1f + 0.9f * share),
                                   0.003f + 0.010f * share * wild);
            // The default crown of -25 moves the root back by 0.020 m; the shift fades to nothing
            // at the last bead.
            place.z += crown / 1000 * (1 - share) * 0.8f;
            beads.push_back({place, thick * (1.15f - 0.45f * share)});
        }
        const bool behind = std::abs(std::remainder(around, 360.0f)) > 72;
        // Only locks more than 72 degrees from the front hang on, which keeps the face free. The
        // others just get a thinner tip.
        if (hanging > 0 && behind) {
            // A copy, because the beads added below may move the vector's storage.
            const Vec3 last = beads.back().place;
            const float length = hanging * (0.85f + 0.3f * Chance(i, 3));
            for (float share : {0.35f, 0.7f, 1.0f})
                beads.push_back({{last.x * (1 + 0.25f * share), last.y - length * share,
                                  std::min(last.z, 0.02f) - 0.030f * std::sin(share * 2.2f)},
                                 thick * (0.95f - 0.5f * share * share)});
        } else {
            beads.back().radius *= 0.55f;
        }
        locks.push_back(Strand(std::move(beads)));
    }
    return Joined(locks, thick * 0.5f);
}

/// Close to the skin above the hairline.
Body Cap(Cut3 ends, float above) {
    // The lambda copies the skull and the ends, so the returned body doesn't depend on this call's
    // locals.
    const Body skull = Grown(Anatomy::Skull(), above);
    return [=](Vec3 p) {
        const Vec3 from = (p - Middle) / Reach;
        // The reverse of OverSkull. The lower bound on the length avoids dividing by zero at the
        // centre, and the clamp keeps rounding from pushing acos out of its range.
        const float down =
            glm::degrees(std::acos(glm::clamp(from.y / std::max(glm::length(from), 1e-4f), -1.0f, 1.0f)));
        const float around = glm::degrees(std::atan2(from.x, from.z));
        // The larger value wins, so a point must be both near the skull and above the hairline.
        // One degree on a radius of about 0.092 m is 0.0016 m, which makes the two values
        // comparable.
        return std::max(skull(p), (down - At(ends, around)) * 0.0016f);
    };
}

}  // namespace

Body Hair(const std::string& style) {
    // The cap ends four degrees above this line all round, so drawn-back locks reach past its
    // edge.
    const Cut3 hairline{50, 84, 128};
    const Body cap = Cap({46, 80, 124}, 0.006f);
    if (style == "short") return Joined(cap, Locks(22, {58, 84, 122}, 0.0165f, 1), 0.01f);
    if (style == "spiky") {
        std::vector<Body> spikes;
        for (int i = 0; i < 26; ++i) {
            // Steps of 137.5 degrees with a square root for the distance spread the spikes evenly
            // without rows, from 8 down to about 98 degrees.
            const float around = 137.5f * float(i), down = 8 + 92 * std::sqrt(float(i) / 26);
            // Spike 13 lands 12.5 degrees beside the front and 73 down, where hair ends at 56, so
            // it is left out of the face.
            if (down > At({56, 86, 124}, around)) continue;
            const Vec3 root = OverSkull(around, down, -0.004f), out = Normalized(root - Middle);
            const Vec3 tip =
                root + Normalized(out + Vec3(0, 0.55f, -0.55f)) * (0.052f + 0.022f * Chance(i, 1));
            spikes.push_back(Strand({{root, 0.022f}, {glm::mix(root, tip, 0.5f), 0.016f}, {tip, 0.003f}}));
        }
        return Joined(Joined(cap, Locks(18, {52, 84, 120}, 0.013f, 0.6f), 0.01f), Joined(spikes, 0.008f),
                      0.012f);
    }
    if (style == "long") return Joined(cap, Locks(24, {60, 100, 112}, 0.0175f, 0.8f, 0.20f), 0.01f);
    if (style == "flowing") return Joined(cap, Locks(26, {64, 104, 112}, 0.018f, 0.9f, 0.34f), 0.01f);
    if (style == "bob") return Joined(cap, Locks(24, {64, 106, 118}, 0.0175f, 0.5f, 0.045f), 0.01f);
    if (style == "ponytail" || style == "braid") {
        const Body drawn = Joined(cap, Locks(20, hairline, 0.0135f, 0.25f), 0.01f);
        const Body knot = Ball({0, 1.745f, -0.122f}, 0.026f);
        std::vector<Bead> tail{{{0, 1.75f, -0.13f}, 0.018f},  {{0, 1.735f, -0.172f}, 0.030f},
                               {{0, 1.66f, -0.192f}, 0.033f}, {{0.004f, 1.55f, -0.178f}, 0.028f},
                               {{0, 1.44f, -0.165f}, 0.017f}, {{0, 1.37f, -0.160f}, 0.004f}};
        // For a braid the tail is only a thinner core; the balls joined on below stand out from
        // it.
        if (style == "braid")
            for (std::size_t i = 0; i < tail.size(); ++i) tail[i].radius *= 0.62f;
        Body hanging = Strand(tail);
        if (style == "braid") {
            std::vector<Body> knots{hanging};
            // Nine balls change sides as they go down from 1.72 to about 1.45; the tail's last
            // beads reach lower and form the loose end.
            for (int i = 0; i < 9; ++i) {
                const float share = float(i) / 9;
                knots.push_back(Ball(
                    {i % 2 ? 0.009f : -0.009f, 1.72f - share * 0.30f, -0.182f + 0.016f * share}, 0.0195f));
            }
            hanging = Joined(knots, 0.004f);
        }
        return Joined(Joined(drawn, knot, 0.01f), hanging, 0.012f);
    }
    if (style == "bun")
        return Joined(Joined(cap, Locks(22, {56, 88, 124}, 0.0145f, 0.35f), 0.01f),
                      Joined(Egg({0, 1.812f, -0.062f}, {0.040f, 0.034f, 0.040f}),
                             Ball({0.012f, 1.828f, -0.055f}, 0.026f), 0.006f),
                      0.012f);
    if (style == "crest") {
        std::vector<Body> crest;
        for (int i = 0; i < 13; ++i) {
            // Runs from -46, in front of the crown, to 128 behind it. The sign picks front or
            // back, and OverSkull gets the size.
            const float back = -46 + 14.5f * float(i);
            const Vec3 root = OverSkull(back < 0 ? 0.0f : 180.0f, std::abs(back), -0.006f);
            const Vec3 out = Normalized(root - Middle + Vec3(0, 0.01f, -0.03f));
            // Tallest at the fifth strand, 0.058 m, and falling with the square of the distance
            // from it to about 0.009 at the last.
            const float tall = 0.058f - 0.0022f * std::abs(float(i) - 4) * std::abs(float(i) - 4) * 0.35f;
            crest.push_back(
                Strand({{root, 0.020f}, {root + out * tall * 0.6f, 0.014f}, {root + out * tall, 0.004f}}));
        }
        return Joined(Cap({44, 70, 112}, 0.0035f), Joined(crest, 0.009f), 0.012f);
    }
    // The egg is cut out after joining, so cap and locks both lose the top and a ring of hair is
    // left.
    if (style == "wreath")  // of an old man
        return Without(Joined(Cap({40, 84, 124}, 0.006f), Locks(26, {60, 98, 122}, 0.015f, 1, 0.10f), 0.01f),
                       Egg({0, 1.80f, 0.03f}, {0.084f, 0.062f, 0.098f}), 0.012f);
    throw ArgumentError("there is no hair called " + style);
}

Body Beard(const std::string& style) {
    // A braided beard is a full one with a braid added at the end.
    const bool full = style == "full" || style == "braided", long_ = style == "long";
    // An empty name throws too, so a face without a beard must not ask for one.
    if (!full && !long_ && style != "chin") throw ArgumentError("there is no beard called " + style);
    std::vector<Body> locks;
    const int count = style == "chin" ? 7 : 17;
    for (int i = 0; i < count; ++i) {
        const float side = (float(i) - float(count - 1) / 2) / (float(count - 1) / 2);  // -1 to 1
        // `middle` is 1 at the chin and 0 at the outermost locks, which keep 35% of the length:
        // 0.17 m becomes about 0.06 in a long beard.
        const float reach = style == "chin" ? 0.022f : 0.070f, middle = 1 - side * side;
        const float length = (long_ ? 0.17f : style == "chin" ? 0.035f : 0.058f) * (0.35f + 0.65f * middle);
        // The roots follow the jaw: outwards they rise by up to 0.058 m and go back by 0.062. The
        // chin style takes a tenth of that and stays nearly level.
        const Vec3 root(side * reach, 1.596f + 0.058f * side * side * (style == "chin" ? 0.1f : 1),
                        0.074f - 0.062f * side * side * (style == "chin" ? 0.1f : 1));
        const Vec3 tip(root.x * 0.45f, root.y - length, root.z + 0.012f * middle);
        locks.push_back(Strand(
            {{root, 0.013f}, {glm::mix(root, tip, 0.5f) + Vec3(0, 0, 0.010f), 0.0145f}, {tip, 0.004f}}));
    }
    Body beard = Joined(locks, 0.006f);
    // A moustache, given as one half and mirrored; the chin style goes without.
    if (full || long_)
        beard = Joined(beard,
                       OnBothSides(Strand({{{0.002f, 1.631f, 0.102f}, 0.0065f},
                                           {{0.022f, 1.624f, 0.094f}, 0.0070f},
                                           {{0.036f, 1.598f, 0.080f}, 0.0040f}})),
                       0.005f);
    if (style == "braided")
        beard = Joined(
            beard,
            Strand(
                {{{0, 1.56f, 0.085f}, 0.014f}, {{0, 1.49f, 0.092f}, 0.010f}, {{0, 1.455f, 0.09f}, 0.005f}}),
            0.006f);
    return beard;
}

}  // namespace ZoMobile::Tools
