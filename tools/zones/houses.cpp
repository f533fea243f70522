/*
 * Builds a timber-framed house from blocks, panels and beams, in coordinates whose origin is the
 * middle of the house on the ground. BuildHouse first makes the masonry stand at the thing's
 * place, then a short-lived House picks its colours and Build goes upwards: foundation, storeys,
 * roof, and last the box for collisions. Each storey hands its four sides to FillSide, which
 * divides them into bays for a door, windows or braces. Choices are drawn by LotOf from the
 * thing's place, with a different number for each question.
 */
#include <algorithm>
#include <cmath>
#include <glm/geometric.hpp>

#include "tools/drawing/painting.h"
#include "tools/zones/things.h"

namespace ZoMobile::Tools {

namespace {

constexpr float Plinth = 0.45f, FloorHeight = 2.75f, Jetty = 0.24f;
constexpr Vec3 Oak{0.34f, 0.235f, 0.16f}, Glass{0.16f, 0.19f, 0.22f}, Lamplight{1.55f, 1.1f, 0.5f},
    Grey{0.78f, 0.76f, 0.72f};

/// One side of a house: places on it are given from its middle, from the ground, and outwards.
struct Side {
    // The middle lies at the foot of the storey, so heights on upper floors count from there. Out
    // must equal up crossed with right, or the faces that Panel makes turn inwards.
    Vec3 middle, right, out;
    Vec3 At(float along, float up, float outward) const {
        return middle + right * along + Vec3(0, up, 0) + out * outward;
    }
};

class House {
public:
    House(const ZonePlan::Thing& thing, Masonry& masonry)
        : thing_(thing),
          masonry_(masonry),
          half_(thing.size * 0.5f),
          wall_(thing.color.rgb),
          roof_(thing.roof.rgb) {
        // White counts as no colour given, so a house cannot be pure white; its place then picks a
        // blend.
        if (wall_ == Vec3(1)) wall_ = Mixed({1.05f, 0.97f, 0.82f}, {1.0f, 0.85f, 0.66f}, LotOf(thing.at));
        if (roof_ == Vec3(1)) roof_ = Mixed({0.86f, 0.42f, 0.27f}, {0.62f, 0.36f, 0.27f}, LotOf(thing.at, 1));
        // Rounding the lot picks one of the two paints instead of a blend.
        paint_ = Mixed({0.28f, 0.42f, 0.46f}, {0.52f, 0.24f, 0.18f}, std::round(LotOf(thing.at, 2)));
    }

    void Build() {
        // Reaches 2.5 below the ground, so that sloping land leaves no gap under the house.
        masonry_.Block(Surface::Stone, {-half_.x - 0.1f, -2.5f, -half_.y - 0.1f},
                       {half_.x + 0.1f, Plinth, half_.y + 0.1f}, Grey);
        float y = Plinth;
        // After the loop y is the top of the walls, where the roof starts: two floors give 0.45 +
        // 2 * 2.75 = 5.95.
        for (int floor = 0; floor < thing_.floors; ++floor, y += FloorHeight) {
            const Vec2 half = half_ + Jetty * float(floor);
            const bool stone = floor == 0 && thing_.floors > 1 && LotOf(thing_.at, 3) < 0.5f;
            masonry_.Block(stone ? Surface::Stone : Surface::Plaster, {-half.x, y, -half.y},
                           {half.x, y + FloorHeight, half.y}, stone ? Vec3(0.92f, 0.88f, 0.8f) : wall_);
            masonry_.Block(Surface::Timber, {-half.x - 0.07f, y - 0.12f, -half.y - 0.07f},
                           {half.x + 0.07f, y + 0.12f, half.y + 0.07f}, Oak);
            // Side 0 is the front, the one that gets the door. The first two sides run along x and
            // so take half.x as their half width.
            const Side sides[] = {{{0, y, -half.y}, {1, 0, 0}, {0, 0, -1}},
                                  {{0, y, half.y}, {-1, 0, 0}, {0, 0, 1}},
                                  {{-half.x, y, 0}, {0, 0, -1}, {-1, 0, 0}},
                                  {{half.x, y, 0}, {0, 0, 1}, {1, 0, 0}}};
            for (int side = 0; side < 4; ++side)
                FillSide(sides[side], side < 2 ? half.x : half.y, side == 0 && floor == 0, !stone,
                         floor * 4 + side);
        }
        const Vec2 top = half_ + Jetty * float(thing_.floors - 1);
        BuildRoof(top, y);
        // One box stands for the whole house: as wide as the foundation, without the jetties, and
        // ending 1.5 above the walls.
        masonry_.Wall("Collision_House", {-half_.x - 0.1f, -1, -half_.y - 0.1f},
                      {half_.x + 0.1f, y + 1.5f, half_.y + 0.1f});
    }

private:
    // Corners go lower left, upper left, upper right, lower right as seen from outside, which
    // gives Face an outward normal. Panels that overlap need different outward values, or they
    // would flicker.
    void Panel(const Side& side, float along, float low, float halfWidth, float high, float outward,
               Surface surface, Vec3 color) {
        masonry_.Face(surface, side.At(along - halfWidth, low, outward),
                      side.At(along - halfWidth, high, outward), side.At(along + halfWidth, high, outward),
                      side.At(along + halfWidth, low, outward), color);
    }

