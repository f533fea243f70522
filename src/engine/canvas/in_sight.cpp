/*
 * Works out which part of the screen each canvas can be seen in, and whether one area hides
 * another. The nodes of a canvas that show something are placed on the screen, cut by their clips
 * and joined into one box, which may hold gaps between them.
 */
#include "engine/canvas/in_sight.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/canvas_drawing.h"
#include "engine/canvas/cover.h"
#include "engine/canvas/image.h"
#include "engine/canvas/label.h"

namespace ZoMobile {
inline namespace Engine {

static bool HasPicture(const CanvasNode& node) {
    constexpr float Faint = 0.02f;
    const Graphic* graphic = node.graphic;
    if (!graphic || !graphic->Running() || (node.mask && !node.mask->ShowsImage())) return false;
    const auto* label = kinds::CastComponent<Label>(graphic);
    if (label && label->Text().empty()) return false;
    // The three opacities multiply: 0.1, 0.5 and 0.3 give 0.015, which counts as unseen.
    return node.state.alpha * graphic->GetColor().a * graphic->StateColor().a > Faint;
}

Rect CanvasDrawing::InSight(const Canvas& canvas) {
    // The box starts inside out, so the first area sets both corners; if none does, low stays
    // above high and the result is empty.
    Vec2 low(1e9f), high(-1e9f);
    for (const CanvasNode& node : canvas.drawing_->nodes_) {
        if (!HasPicture(node)) continue;
        const CanvasNode::State& state = node.state;
        // Places are measured from the pivot: a width of 100 with the pivot at 0.5 begins at -50.
        const Vec2 corner = -state.size * state.pivot;
        Rect area = AreaOnScreen(state.toScreen, {corner.x, corner.y, state.size.x, state.size.y});
        if (state.clipped) area = Overlap(area, state.clip);
        if (area.width <= 0 || area.height <= 0) continue;
        low = glm::min(low, area.Min());
        high = glm::max(high, area.Max());
    }
    return low.x > high.x ? Rect{} : Rect{low.x, low.y, high.x - low.x, high.y - low.y};
}

std::vector<CanvasInSight> CanvasesInSight() {
    std::vector<CanvasInSight> seen;
    for (const Canvas* canvas : Canvas::InOrder()) seen.push_back({canvas, CanvasDrawing::InSight(*canvas)});
    return seen;
}

bool Covers(const Rect& area, const Rect& whole) {
    constexpr float Pixel = 1;
    return area.x <= whole.x + Pixel && area.y <= whole.y + Pixel && area.Max().x >= whole.Max().x - Pixel &&
           area.Max().y >= whole.Max().y - Pixel;
}

}  // namespace Engine
}  // namespace ZoMobile
