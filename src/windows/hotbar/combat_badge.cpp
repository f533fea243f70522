/*
 * Draws a round badge out of coloured triangles, without a picture. Fill() lays discs and rings
 * over each other from back to front, then adds either cross-hairs or two crossed swords, as the
 * flag from SetTarget() says. The shapes go through Painter, which turns its own units into places
 * in the drawn area and multiplies each colour by the graphic's tint.
 */
#include "windows/hotbar/combat_badge.h"

#include <algorithm>
#include <cmath>
#include <glm/trigonometric.hpp>
#include <vector>

namespace ZoMobile {

namespace {

constexpr Color Gold(0.73f, 0.55f, 0.29f, 1), Steel(0.75f, 0.85f, 0.91f, 1);

// Alpha is kept, so a darker shade does not become more transparent.
constexpr Color Shade(const Color& color, float light) {
    return {color.r * light, color.g * light, color.b * light, color.a};
}

/// Paints in a square of 100 units around its middle.
class Painter {
public:
    // The shorter side counts, so the badge stays round and fits: an area of 200 by 150 gives a
    // scale of 1.5, and radius 48 becomes 72.
    Painter(Triangles& out, const Color& tint)
        : out_(out), tint_(tint), scale_(std::min(out.area.width, out.area.height) / 100) {}

    // A fan of 72 triangles around one centre vertex; the colour blends from the middle to the rim
    // because the vertices differ.
    void Disc(float radius, const Color& middle, const Color& rim) {
        const std::uint32_t center = Vertex({0, 0}, middle);
        std::uint32_t last = Vertex(At(radius, 0), rim);
        for (int angle = Step; angle <= 360; angle += Step) {
            const std::uint32_t next = Vertex(At(radius, float(angle)), rim);
            out_.Triangle(center, last, next);
            last = next;
        }
    }
    void Arc(float inner, float outer, float from, float to, const Color& color, Vec2 offset = Vec2(0)) {
        // Rounded up, so no step is wider than Step, and at least one is drawn: 14 to 76 degrees
        // makes 13 steps of about 4.8.
        const int steps = std::max(1, int(std::ceil((to - from) / Step)));
        std::uint32_t lastInner = 0, lastOuter = 0;
        for (int i = 0; i <= steps; ++i) {
            const float angle = from + (to - from) * float(i) / float(steps);
            const std::uint32_t a = Vertex(offset + At(inner, angle), color),
                                b = Vertex(offset + At(outer, angle), color);
            if (i) {
                out_.Triangle(lastInner, lastOuter, a);
                out_.Triangle(a, lastOuter, b);
            }
            lastInner = a;
            lastOuter = b;
        }
    }
    /// Metal is lit from one side.
    void Ring(float inner, float outer, const Color& color, bool metal = false) {
        // Each piece is an arc of its own, with one shade throughout. For metal the light is 1 at
        // 55 degrees and falls to 0.44 on the opposite side, at 235.
        for (int angle = 0; angle < 360; angle += Step)
            Arc(inner, outer, float(angle), float(angle + Step),
                metal ? Shade(color, 0.72f + 0.28f * std::sin(glm::radians(float(angle) + 35))) : color);
    }
    // The corners turn around their own zero point before they move to the origin. The fan starts
    // at the first corner, so corners go in order around a convex shape; fewer than three draw
    // nothing.
    void Polygon(Vec2 origin, float degrees, const Color& color, const std::vector<Vec2>& corners) {
        const float sine = std::sin(glm::radians(degrees)), cosine = std::cos(glm::radians(degrees));
        std::vector<std::uint32_t> placed;
        for (Vec2 p : corners)
            placed.push_back(
                Vertex(origin + Vec2(p.x * cosine - p.y * sine, p.x * sine + p.y * cosine), color));
        for (std::size_t i = 2; i < placed.size(); ++i) out_.Triangle(placed[0], placed[i - 1], placed[i]);
    }

private:
    // Has to divide 360, or the disc would not close and the ring would run past its start.
    static constexpr int Step = 5;  // degrees
    static Vec2 At(float radius, float degrees) {
        return Vec2(std::cos(glm::radians(degrees)), std::sin(glm::radians(degrees))) * radius;
    }
    std::uint32_t Vertex(Vec2 place, const Color& color) {
        return out_.Vertex(out_.area.Center() + place * scale_, color * tint_);
    }