    void Window(const Side& side, float along, int lot) {
        // The lot moves the place by 7 per window, so that the windows of one house are lit
        // independently.
        const bool lit = LotOf(thing_.at + float(lot) * 7.0f, 5) < 0.28f;
        Panel(side, along, 0.86f, 0.55f, 2.12f, 0.035f, Surface::Timber, Oak * 1.15f);
        Panel(side, along, 0.98f, 0.43f, 2.0f, 0.055f, Surface::Cloth, lit ? Lamplight : Glass);
        Panel(side, along, 0.98f, 0.03f, 2.0f, 0.07f, Surface::Timber, Oak);
        Panel(side, along, 1.47f, 0.43f, 1.53f, 0.07f, Surface::Timber, Oak);
        // Shutters cover 0.58 to 1.14 from the window's middle, just clear of the frame's edge at
        // 0.55.
        for (float hinge : {-0.86f, 0.86f})
            Panel(side, along + hinge, 0.9f, 0.28f, 2.08f, 0.06f, Surface::Timber, paint_ * 1.3f);
        // Right and out may point along negative axes, so the corners are sorted before Block gets
        // them.
        const Vec3 a = side.At(along - 0.62f, 0.76f, 0.02f), b = side.At(along + 0.62f, 0.86f, 0.2f);
        masonry_.Block(Surface::Timber, glm::min(a, b), glm::max(a, b), Oak * 1.2f);
    }

    void Door(const Side& side, float along) {
        Panel(side, along, -0.35f, 0.78f, 2.25f, 0.04f, Surface::Timber, Oak);
        Panel(side, along, -0.35f, 0.6f, 2.05f, 0.07f, Surface::Timber, paint_ * 1.1f);
        // Counted from the floor at 0.45, the step runs from 0.3 below the ground to 0.15 above
        // it.
        const Vec3 a = side.At(along - 0.95f, -Plinth - 0.3f, 0.05f),
                   b = side.At(along + 0.95f, -0.3f, 0.95f);
        masonry_.Block(Surface::Stone, glm::min(a, b), glm::max(a, b), Grey);
        const Vec3 c = side.At(along - 1.1f, 2.42f, 0), d = side.At(along + 1.1f, 2.42f, 0);  // a little roof
        masonry_.Face(Surface::Roof, c + side.out * 0.9f, c + Vec3(0, 0.45f, 0), d + Vec3(0, 0.45f, 0),
                      d + side.out * 0.9f, roof_);
    }

    void FillSide(const Side& side, float half, bool front, bool framed, int number) {
        // A side of 8 metres gives 2.96, so 3 bays of 2.67; a narrow one still gets one bay.
        const int bays = std::max(1, int(std::round(half * 2 / 2.7f)));
        const float width = half * 2 / float(bays);
        for (int bay = 0; bay <= bays && framed; ++bay) {
            const float at = -half + width * float(bay);
            Panel(side, std::clamp(at, -half + 0.1f, half - 0.1f), 0, 0.11f, FloorHeight, 0.045f,
                  Surface::Timber, Oak);
        }
        for (int bay = 0; bay < bays; ++bay) {
            const float at = -half + width * (float(bay) + 0.5f);
            if (front && bay == bays / 2) {
                Door(side, at);
            } else if (LotOf(thing_.at + Vec2(number, bay) * 3.0f, 4) < 0.78f) {
                // The numbers of a house's windows stay distinct while a side has at most 8 bays.
                Window(side, at, number * 8 + bay);
            } else if (framed) {
                // Neighbouring braces lean opposite ways; a stone wall leaves such a bay blank.
                const float lean = bay % 2 ? 1.0f : -1.0f, reach = width / 2 - 0.15f;
                masonry_.Beam(Surface::Timber, side.At(at - reach * lean, 0.15f, 0),
                              side.At(at + reach * lean, FloorHeight - 0.15f, 0), 0.17f, Oak);
            }
        }
    }

