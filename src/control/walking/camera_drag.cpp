/*
 * Turns touches into camera input in two ways: dragging on a see-through area behind everything,
 * and pulling a small pad with an eye on it. Each of the two follows a single pointer at a time,
 * from its press until its release, a loss of focus or being disabled. The area sums up pixels
 * until somebody takes them with TakeDelta, while the pad holds a direction that stays as long as
 * the finger does. Neither turns the camera itself; they are read from outside, once the reader
 * finds it convenient.
 */
#include "control/walking/camera_drag.h"

#include <cmath>
#include <glm/geometric.hpp>
#include <numbers>

#include "content/content_resources.h"
#include "engine/canvas/safe_area.h"
#include "ui/hud_place.h"

namespace ZoMobile {

// ---- The area behind everything

CameraDragArea& CameraDragArea::Add(Parent parent) {
    // Fully transparent, yet it takes touches: the image is there only to be hit.
    return AddImage(parent, "CameraDrag", Place::Fill(), {.color = Color(0), .touch = true})
        .Owner()
        .Add<CameraDragArea>();
}

void CameraDragArea::OnPointerDown(PointerEvent& event) {
    // A second finger must not take over a running drag, or the camera would jump by the distance
    // between both.
    if (dragging_) return;
    dragging_ = true;
    pointer_ = event.pointer;
    last_ = event.position;
    delta_ = Vec2(0);
}

void CameraDragArea::OnDrag(PointerEvent& event) {
    if (!dragging_ || event.pointer != pointer_) return;
    // Adds up, since several moves may arrive before the sum is taken.
    delta_ += event.position - last_;
    last_ = event.position;
}

void CameraDragArea::OnPointerUp(PointerEvent& event) { CancelPointer(event.pointer); }

void CameraDragArea::CancelPointer(int pointer) {
    if (dragging_ && pointer == pointer_) Reset();
}

void CameraDragArea::OnFocus(bool focused) {
    if (!focused) Reset();
}

// Movement that was not taken before the release is dropped with it.
void CameraDragArea::Reset() {
    dragging_ = false;
    delta_ = Vec2(0);
}

// ---- The eye

namespace {

/// An almond with a round pupil.
class FreeLookEyeGraphic final : public Graphic {
public:
    void Fill(Triangles& out) const override {
        constexpr int Steps = 24;
        const Vec2 middle = out.area.Center(), size = out.area.Size();
        const Color color = Rgb(0xE1DABB);
        // A point on an ellipse around the middle with these half axes; step 24 meets step 0
        // again, which closes the ring.
        auto around = [&](int step, float width, float height) {
            const float angle = float(step) / Steps * 2 * std::numbers::pi_v<float>;
            return middle + Vec2(std::cos(angle) * width, std::sin(angle) * height);
        };
        for (int step = 0; step < Steps; ++step) {
            const Vec2 from = around(step, size.x * 0.5f, size.y * 0.38f),
                       to = around(step + 1, size.x * 0.5f, size.y * 0.38f);
            // The inner edge lies at 0.8 of the way out. At 44 by 30 the rim runs from 17.6 to 22
            // sideways, and the pupil has a radius of 6.
            const auto a = out.Vertex(from, color), b = out.Vertex(to, color),
                       c = out.Vertex(glm::mix(middle, to, 0.8f), color),
                       d = out.Vertex(glm::mix(middle, from, 0.8f), color);
            out.Triangle(a, b, c);
            out.Triangle(a, c, d);
            const float pupil = size.y * 0.2f;
            out.Triangle(out.Vertex(middle, color), out.Vertex(around(step, pupil, pupil), color),
                         out.Vertex(around(step + 1, pupil, pupil), color));
        }
    }
};

constexpr float FullLook = 30, EyeTravel = 13;

}  // namespace

FreeLookEye& FreeLookEye::Add(Parent parent) {
    const auto sprite = ZoContentResources::Load<Sprite>("UI/Joystick/joystick_base");
    const Vec2 edge(SafeAreaPlace().anchorMin.x, 0.5f);
    // Without the sprite the pad is invisible but can still be pressed.
    Image& pad = AddImage(
        parent, "FreeLookEye", {.anchorMin = edge, .anchorMax = edge, .position = {54, 0}, .size = Vec2(72)},
        {.sprite = sprite, .color = Color(1, 1, 1, sprite ? 0.85f : 0), .touch = true, .keepAspect = true});
    StandOnHud(pad.Rectangle(), HudPlace::Eye);
    auto& look = pad.Owner().Add<FreeLookEye>();
    look.eye_ = &AddElement(pad, "Eye", Place::At(Corner::Center, {0, 0}, {44, 30}));
    look.eye_->Owner().Add<FreeLookEyeGraphic>();
    return look;
}

void FreeLookEye::OnPointerDown(PointerEvent& event) {
    if (held_) return;
    held_ = true;
    pointer_ = event.pointer;
    // The press counts as a pull already, so a touch off the middle looks around at once.
    OnDrag(event);
}

void FreeLookEye::OnDrag(PointerEvent& event) {
    if (!held_ || event.pointer != pointer_) return;
    const Vec2 pull = UiRect::Of(Owner())->FromScreen(event.position) / FullLook;
    // Shorter pulls stay proportional: 15 units give 0.5, 60 give 1. Normalizing only above 1 also
    // keeps a pull of zero from being divided by its length.
    Look(glm::length(pull) > 1 ? glm::normalize(pull) : pull);
}

void FreeLookEye::OnPointerUp(PointerEvent& event) {
    if (held_ && event.pointer == pointer_) Reset();
}

void FreeLookEye::OnFocus(bool focused) {
    if (!focused) Reset();
}

void FreeLookEye::Look(Vec2 direction) {
    look_ = direction;
    if (eye_) eye_->SetPosition(direction * EyeTravel);
}

void FreeLookEye::Reset() {
    held_ = false;
    Look(Vec2(0));
}

}  // namespace ZoMobile
