/*
 * Passes changes of canvas components on to the drawing of their canvas. Where the rectangle knows
 * its host and that has a drawing, Changed marks the look or place of its node, or the tree.
 * Otherwise only tree changes count.
 */
#include "engine/canvas/canvas_part.h"

#include "engine/canvas/canvas.h"
#include "engine/canvas/canvas_drawing.h"

namespace ZoMobile {
inline namespace Engine {

UiRect& CanvasPart::Rectangle() const {
    if (UiRect* rect = UiRect::Of(Owner())) return *rect;
    UiRect& made = Owner().Add<UiRect>();
    made.SetPlace(Place::Fill());
    return made;
}

void CanvasPart::OnEnabled() { Changed(Change::Tree); }
void CanvasPart::OnDisabled() { Changed(Change::Tree); }
void CanvasPart::OnDestroyed() { Changed(Change::Tree); }

void CanvasPart::Changed(Change change) const {
    UiRect* rect = UiRect::Of(Owner());
    if (rect && rect->host_ && rect->host_->drawing_) {
        CanvasDrawing& drawing = *rect->host_->drawing_;
        if (change == Change::Look) drawing.MarkLook(rect->node_);
        if (change == Change::Place) drawing.MarkPlace(rect->node_);
        if (change == Change::Tree) drawing.MarkTree();
        return;
    }
    // An element that no canvas knows yet is drawn when its canvas walks its tree again.
    if (change != Change::Tree) return;
    for (SceneObject* above = &Owner(); above; above = above->Parent()) {
        // The nearest canvas with a drawing takes the mark; one without a drawing is passed over
        // and the climb goes on. If none turns up, nothing is marked.
        UiRect* known = UiRect::Of(*above);
        Canvas* canvas = known && known->host_ ? known->host_.Get() : above->Get<Canvas>();
        if (canvas && canvas->drawing_) return canvas->drawing_->MarkTree();
    }
}

}  // namespace Engine
}  // namespace ZoMobile
