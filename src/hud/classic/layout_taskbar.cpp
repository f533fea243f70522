/*
 * Runs the taskbar that is built from a layout resource: experience, nation emblem, points and the
 * scale of its button groups. OnCreated builds the parts, Bind feeds them from the session, and
 * OnFrame moves the experience bar and clears the message line. ApplyScale fits the groups to the
 * screen and runs again when the canvas width or the safe area changes.
 */
#include "hud/classic/layout_taskbar.h"

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "content/content_resources.h"
#include "engine/platform/device.h"
#include "session/self/self.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

void LayoutTaskbar::OnCreated() {
    constexpr const char* Resource = "UI/ZO/re_taskbar_main";
    // Comes before the early returns, so the instance is registered even if the layout or the
    // canvas is not there.
    ZoClientInstance<ZoTaskbar>::Set(this);
    if (!ZoContentResources::Load<DataAsset>(Resource))
        return Log::Warn("ZOMOBILE_TASKBAR: {} bulunamadi", Resource);
    auto* canvas = Owner().GetAbove<Canvas>(Among::All);
    if (!canvas) return Log::Warn("ZOMOBILE_TASKBAR: Canvas yok");
    const Node layout = ZoUif::Open(Resource);
    bottomHud_.Collect(canvas->Root().Owner());
    UiRect& root = AddElement(canvas->Root(), "ZoTaskbar", Place::Fill());
    ZoUiCanvas::PlaceWindowAboveHotbar(root);
    canvas_ = &canvas->Root();
    BuildAll(layout, root);
    HideUiMenu();
    if (line_) line_->SetText("");
    // A first choice by race, which stands until the character's data brings the nation.
    RefreshSeed(GameSession::Current().Race > 9 ? 2 : 1);
    SetExp(0, 0, true);
    AddNpLabel();
    ApplyScale();
}

void LayoutTaskbar::Bind(TarrowOnlineSession& session) {
    // Without this label the taskbar was not fully built; OnFrame makes the same check.
    if (!npText_) return;
    Listen(session.Self().OnSelfExpChanged,
           [this](std::int64_t now, std::int64_t most, std::uint8_t) { SetExp(now, most, false); });
    auto take = [this](const SelfPlayerInfo& self) {
        RefreshSeed(self.Nation);
        // Full data sets the bar at once, while a mere gain of experience lets it slide.
        SetExp(self.Exp, self.MaxExp, true);
        npText_->SetText("NP:" + Grouped(self.Loyalty) +
                         (self.MonthlyLoyalty ? "  A:" + Grouped(self.MonthlyLoyalty) : ""));
    };
    Listen(session.Self().OnSelfInfoReceived, take);
    Listen(session.Self().OnSelfStatsChanged, take);
    if (session.Self().HasSelfInfo()) take(session.Self().SelfInfo());
}

void LayoutTaskbar::SetExp(std::int64_t now, std::int64_t most, bool atOnce) {
    // A maximum below 1 counts as empty, which avoids the division by zero; 250 of 1000 gives 0.25
    // and the text "EXP:25.00%".
    const double share = most < 1 ? 0 : Clamp(double(now) / double(most), 0.0, 1.0);
    atOnce ? expBar_.Set(float(share)) : expBar_.Slide(float(share), SlidingFill::Pause);
    if (expText_) expText_->SetText("EXP:" + Fixed(share * 100, 2) + "%");
}

void LayoutTaskbar::RefreshSeed(int nation) {
    if (seedAurenth_) seedAurenth_->SetActive(nation != 1);
    if (seedDorvak_) seedDorvak_->SetActive(nation == 1);
}

void LayoutTaskbar::HideUiMenu() {
    if (uiMenu_) uiMenu_->SetActive(false);
}

void LayoutTaskbar::OnFrame() {
    if (!npText_) return;
    if (canvas_->Size().x != appliedWidth_ || Device::Current().SafeArea() != appliedSafeArea_) ApplyScale();
    expBar_.Tick(Clock::FrameTime());
    if (line_ && !LineTaken()) line_->SetText("");
}

void LayoutTaskbar::ApplyScale() {
    constexpr float MaxScale = 2.8f, MaxTouchScale = 3.2f, TouchTargetDp = 64, EdgeMarginDp = 18,
                    Covered = 55;
    const Device& device = Device::Current();
    appliedWidth_ = canvas_->Size().x;
    appliedSafeArea_ = device.SafeArea();
    // The reach from the middle to one side: the centre group's extent plus the larger of the two
    // side groups. It has to fit into half the width.
    const float extent = float(center_.extent + std::max(left_.extent, right_.extent));
    float scale = std::min(MaxScale, appliedWidth_ / ZoScreenWidth * 1.85f), margin = 0;
    if (device.phone) {
        // Canvas units in one density-independent pixel, which is 1/160 inch. A density of 320
        // with a canvas factor of 2 gives 320 / 160 / 2 = 1; 320 also stands in when the density
        // is unknown.
        const float unitsPerDp = (device.density > 0 ? device.density : 320) / 160 / canvas_->Factor();
        margin = EdgeMarginDp * unitsPerDp;
        if (!buttonHeights_.empty()) {
            std::ranges::sort(buttonHeights_);
            // The middle height stands for all buttons, so a few very large or small ones do not
            // decide the scale. The floor of 8 bounds the division below.
            const int median = std::max(buttonHeights_[buttonHeights_.size() / 2], 8);
            // With 1 unit per pixel and a median of 20, 64 / 20 gives a scale of 3.2, just at the
            // limit.
            float forFingers = std::min(MaxTouchScale, TouchTargetDp * unitsPerDp / float(median));
            if (extent > 0) forFingers = std::min(forFingers, (appliedWidth_ / 2 - margin) / extent);
            scale = std::max(scale, forFingers);
        }
        // Takes the wider of the left and right insets for both sides, which keeps the bar
        // symmetrical: 80 pixels on one side at a factor of 2 add 40 units to each.
        margin +=
            std::max(appliedSafeArea_.x, device.screenSize.x - appliedSafeArea_.Max().x) / canvas_->Factor();
    }
    // Limits the scale once more with the final margin: a width of 1000, a margin of 20 and an
    // extent of 300 allow 480 / 300 = 1.6. This limit does not go below 1, even where the groups
    // then need more room.
    if (extent > 0) scale = std::min(scale, std::max(1.0f, (appliedWidth_ / 2 - margin) / extent));

    for (const Group* group : {&left_, &center_, &right_}) group->rect->SetScale(scale);
    left_.rect->SetPosition({margin, 0});
    right_.rect->SetPosition({-margin, 0});
    if (backboard_) {
        const auto [x, y, width, height] = backboardRect_;
        // The backboard spans the full width, so only its height and its distance from the bottom
        // are multiplied by the scale. The max finds the lower edge for a negative height as well.
        backboard_->Rectangle().SetPlace({Corner::BottomLeft,
                                          Corner::BottomRight,
                                          Corner::Bottom,
                                          {0, scale * float(ZoBottom - std::max(y, y + height))},
                                          {0, scale * float(height)}});
    }
    // Follows the scale, so the other elements at the bottom are lifted further when the bar
    // grows: a scale of 2 reserves 110 units.
    reservedHeight_ = scale * Covered;
    bottomHud_.Lift(reservedHeight_);
}

}  // namespace ZoMobile
