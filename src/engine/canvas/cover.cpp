/*
 * Clips, masks and groups enter themselves into their element's node through Join, masks and
 * groups only while enabled. Their setters then mark what to redraw.
 */
#include "engine/canvas/cover.h"

#include "engine/canvas/canvas_drawing.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {
inline namespace Engine {

void Clip::Join(CanvasNode& node) { node.clips = Enabled(); }

void Mask::SetShowsImage(bool shows) {
    showsImage_ = shows;
    Changed(Change::Look);
}
void Mask::Join(CanvasNode& node) {
    if (Enabled()) node.mask = this;
}

void UiGroup::SetAlpha(float alpha) {
    if (alpha == alpha_) return;
    alpha_ = alpha;
    // Alpha counts for everything below too, so marking the look of this element would not reach
    // far enough.
    Changed(Change::Place);
}
void UiGroup::SetUsable(bool usable) {
    usable_ = usable;
    Changed(Change::Place);
}
void UiGroup::SetTakesTouches(bool takes) {
    touch_ = takes;
    Changed(Change::Place);
}
void UiGroup::Join(CanvasNode& node) {
    if (Enabled()) node.group = this;
}
}  // namespace Engine
}  // namespace ZoMobile
