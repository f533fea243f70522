/*
 * Works out where a bar is visible and how far a panel has to move to get clear of it. The result
 * of the first function can serve as the bar of the second, as long as all three rectangles are in
 * the same units.
 */
#include "hud/target/clearance.h"

#include <glm/common.hpp>

#include "engine/canvas/graphic.h"

namespace ZoMobile {

std::optional<Rect> DrawnArea(const UiRect& space, const SceneObject& element) {
    std::optional<Rect> all;
    for (const Graphic* graphic : element.AllBelow<Graphic>()) {
        if (!graphic->Enabled() || graphic->GetColor().a < 0.02f) continue;
        // The first graphic is joined with itself, so the area does not start from the origin.
        const Rect area = space.AreaOf(graphic->Rectangle()), before = all.value_or(area);
        const Vec2 low = glm::min(area.Min(), before.Min()), size = glm::max(area.Max(), before.Max()) - low;
        all = Rect{low.x, low.y, size.x, size.y};
    }
    return all;
}

std::optional<Vec2> WayClearOf(const Rect& bar, const Rect& panel, const Rect& hud) {
    constexpr float Gap = 6, Margin = 8;
    const Vec2 past = bar.Max() - panel.Min(), before = panel.Max() - bar.Min();
    // The smallest of the four overlaps decides; at 0 the two merely touch, which counts as apart.
    if (std::min({past.x, past.y, before.x, before.y}) <= 0) return std::nullopt;
    std::optional<Vec2> best;
    auto offer = [&](Vec2 way, bool allowed) {
        // One part of each way is 0, so the sum gives its length. On a tie the earlier offer
        // stays.
        if (allowed && (!best || std::abs(way.x + way.y) < std::abs(best->x + best->y))) best = way;
    };
    const float right = past.x + Gap, left = before.x + Gap, down = before.y + Gap;
    offer({right, 0}, panel.Max().x + right <= hud.Max().x - Margin);
    offer({-left, 0}, panel.x - left >= hud.x + Margin);
    offer({0, -down}, panel.y - down >= hud.y + Margin);
    return best;
}

}  // namespace ZoMobile
