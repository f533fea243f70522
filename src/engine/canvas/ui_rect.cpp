/*
 * Works out where a canvas element lies from its anchors, pivot and size, and reports when they
 * change. Results are not stored: Measure climbs to the root canvas and joins the steps on the way
 * back, so a read costs more the deeper the element lies. The setters of the place write place_
 * and then call Changed, while scale and turn go to the object, where LayOut reads them.
 */
#include "engine/canvas/ui_rect.h"

#include <algorithm>
#include <cmath>

#include "engine/canvas/canvas.h"
#include "engine/canvas/canvas_drawing.h"

namespace ZoMobile {
inline namespace Engine {

// Anchors are fractions of the parent, counted here from the parent's pivot, which is the origin
// of its units. The written size is added to the span between the anchors: in a parent 200 wide,
// anchors 0 and 1 with a size of -20 give 180.
Laid LayOut(const Place& place, const SceneObject& object, Vec2 parentSize, Vec2 parentPivot) {
    Laid laid;
    Vec2 anchorMin = (place.anchorMin - parentPivot) * parentSize;
    Vec2 anchorMax = (place.anchorMax - parentPivot) * parentSize;
    laid.size = anchorMax - anchorMin + place.size;
    // An aspect makes the rectangle cover the parent and overrules the size above. In a parent of
    // 200 by 100, aspect 1 gives 200 by 200; aspect 3 would be only 67 high, so it becomes 300 by
    // 100.
    if (place.aspect > 0) {
        laid.size = {parentSize.x, parentSize.x / place.aspect};
        if (laid.size.y < parentSize.y) laid.size = {parentSize.y * place.aspect, parentSize.y};
    }
    laid.toParent.origin =
        anchorMin + (anchorMax - anchorMin) * place.pivot + place.position + Vec2(object.LocalPosition());

    Vec3 scale = object.LocalScale();
    const Quat turn = object.LocalRotation();
    if (turn.z == 0) {
        laid.toParent.x = {scale.x, 0};
        laid.toParent.y = {0, scale.y};
    } else {
        Vec3 x = turn * Vec3(scale.x, 0, 0), y = turn * Vec3(0, scale.y, 0);
        laid.toParent.x = {x.x, x.y};
        laid.toParent.y = {y.x, y.y};
    }
    return laid;
}

// Once turned, any of the four corners may be the outermost, so all of them go into the bounds.
Rect AreaOnScreen(const Flat& toScreen, const Rect& area) {
    Vec2 a = toScreen * area.Min(), b = toScreen * area.Max();
    Vec2 c = toScreen * Vec2(area.x, area.y + area.height), d = toScreen * Vec2(area.x + area.width, area.y);
    Vec2 low = glm::min(glm::min(a, b), glm::min(c, d)), high = glm::max(glm::max(a, b), glm::max(c, d));
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Rectangles that do not meet give a size of zero, not a negative one: for 0 to 10 and 20 to 30,
// low is 20 and high is raised from 10 to 20.
Rect Overlap(const Rect& a, const Rect& b) {
    Vec2 low = glm::max(a.Min(), b.Min()), high = glm::max(glm::min(a.Max(), b.Max()), low);
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

UiRect* UiRect::Of(const SceneObject& object) { return object.Get<UiRect>(); }

// ---- The place

void UiRect::SetPlace(const Place& place) {
    if (place == place_) return;
    place_ = place;
    Changed(Change::Place);
}
void UiRect::SetPosition(Vec2 position) {
    if (position == place_.position) return;
    place_.position = position;
    Changed(Change::Place);
}
void UiRect::SetAnchors(Vec2 min, Vec2 max) {
    if (min == place_.anchorMin && max == place_.anchorMax) return;
    place_.anchorMin = min;
    place_.anchorMax = max;
    Changed(Change::Place);
}
void UiRect::SetPivot(Vec2 pivot) {
    place_.pivot = pivot;
    Changed(Change::Place);
}
// The reverse of OffsetMin and OffsetMax. Offsets of -10 and 30 with pivot 0.5 give size 40 and
// position 10, and 10 - 40 * 0.5 is -10 again. The size must be set first, as the position uses
// it.
void UiRect::SetOffsets(Vec2 min, Vec2 max) {
    place_.size = max - min;
    place_.position = min + place_.size * place_.pivot;
    Changed(Change::Place);
}
void UiRect::SetScale(Vec2 scale) { Owner().SetLocalScale({scale, 1}); }
void UiRect::SetTurn(float degrees) { Owner().SetLocalRotation(FromEuler({0, 0, degrees})); }

// Only the difference is added, because place_.size is relative to the anchors. A rectangle that
// measures 180 with a written -20 becomes 150 when -30 is added, which leaves -50.
void UiRect::SetSize(Vec2 size) {
    Vec2 grown = size - Size();
    if (grown == Vec2(0)) return;
    place_.size += grown;
    Changed(Change::Place);
}
void UiRect::SetWidth(float width) { SetSize({width, Size().y}); }
void UiRect::SetHeight(float height) { SetSize({Size().x, height}); }

void UiRect::OnChildrenChanged() { Changed(Change::Tree); }
void UiRect::OnMoved() { Changed(Change::Place); }

void UiRect::OnDisabled() { Release(); }

// Changed runs while host_ still names the canvas; the reference is dropped after it.
void UiRect::Release() {
    Changed(Change::Tree);
    host_ = nullptr;
}

// ---- What follows from it

static Laid Measure(const SceneObject* object) {
    if (!object) return {};
    if (auto* canvas = object->Get<Canvas>(); canvas && canvas->IsRoot()) return canvas->OnScreen();
    const SceneObject* above = object->Parent();
    const UiRect* rect = UiRect::Of(*object);
    const UiRect* rectAbove = above ? UiRect::Of(*above) : nullptr;
    Laid parent = Measure(above);
    Laid laid = LayOut(rect ? rect->GetPlace() : Place::Fill(), *object, parent.size,
                       rectAbove ? rectAbove->GetPlace().pivot : Corner::Center);
    return {laid.size, parent.toParent * laid.toParent};
}

Vec2 UiRect::Size() const {
    // Without stretching or an aspect the written size is the real one, which saves the climb. An
    // object with a canvas is always measured.
    bool stretches = place_.anchorMin != place_.anchorMax || place_.aspect > 0;
    if (!stretches && !Owner().Get<Canvas>()) return place_.size;
    return Measure(&Owner()).size;
}

// The pivot is the origin: a size of 100 by 50 with pivot (0.5, 0) starts at (-50, 0).
Rect UiRect::Area() const {
    Vec2 size = Size(), low = -size * Pivot();
    return {low.x, low.y, size.x, size.y};
}

Vec2 UiRect::Pivot() const {
    auto* canvas = Owner().Get<Canvas>();
    return canvas && canvas->IsRoot() ? Corner::Center : place_.pivot;
}

Flat UiRect::ToScreen() const { return Measure(&Owner()).toParent; }

std::array<Vec2, 4> UiRect::Corners() const {
    Flat toScreen = ToScreen();
    Rect area = Area();
    return {toScreen * area.Min(), toScreen * Vec2(area.x, area.y + area.height), toScreen * area.Max(),
            toScreen * Vec2(area.x + area.width, area.y)};
}

Rect UiRect::ScreenArea() const { return AreaOnScreen(ToScreen(), Area()); }

// It goes from the other's units to the screen and from there back into its own, so the two need
// not be related.
Rect UiRect::AreaOf(const UiRect& other) const {
    return AreaOnScreen(ToScreen().Inverse() * other.ToScreen(), other.Area());
}

Rect UiRect::AreaWithAllBelow() const {
    Flat toOwn = ToScreen().Inverse();
    Vec2 low(0), high(0);
    // The first area replaces the zeros; otherwise the origin would always be part of the result.
    // When nothing is found the result is empty and lies at the origin.
    bool first = true;
    for (UiRect* rect : Owner().AllBelow<UiRect>(Among::All)) {
        bool hidden = false;
        // One inactive object on the way up hides the rectangle. The climb stops before the owner,
        // so whether the owner itself is active does not matter.
        for (const SceneObject* at = &rect->Owner(); at != &Owner(); at = at->Parent())
            hidden |= !at->Active();
        if (hidden) continue;
        Rect area = AreaOnScreen(toOwn * rect->ToScreen(), rect->Area());
        low = first ? area.Min() : glm::min(low, area.Min());
        high = first ? area.Max() : glm::max(high, area.Max());
        first = false;
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

Canvas* UiRect::InCanvas() const { return Owner().GetAbove<Canvas>(Among::All); }

void UiRect::Join(CanvasNode&) {}

}  // namespace Engine
}  // namespace ZoMobile
