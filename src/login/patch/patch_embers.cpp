/*
 * Draws 18 small diamonds whose places follow from the clock and their number alone, so no spark
 * is stored; OnFrame asks for a new drawing at most thirty times a second.
 */
#include "login/patch/patch_embers.h"

#include <cmath>
#include <numbers>

#include "base/clock.h"

namespace ZoMobile {

static constexpr int Count = 18;

void ZoPatchEmbers::OnFrame() {
    if (Clock::RealSeconds() < next_) return;
    next_ = Clock::RealSeconds() + 1.0 / 30;
    Redraw();
}

void ZoPatchEmbers::Fill(Triangles& out) const {
    auto share = [](double value) { return static_cast<float>(value - std::floor(value)); };
    double now = Clock::RealSeconds();
    for (int i = 0; i < Count; ++i) {
        // Steps of the golden ratio scatter the sparks evenly without a visible pattern: the first
        // two get 0.13 and about 0.75.
        float a = share(0.618034 * i + 0.13);
        float height = share(a + now * (0.012 * a + 0.016));
        float across = share(a + 0.012 * std::sin(0.11 * now + i));
        Color color = GetColor();
        // Zero at the bottom and at the top, so the jump back down is not seen.
        color.a *= 0.65f * std::sin(std::numbers::pi_v<float> * height);
        Vec2 middle = out.area.Min() + out.area.Size() * Vec2(across, 0.8f * height);
        float half = 1.7f * a + 1.2f;
        std::uint32_t left = out.Vertex(middle - Vec2(half, 0), color);
        std::uint32_t top = out.Vertex(middle + Vec2(0, 1.8f * half), color);
        std::uint32_t right = out.Vertex(middle + Vec2(half, 0), color);
        std::uint32_t bottom = out.Vertex(middle - Vec2(0, 1.8f * half), color);
        out.Triangle(left, top, right);
        out.Triangle(right, bottom, left);
    }
}

}  // namespace ZoMobile
