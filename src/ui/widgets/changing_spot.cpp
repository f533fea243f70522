#include "ui/widgets/changing_spot.h"

#include "base/clock.h"
#include "engine/canvas/elements.h"
#include "engine/canvas/pointer.h"

namespace ZoMobile {

namespace {

/// Lies over the button. A finger that comes down or goes up here clicks nothing, and the next tap is no
/// second one of two.
struct UnheardTaps final : Component, PointerDownHandler, PointerClickHandler {
    double until = 0;

    void OnPointerDown(PointerEvent& event) override { event.click = false; }
    void OnPointerClick(PointerEvent&) override {}
    void OnFrame() override {
        if (Clock::RealSeconds() >= until) Owner().Destroy();
    }
};

}  // namespace

void ChangingSpot::Show(SceneObject& button, int meaning) {
    constexpr double secondTap = 0.4;
    const double now = Clock::RealSeconds();
    if (std::exchange(meaning_, meaning).value_or(meaning) != meaning) hearsFrom_ = now + secondTap;
    if (now >= hearsFrom_) return;
    auto* cover = button.GetBelow<UnheardTaps>();
    if (!cover) {
        Image& image = AddImage(button, "Unheard", Place::Fill(), {.color = Color(0), .touch = true});
        if (const auto* face = button.Get<Graphic>()) image.SetTouchMargin(face->TouchMargin());
        cover = &image.Owner().Add<UnheardTaps>();
    }
    cover->until = hearsFrom_;
}

}  // namespace ZoMobile