    Triangles& out_;
    Color tint_;
    float scale_;
};

void CrossHairs(Painter& paint) {
    constexpr Vec2 middle(0, 5);
    // Each arc stops 14 degrees short of the axes, which leaves gaps of 28 degrees for the gold
    // ticks.
    for (float angle : {0.0f, 90.0f, 180.0f, 270.0f}) {
        paint.Arc(18, 21, angle + 14, angle + 76, Steel, middle);
        paint.Polygon(middle, angle, Gold, {{-1.5f, 16}, {1.5f, 16}, {1.5f, 28}, {-1.5f, 28}});
    }
    paint.Polygon(middle, 0, Steel, {{0, 4}, {4, 0}, {0, -4}, {-4, 0}});
}

// The parts overlap, so their order matters: dark outline, the two halves of the blade, highlight,
// guard, grip, wraps, pommel. A negative angle leans the tip towards positive x.
void Sword(Painter& paint, Vec2 at, float angle) {
    paint.Polygon(at - Vec2(0, 1.5f), angle, {0.015f, 0.02f, 0.03f, 1},
                  {{-5, -12}, {-5, 21}, {0, 31}, {5, 21}, {5, -12}});
    paint.Polygon(at, angle, Steel, {{-3.5f, -10}, {-3.5f, 20}, {0, 29}, {0, -10}});
    paint.Polygon(at, angle, {0.37f, 0.49f, 0.59f, 1}, {{0, -10}, {0, 29}, {3.5f, 20}, {3.5f, -10}});
    paint.Polygon(at, angle, {0.91f, 0.96f, 1, 1}, {{-0.6f, -9}, {-0.6f, 23}, {0, 28}, {0.5f, -9}});
    paint.Polygon(at, angle, Gold, {{-11, -14}, {-10, -9}, {10, -9}, {11, -14}, {0, -12}});
    paint.Polygon(at, angle, {0.22f, 0.13f, 0.1f, 1}, {{-2.5f, -12}, {2.5f, -12}, {2.5f, -25}, {-2.5f, -25}});
    for (float wrap : {-15.0f, -18.0f, -21.0f})
        paint.Polygon(at, angle, Shade(Gold, 0.8f),
                      {{-2.5f, wrap}, {2.5f, wrap - 1}, {2.5f, wrap - 2}, {-2.5f, wrap - 1}});
    paint.Polygon(at, angle, Gold, {{0, -23}, {4, -26}, {0, -30}, {-4, -26}});
}

}  // namespace

void ZoCombatButtonGraphic::SetTarget(bool target) {
    if (target == target_) return;
    target_ = target;
    Redraw();
}

void ZoCombatButtonGraphic::Fill(Triangles& out) const {
    Painter paint(out, GetColor() * StateColor());
    paint.Disc(48, {0.035f, 0.043f, 0.055f, 1}, {0.015f, 0.02f, 0.03f, 1});
    paint.Ring(46, 48, Shade(Gold, 0.7f), true);
    paint.Ring(43, 46, Gold, true);
    paint.Ring(41.5f, 43, {0.08f, 0.09f, 0.11f, 1});
    // Covers the first disc up to the inner edge of the rings, so this colour is the one seen
    // behind the figure.
    paint.Disc(41.5f, target_ ? Color(0.075f, 0.16f, 0.19f, 1) : Color(0.23f, 0.075f, 0.065f, 1),
               {0.025f, 0.035f, 0.05f, 1});
    paint.Ring(39.5f, 40, Shade(Gold, 0.65f));
    if (target_) return CrossHairs(paint);
    Sword(paint, {-2, 9}, -38);
    Sword(paint, {2, 9}, 38);
}

}  // namespace ZoMobile
