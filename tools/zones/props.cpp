/*
 * Builds the smaller things of a zone, from stalls and fountains to fences and rocks, out of the
 * simple pieces that Masonry offers. BuildProp finds the builder for a thing's kind, sets the
 * masonry on the land or the water there, and lets the builder add its pieces around that place.
 * Fences and curbs follow a line of points instead, so they ask the land for its height and move
 * the masonry themselves. What is seen and what stops a walker are separate: most builders end
 * with a Wall, a plain box roughly around their pieces.
 */
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>
#include <glm/gtc/constants.hpp>
#include <map>

#include "tools/zones/things.h"

namespace ZoMobile::Tools {

namespace {

using Thing = ZonePlan::Thing;
constexpr Vec3 Wood{0.62f, 0.45f, 0.30f}, Grey{0.9f, 0.87f, 0.8f}, Iron{0.18f, 0.18f, 0.2f},
    Cream{1.05f, 1, 0.88f};

/// Cloth is seen from both sides.
void Sheet(Masonry& m, Vec3 a, Vec3 b, Vec3 c, Vec3 d, Vec3 color) {
    m.Face(Surface::Cloth, a, b, c, d, color);
    // Face shows the side from which its corners run clockwise, so the same corners in reverse
    // make the back, a little darker.
    m.Face(Surface::Cloth, d, c, b, a, color * 0.85f);
}

// The place is the middle of the underside, so a crate stacks on another by adding that one's size
// to y.
void Crate(Masonry& m, Vec3 at, float size, Vec3 color) {
    m.Block(Surface::Timber, at - Vec3(size / 2, 0, size / 2), at + Vec3(size / 2, size, size / 2), color);
}
// Two cones meet at their wide ends, 0.48 up, and make the belly. The hoop is 0.012 wider than the
// belly, or it would vanish in the wood.
void Barrel(Masonry& m, Vec3 at) {
    m.Column(Surface::Timber, at, 0.48f, 0.29f, 0.36f, 9, Wood);
    m.Column(Surface::Timber, at + Vec3(0, 0.48f, 0), 0.48f, 0.36f, 0.29f, 9, Wood);
    m.Column(Surface::Cloth, at + Vec3(0, 0.44f, 0), 0.08f, 0.372f, 0.372f, 9, Iron);
}

void Stall(const Thing& thing, Masonry& m) {
    const float w = 1.9f, d = 1.3f;
    // The front posts are shorter because the roof slopes: at z = -1.3 it is 2.35 high, at 1.3
    // about 3.05. Their feet go 0.3 into the ground, so that they don't hang in the air on uneven
    // land.
    for (float x : {-w, w})
        for (float z : {-d, d})
            m.Beam(Surface::Timber, {x, -0.3f, z}, {x, z < 0 ? 2.35f : 3, z}, 0.13f, Wood);
    constexpr int stripes = 8;
    for (int stripe = 0; stripe < stripes; ++stripe) {
        // Eight stripes share the width of 3.8 and an overhang of 0.25 on each side, which makes
        // 0.5375 for each, from -2.15 to 2.15.
        const float step = (w * 2 + 0.5f) / stripes, x = -w - 0.25f + step * float(stripe);
        const Vec3 color = stripe % 2 ? Cream : thing.color.rgb;
        Sheet(m, {x, 2.2f, -d - 0.55f}, {x, 3.1f, d + 0.2f}, {x + step, 3.1f, d + 0.2f},
              {x + step, 2.2f, -d - 0.55f}, color);
        // The strip that hangs from the front edge, in the colours of the roof.
        Sheet(m, {x, 1.93f, -d - 0.56f}, {x, 2.2f, -d - 0.55f}, {x + step, 2.2f, -d - 0.55f},
              {x + step, 1.93f, -d - 0.56f}, color);
    }
    m.Block(Surface::Timber, {-w + 0.1f, 0, -d - 0.1f}, {w - 0.1f, 0.92f, -d + 0.75f}, Wood * 0.9f);
    constexpr Vec3 goods[] = {{0.95f, 0.35f, 0.18f},
                              {1, 0.78f, 0.25f},
                              {0.5f, 0.7f, 0.28f},
                              {0.85f, 0.62f, 0.4f},
                              {0.5f, 0.25f, 0.42f}};
    for (int i = 0; i < 5; ++i) {
        const Vec3 at(-w + 0.55f + 0.7f * float(i), 0.92f, -d + 0.3f);
        m.Block(Surface::Timber, at - Vec3(0.3f, 0, 0.28f), at + Vec3(0.3f, 0.14f, 0.28f), Wood * 1.15f);
        // Two rows of three pieces in each tray. The stall's place decides which goods come first:
        // a lot of 0.7 shifts them by 3, so tray 4 gets goods 7 % 5 = 2. Each tray still gets
        // goods of its own.
        for (int piece = 0; piece < 6; ++piece)
            m.Column(Surface::Cloth,
                     at + Vec3(-0.18f + 0.18f * float(piece % 3), 0.1f, piece < 3 ? -0.1f : 0.12f), 0.15f,
                     0.085f, 0.05f, 5, goods[(i + int(LotOf(thing.at) * 5)) % 5]);
    }
    Crate(m, {-1.2f, 0, 0.9f}, 0.7f, Wood);
    Barrel(m, {1.3f, 0, 0.8f});
    // Only as high as the counter, and without "Collision_" in its name, so it stops walkers but
    // not the sight.
    m.Wall("Stall", {-w, 0, -d - 0.1f}, {w, 1.2f, d});
}

void Fountain(const Thing& thing, Masonry& m) {
    // A plan without a size gives 0 here, so the basin has a radius of at least 2.
    const float r = std::max(thing.size.x, 4.0f) / 2;
    constexpr Vec3 water{0.42f, 0.66f, 0.72f};
    m.Column(Surface::Stone, {0, -0.5f, 0}, 0.68f, r + 0.9f, r + 0.9f, 16, Grey * 0.92f);
    m.Column(Surface::Stone, {0, 0.18f, 0}, 0.7f, r + 0.1f, r, 16, Grey);
    // A column is closed at the top, so the basin is not hollow. The water is a disc that ends at
    // 0.89, just above the basin's 0.88; any lower and it would be hidden. The upper bowl does the
    // same with 2.67 over 2.65.
    m.Column(Surface::Cloth, {0, 0.8f, 0}, 0.09f, r - 0.32f, r - 0.32f, 16, water);
    m.Column(Surface::Stone, {0, 0.6f, 0}, 1.7f, 0.55f, 0.35f, 8, Grey);
    m.Column(Surface::Stone, {0, 2.2f, 0}, 0.45f, 0.35f, 1.35f, 12, Grey);
    m.Column(Surface::Cloth, {0, 2.55f, 0}, 0.12f, 1.2f, 1.2f, 12, water);
    m.Column(Surface::Stone, {0, 2.6f, 0}, 1.3f, 0.26f, 0.16f, 8, Grey);
    m.Column(Surface::Stone, {0, 3.8f, 0}, 0.25f, 0.16f, 0.42f, 8, Grey);
    m.Column(Surface::Stone, {0, 4.05f, 0}, 0.42f, 0.3f, 0.02f, 8, Vec3(1.15f, 0.92f, 0.5f));
    m.Wall("Fountain", {-r * 0.85f, 0, -r * 0.85f}, {r * 0.85f, 0.9f, r * 0.85f});
}

// The pieces stand on each other, so a change of one height moves the start of the next: the post
// ends at 3.1, where the light begins, and the cap sits on that at 3.52.
void Lamp(const Thing&, Masonry& m) {
    m.Column(Surface::Stone, {0, -0.3f, 0}, 0.6f, 0.28f, 0.22f, 6, Grey);
    m.Column(Surface::Timber, {0, 0.2f, 0}, 2.9f, 0.08f, 0.06f, 6, Iron * 1.4f);
    m.Column(Surface::Cloth, {0, 3.1f, 0}, 0.42f, 0.12f, 0.2f, 6, {1.7f, 1.25f, 0.6f});
    m.Column(Surface::Timber, {0, 3.52f, 0}, 0.26f, 0.28f, 0.02f, 6, Iron);
    m.Wall("Lamp", {-0.15f, 0, -0.15f}, {0.15f, 3, 0.15f});
}

// The thing's height is the upper edge and size.y the length of the cloth below it. There is no
// Wall, so a banner stops nobody.
void Banner(const Thing& thing, Masonry& m) {
    // Hangs from its height down, a hand's breadth before a wall.
    const float w = thing.size.x / 2, top = thing.height, low = top - thing.size.y;
    const Vec3 gold(1.15f, 0.85f, 0.35f);
    Sheet(m, {-w, low, 0}, {-w, top, 0}, {w, top, 0}, {w, low, 0}, thing.color.rgb);
    Sheet(m, {-w, low, 0}, {0, low, 0}, {0, low, 0}, {-w * 0.05f, low - w, 0}, thing.color.rgb);
    // The lower end is a triangle that runs down to a point, half a width below the cloth. Giving
    // a corner twice leaves a face with three.
    Sheet(m, {0, low - w, 0}, {-w, low, 0}, {-w, low, 0}, {w, low, 0}, thing.color.rgb);
    // The gold lies 0.02 before the cloth. In the same plane the two would flicker through each
    // other.
    m.Face(Surface::Cloth, {-w * 0.86f, low + 0.2f, -0.02f}, {-w * 0.86f, top, -0.02f},
           {-w * 0.74f, top, -0.02f}, {-w * 0.74f, low + 0.2f, -0.02f}, gold);
    m.Face(Surface::Cloth, {w * 0.74f, low + 0.2f, -0.02f}, {w * 0.74f, top, -0.02f},
           {w * 0.86f, top, -0.02f}, {w * 0.86f, low + 0.2f, -0.02f}, gold);
    const float middle = (top + low) / 2, r = w * 0.5f;
    m.Face(Surface::Cloth, {-r, middle, -0.02f}, {0, middle + r * 1.4f, -0.02f}, {r, middle, -0.02f},
           {0, middle - r * 1.4f, -0.02f}, gold);
    m.Beam(Surface::Timber, {-w - 0.2f, top, 0}, {w + 0.2f, top, 0}, 0.12f, Wood);
}

/// A ranked fighter will sit on top, three metres above the ground.
void Throne(const Thing& thing, Masonry& m) {
    // The four blocks grow from one to the next, 0.4, 0.9, 2.7 and 3, and the last height is the
    // one the fighter stands on. The Wall below has to end there too.
    m.Block(Surface::Stone, {-2.6f, -0.5f, -2.6f}, {2.6f, 0.4f, 2.6f}, Grey * 0.85f);
    m.Block(Surface::Stone, {-2.1f, 0.4f, -2.1f}, {2.1f, 0.9f, 2.1f}, Grey * 0.95f);
    m.Block(Surface::Stone, {-1.55f, 0.9f, -1.55f}, {1.55f, 2.7f, 1.55f}, Grey);
    m.Block(Surface::Stone, {-1.8f, 2.7f, -1.8f}, {1.8f, 3, 1.8f}, Grey * 1.04f);
    m.Face(Surface::Cloth, {-0.7f, 1.2f, -1.57f}, {-0.7f, 2.4f, -1.57f}, {0.7f, 2.4f, -1.57f},
           {0.7f, 1.2f, -1.57f}, thing.color.rgb);
    m.Face(Surface::Cloth, {-0.4f, 1.8f, -1.59f}, {0, 2.3f, -1.59f}, {0.4f, 1.8f, -1.59f}, {0, 1.3f, -1.59f},
           {1.15f, 0.85f, 0.35f});
    // The solid takes its name from the plan, so the plan decides whether it blocks the sight: it
    // does if the name begins with "Collision_".
    m.Wall(thing.name, {-1.8f, 0, -1.8f}, {1.8f, 3, 1.8f});
}

/// A gate to other lands: two pillars and a lintel, with a shimmer between them.
void Portal(const Thing& thing, Masonry& m) {
    m.Column(Surface::Stone, {0, -0.6f, 0}, 0.75f, 4, 3.8f, 12, Grey * 0.9f);
    // The pillars stand 2.3 to either side and are 1.1 wide, which leaves a passage of 3.5 between
    // them.
    for (float side : {-1.0f, 1.0f}) {
        m.Block(Surface::Stone, {side * 2.3f - 0.55f, 0, -0.55f}, {side * 2.3f + 0.55f, 4.4f, 0.55f}, Grey);
        m.Block(Surface::Stone, {side * 2.3f - 0.7f, 0, -0.7f}, {side * 2.3f + 0.7f, 0.6f, 0.7f},
                Grey * 0.85f);
        m.Face(Surface::Cloth, {side * 2.3f - 0.2f, 1.2f, -0.57f}, {side * 2.3f - 0.2f, 3.6f, -0.57f},
               {side * 2.3f + 0.2f, 3.6f, -0.57f}, {side * 2.3f + 0.2f, 1.2f, -0.57f},
               thing.color.rgb * 1.3f);
        m.Wall("Collision_Portal", {side * 2.3f - 0.55f, 0, -0.55f}, {side * 2.3f + 0.55f, 5, 0.55f});
    }
    // The box starts at 4.4, so the passage below stays open, and it reaches up to 6.8, the tip of
    // the crystal. The boxes of the pillars end at 5 and overlap it, so there is no gap.
    m.Wall("Collision_Portal", {-3.2f, 4.4f, -0.7f}, {3.2f, 6.8f, 0.7f});
    m.Block(Surface::Stone, {-3.2f, 4.4f, -0.7f}, {3.2f, 5.2f, 0.7f}, Grey);
    m.Block(Surface::Stone, {-2.2f, 5.2f, -0.5f}, {2.2f, 5.8f, 0.5f}, Grey * 0.95f);
    m.Column(Surface::Cloth, {0, 5.8f, 0}, 1, 0.45f, 0.02f, 4, thing.color.rgb * 1.5f);
}

void Fence(const Thing& thing, const Land& land, Masonry& m) {
    // Adding to i instead of subtracting from the size matters: with no points, size() - 1 would
    // wrap around to a huge number. Fewer than two points build nothing.
    for (std::size_t i = 0; i + 1 < thing.points.size(); ++i) {
        const Vec2 from = thing.points[i], way = thing.points[i + 1] - from;
        // Each stretch is divided evenly: 10 metres give 4 pieces of 2.5 each. Stretches shorter
        // than 2.4 still get one piece.
        const int posts = std::max(1, int(glm::length(way) / 2.4f));
        const float half = glm::length(way) / float(posts) / 2;
        for (int post = 0; post < posts; ++post) {
            const Vec2 a = from + way * (float(post) / float(posts)),
                       b = from + way * (float(post + 1) / float(posts));
            // The next foot is taken relative to this one, because pieces are given from where the
            // masonry stands. It stands unturned here, so the difference fits as it is, slope
            // included.
            const Vec3 foot = land.On(a), next = land.On(b) - foot;
            m.Stand(foot, 0);
            // Up to 0.075 either way, taken from the post's place. It leans the post and sets the
            // rails a little askew.
            const float tilt = (LotOf(a) - 0.5f) * 0.15f;
            m.Beam(Surface::Timber, {0, -0.4f, 0}, {tilt, 1.15f, tilt}, 0.16f, Wood);
            for (float up : {0.45f, 0.9f})
                m.Beam(Surface::Timber, {0, up + tilt * 0.5f, 0}, next + Vec3(0, up - tilt * 0.5f, 0), 0.09f,
                       Wood * 1.08f);
            // Piece by piece, or it would sink into a slope.
            m.Stand(land.On((a + b) * 0.5f), glm::degrees(std::atan2(-way.y, way.x)));
            // The masonry now stands in the middle of the piece with its x along it, so the box is
            // only long in x. It goes a metre down, to leave no gap where the land dips.
            m.Wall("Fence", {-half, -1, -0.1f}, {half, 1.2f, 0.1f});
        }
    }
}

/// A low border of cut stones.
void Curb(const Thing& thing, const Land& land, Masonry& m) {
    for (std::size_t i = 0; i + 1 < thing.points.size(); ++i) {
        const Vec2 from = thing.points[i], way = thing.points[i + 1] - from;
        // The extra 0.12 at both ends makes neighbouring stones overlap, which closes the corner
        // where the line bends.
        const float half = glm::length(way) / 2 + 0.12f;
        // Each stretch is one straight block at the height of its middle. On uneven land the
        // points must therefore lie close together, or the ends sink in or stick out.
        m.Stand(land.On(from + way * 0.5f), glm::degrees(std::atan2(-way.y, way.x)));
        m.Block(Surface::Stone, {-half, -0.4f, -0.14f}, {half, 0.2f, 0.14f}, Grey);
    }
}

void Pier(const Thing& thing, Masonry& m) {
    const float w = thing.size.x / 2, l = thing.size.y;  // runs away from whoever stands at its foot
    m.Block(Surface::Timber, {-w, 0.05f, 0}, {w, 0.25f, l}, Wood);
    // Block leaves out the underside, but a pier can be seen from below, so it gets one here.
    m.Face(Surface::Timber, {-w, 0.05f, l}, {-w, 0.05f, 0}, {w, 0.05f, 0}, {w, 0.05f, l}, Wood * 0.5f);
    // Posts stand from z = 1 on, every 3.5 metres: a pier of 10 has them at 1, 4.5 and 8. They
    // reach from 6 below to 1 above, higher than the deck at 0.25.
    for (float z = 1; z < l; z += 3.5f)
        for (float x : {-w, w}) m.Column(Surface::Timber, {x, -6, z}, 7, 0.15f, 0.15f, 6, Wood * 0.8f);
    m.Wall("Pier", {-w, -0.6f, 0}, {w, 0.25f, l});
}

void Boat(const Thing& thing, Masonry& m) {
    constexpr float l = 2.3f, w = 0.85f;
    // BuildProp sets the boat at the height of the water where that is above the land, so the keel
    // at -0.15 lies a little under the surface.
    const Vec3 keelA(0, -0.15f, -l * 0.7f), keelB(0, -0.15f, l * 0.7f), bow(0, 0.75f, l * 1.1f),
        stern(0, 0.6f, -l);
    for (float s : {-1.0f, 1.0f}) {
        const Vec3 a(s * w, 0.45f, -l * 0.65f), b(s * w, 0.45f, l * 0.4f);
        // The hull is a thin skin that is seen from inside and outside, so each patch is made
        // twice with its corners reversed. The mirrored half needs this too, as mirroring swaps
        // front and back.
        auto both = [&](Vec3 p, Vec3 q, Vec3 r, Vec3 t) {
            m.Face(Surface::Timber, p, q, r, t, thing.color.rgb);
            m.Face(Surface::Timber, t, r, q, p, Wood * 0.8f);
        };
        // Three patches make one half: the side, then a triangle to the bow and one to the stern.
        // They share their corners, so that the hull has no gaps.
        both(keelA, a, b, keelB);
        both(keelB, b, bow, bow);
        both(keelA, stern, a, a);
        m.Beam(Surface::Timber, a, b, 0.09f, Wood * 1.1f);
        m.Beam(Surface::Timber, b, bow, 0.09f, Wood * 1.1f);
    }
    for (float z : {-0.8f, 0.5f}) m.Block(Surface::Timber, {-w, 0.3f, z}, {w, 0.36f, z + 0.3f}, Wood);
}

void Haystack(const Thing&, Masonry& m) {
    constexpr Vec3 straw{1.0f, 0.82f, 0.42f};
    m.Column(Surface::Cloth, {0, -0.2f, 0}, 1.4f, 1.5f, 1.35f, 10, straw * 0.9f);
    // Starts where the lower part ends, but 0.05 wider, so the top hangs over like a cap.
    m.Column(Surface::Cloth, {0, 1.2f, 0}, 1.3f, 1.4f, 0.15f, 10, straw);
    m.Wall("Haystack", {-1.1f, 0, -1.1f}, {1.1f, 1.6f, 1.1f});
}

void Cart(const Thing&, Masonry& m) {
    m.Block(Surface::Timber, {-0.8f, 0.65f, -1.4f}, {0.8f, 0.78f, 1.2f}, Wood);
    for (float x : {-0.8f, 0.8f}) {
        m.Block(Surface::Timber, {x - 0.04f, 0.78f, -1.4f}, {x + 0.04f, 1.2f, 1.2f}, Wood * 0.9f);
        m.Beam(Surface::Timber, {x * 0.7f, 0.68f, -1.4f}, {x * 0.7f, 0.15f, -3}, 0.09f, Wood);
        for (int spoke = 0; spoke < 10; ++spoke) {
            // Ten points around a hub 0.58 high. The last rim piece asks for point 10, which is a
            // full turn and so falls on point 0 and closes the wheel.
            auto rim = [&](int i) {
                const float angle = glm::two_pi<float>() * float(i) / 10;
                return Vec3(x * 1.2f, 0.58f + std::sin(angle) * 0.56f, 0.2f + std::cos(angle) * 0.56f);
            };
            m.Beam(Surface::Timber, rim(spoke), rim(spoke + 1), 0.1f, Wood * 0.75f);
            // Only every other point gets a spoke, five in all.
            if (spoke % 2 == 0)
                m.Beam(Surface::Timber, rim(spoke), {x * 1.2f, 0.58f, 0.2f}, 0.06f, Wood * 0.9f);
        }
    }
    Crate(m, {-0.3f, 0.78f, 0.6f}, 0.6f, Wood * 1.1f);
    Crate(m, {0.35f, 0.78f, -0.3f}, 0.55f, Wood);
    m.Wall("Cart", {-1, 0, -1.4f}, {1, 1.3f, 1.2f});
}

void Well(const Thing&, Masonry& m) {
    m.Column(Surface::Stone, {0, -0.4f, 0}, 1.25f, 1.05f, 1, 10, Grey);
    // The shaft is closed at 0.85, so the dark water has to lie above that, at 0.87, as in the
    // fountain.
    m.Column(Surface::Cloth, {0, 0.8f, 0}, 0.07f, 0.75f, 0.75f, 10, {0.08f, 0.12f, 0.14f});
    for (float x : {-0.95f, 0.95f}) m.Beam(Surface::Timber, {x, 0.4f, 0}, {x, 2.5f, 0}, 0.14f, Wood);
    m.Beam(Surface::Timber, {-0.95f, 1.9f, 0}, {0.95f, 1.9f, 0}, 0.14f, Wood);
    // The sign turns both x and z, which is half a turn and no mirroring. So the corners stay
    // clockwise and both slopes face outwards; with z alone, one of them would face inwards.
    for (float s : {-1.0f, 1.0f})
        m.Face(Surface::Roof, {s * 1.4f, 2.25f, s * 1.1f}, {s * 1.4f, 3.1f, 0}, {-s * 1.4f, 3.1f, 0},
               {-s * 1.4f, 2.25f, s * 1.1f}, {0.75f, 0.42f, 0.3f});
    m.Wall("Well", {-0.9f, 0, -0.9f}, {0.9f, 0.9f, 0.9f});
}

void Stores(const Thing&, Masonry& m) {
    Barrel(m, {0, 0, 0});
    Barrel(m, {0.8f, 0, 0.2f});
    Crate(m, {-0.9f, 0, 0.1f}, 0.8f, Wood);
    Crate(m, {-0.8f, 0.8f, 0.15f}, 0.55f, Wood * 1.15f);
    m.Column(Surface::Cloth, {0.4f, 0, -0.7f}, 0.55f, 0.3f, 0.16f, 7, {0.85f, 0.74f, 0.55f});
    m.Wall("Stores", {-1.3f, 0, -0.4f}, {1.15f, 1.2f, 0.6f});
}

void Pole(const Thing& thing, Masonry& m) {
    m.Column(Surface::Stone, {0, -0.5f, 0}, 1.1f, 0.5f, 0.4f, 8, Grey);
    // The height counts from the ground, and the shaft starts at 0.4, so the plan has to give a
    // pole more than that.
    m.Column(Surface::Timber, {0, 0.4f, 0}, thing.height - 0.4f, 0.12f, 0.1f, 7, Wood);
    m.Column(Surface::Cloth, {0, thing.height, 0}, 0.3f, 0.16f, 0.02f, 7, {1.2f, 0.9f, 0.4f});
    m.Wall("Pole", {-0.3f, 0, -0.3f}, {0.3f, 3, 0.3f});
}

void Rock(const Thing& thing, Masonry& m) {
    // Without a height the rock follows its width: a size of 4 gives a radius of 2 and a height of
    // 2.2. Without a size the radius is 0.5.
    const float r = std::max(thing.size.x, 1.0f) / 2, tall = thing.height > 0 ? thing.height : r * 1.1f;
    const Vec3 tone = Grey * (1.05f + 0.2f * LotOf(thing.at));
    constexpr int sides = 9, rings = 4;
    // A rough dome of four rings and a tip, buried 0.6 deep. Neighbouring faces ask for the same
    // corner, so the lots must depend on its number alone, or the rock would tear open. Side 9
    // counts as side 0 for that reason, and all sides share number 0 at the tip. Numbers end at
    // 36, so 50 more gives the heights lots of their own.
    auto corner = [&](int side, int ring) {
        const int number = ring == rings ? 0 : 1 + ring * sides + side % sides;
        const float around = glm::two_pi<float>() * (float(side) + 0.5f * float(ring)) / sides,
                    up = float(ring) / rings;
        const float out = r * std::sqrt(1 - up * up) * (0.88f + 0.3f * LotOf(thing.at, number));
        return Vec3(
            std::sin(around) * out,
            (tall + 0.6f) * std::sin(up * 1.57f) * (0.88f + 0.2f * LotOf(thing.at, number + 50)) - 0.6f,
            std::cos(around) * out);
    };
    for (int ring = 0; ring < rings; ++ring)
        for (int side = 0; side < sides; ++side) {
            // Each ring is turned by half a side, so two triangles fill the space between two
            // corners and the next ring. In the last ring b and c are both the tip, and the second
            // triangle would have no area.
            const Vec3 a = corner(side + 1, ring), b = corner(side + 1, ring + 1), c = corner(side, ring + 1);
            m.Face(Surface::Rock, a, c, c, corner(side, ring), tone);
            if (ring + 1 < rings) m.Face(Surface::Rock, a, b, c, c, tone);
        }
    // Only a rock higher than 2 metres blocks the sight; one can look over the others.
    m.Wall(tall > 2 ? "Collision_Rock" : "Rock", {-r * 0.75f, -0.5f, -r * 0.75f},
           {r * 0.75f, tall * 0.9f, r * 0.75f});
}

/// A ruin's pillar, broken at its height.
void Pillar(const Thing& thing, Masonry& m) {
    m.Block(Surface::Stone, {-0.85f, -0.6f, -0.85f}, {0.85f, 0.4f, 0.85f}, Grey * 0.85f);
    m.Column(Surface::Stone, {0, 0.4f, 0}, thing.height - 0.4f, 0.6f, 0.52f, 12, Grey);
    // Any width in the plan puts a slab on top, half a metre above the given height. Without one
    // the pillar ends bare.
    if (thing.size.x > 0)
        m.Block(Surface::Stone, {-0.8f, thing.height, -0.8f}, {0.8f, thing.height + 0.5f, 0.8f},
                Grey * 0.95f);
    m.Wall("Collision_Pillar", {-0.6f, 0, -0.6f}, {0.6f, thing.height, 0.6f});
}

void Bench(const Thing&, Masonry& m) {
    for (float x : {-0.7f, 0.7f})
        m.Block(Surface::Stone, {x - 0.12f, -0.2f, -0.2f}, {x + 0.12f, 0.42f, 0.2f}, Grey);
    m.Block(Surface::Timber, {-0.95f, 0.42f, -0.24f}, {0.95f, 0.5f, 0.24f}, Wood);
    m.Wall("Bench", {-0.95f, 0, -0.24f}, {0.95f, 0.5f, 0.24f});
}

/// Steps that a crowd sits on, growing to the back.
void Stand(const Thing& thing, Masonry& m) {
    const float w = thing.size.x / 2;
    // Rows are 0.9 deep and only whole ones are built, at least two. A depth of 6 gives 6 rows
    // that fill 5.4, the last one 3 metres high.
    const int rows = std::max(2, int(thing.size.y / 0.9f));
    for (int row = 0; row < rows; ++row) {
        const float z = -thing.size.y / 2 + 0.9f * float(row);
        m.Block(Surface::Stone, {-w, -1, z}, {w, 0.5f * float(row + 1), z + 0.9f},
                Grey * (row % 2 ? 0.95f : 1.0f));
    }
    // One box over the whole depth, as high as the last row: the steps are only to be seen, not to
    // be climbed.
    m.Wall("Collision_Stand", {-w, -1, -thing.size.y / 2}, {w, 0.5f * float(rows), thing.size.y / 2});
}

}  // namespace

// Returns false for a kind that is not known here, before the masonry is touched, so that the
// caller can still use it for something else.
bool BuildProp(const Thing& thing, const Land& land, Masonry& masonry) {
    static const std::map<std::string_view, void (*)(const Thing&, Masonry&)> kinds = {
        {"stall", Stall},   {"fountain", Fountain}, {"lamp", Lamp},     {"banner", Banner},
        {"throne", Throne}, {"portal", Portal},     {"pier", Pier},     {"haystack", Haystack},
        {"cart", Cart},     {"well", Well},         {"stores", Stores}, {"pole", Pole},
        {"rock", Rock},     {"pillar", Pillar},     {"stand", Stand},   {"boat", Boat},
        {"bench", Bench}};
    // These two take the land as well, because they stand at many places. They use the points and
    // not the thing's own place or turn, and leave the masonry at their last piece.
    if (thing.kind == "fence" || thing.kind == "curb") {
        (thing.kind == "fence" ? Fence : Curb)(thing, land, masonry);
        return true;
    }
    const auto kind = kinds.find(thing.kind);
    if (kind == kinds.end()) return false;
    Vec3 place = land.On(thing.at);
    // Over water, things stand on its surface: land at -3 under water at 0 gives 0. A plan that
    // says nothing of water has it at -1000, so there the land decides.
    place.y = std::max(place.y, land.Water());
    // This must come before the builder, whose pieces would otherwise land where the last thing
    // was built.
    masonry.Stand(place, thing.turn);
    kind->second(thing, masonry);
    return true;
}

}  // namespace ZoMobile::Tools