    void BuildRoof(Vec2 half, float y) {
        // The ridge runs along the longer side; u follows it, v crosses it.
        const bool across = half.y > half.x;
        const float length = across ? half.y : half.x, width = across ? half.x : half.y;
        // Both cases are turns and not mirror images, so faces keep their outward side whichever
        // way the ridge runs.
        auto at = [&](float u, float up, float v) { return across ? Vec3(v, up, -u) : Vec3(u, up, v); };
        // The drop carries the slope on past the wall, 0.55 * 1.05 = 0.58 down to the eaves.
        const float rise = width * 1.05f, eaves = 0.55f, drop = eaves * rise / width;
        const float l = length + 0.5f, v = width + eaves, foot = y - drop, top = y + rise;
        // Multiplying both u and v by s is a half turn, so one order of corners serves both slopes
        // and both gables.
        for (float s : {-1.0f, 1.0f}) {
            masonry_.Face(Surface::Roof, at(s * l, foot, s * v), at(s * l, top, 0), at(-s * l, top, 0),
                          at(-s * l, foot, s * v), roof_);
            // The underside lies 0.13 lower, with its corners the other way round so that it faces
            // down.
            masonry_.Face(Surface::Timber, at(-s * l, foot - 0.13f, s * v), at(-s * l, top - 0.13f, 0),
                          at(s * l, top - 0.13f, 0), at(s * l, foot - 0.13f, s * v), Oak * 0.8f);
            masonry_.Face(Surface::Timber, at(s * l, foot - 0.14f, s * v), at(s * l, foot, s * v),
                          at(-s * l, foot, s * v), at(-s * l, foot - 0.14f, s * v), Oak);
            // The gable and its boards
            masonry_.Face(Surface::Plaster, at(s * length, y, -s * width), at(s * length, top, 0),
                          at(s * length, top, 0), at(s * length, y, s * width), wall_);
            for (float side : {-1.0f, 1.0f})
                masonry_.Beam(Surface::Timber, at(s * l, foot - 0.06f, side * v), at(s * l, top - 0.06f, 0),
                              0.2f, Oak);
            masonry_.Beam(Surface::Timber, at(s * length, y + 0.1f, 0), at(s * length, top - 0.2f, 0), 0.18f,
                          Oak);
            // At 0.45 of the rise the gable is still 0.55 of its full width, so a beam of 0.52
            // ends within it.
            masonry_.Beam(Surface::Timber, at(s * length, y + rise * 0.45f, -width * 0.52f),
                          at(s * length, y + rise * 0.45f, width * 0.52f), 0.16f, Oak);
        }
        masonry_.Beam(Surface::Roof, at(-l, top, 0), at(l, top, 0), 0.22f, roof_ * 0.85f);
        const float side = LotOf(thing_.at, 6) < 0.5f ? -1.0f : 1.0f;
        const Vec3 chimney = at(length * 0.45f * side, 0, width * 0.35f);
        // The shaft starts at the wall tops, under the roof, and ends 0.9 above the ridge.
        masonry_.Block(Surface::Stone, {chimney.x - 0.42f, y, chimney.z - 0.42f},
                       {chimney.x + 0.42f, top + 0.9f, chimney.z + 0.42f}, Grey * 0.95f);
        masonry_.Block(Surface::Stone, {chimney.x - 0.52f, top + 0.9f, chimney.z - 0.52f},
                       {chimney.x + 0.52f, top + 1.1f, chimney.z + 0.52f}, Grey * 0.8f);
    }

    const ZonePlan::Thing& thing_;
    Masonry& masonry_;
    const Vec2 half_;
    Vec3 wall_, roof_, paint_;
};

}  // namespace

// Things of another kind return false before the masonry is touched.
bool BuildHouse(const ZonePlan::Thing& thing, const Land& land, Masonry& masonry) {
    if (thing.kind != "house") return false;
    // Has to come before any drawing, since Face turns, moves and files its points by it.
    masonry.Stand(land.On(thing.at), thing.turn);
    House(thing, masonry).Build();
    return true;
}

}  // namespace ZoMobile::Tools
