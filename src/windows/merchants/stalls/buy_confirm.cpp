/*
 * Asks the player to confirm a purchase and runs the caller's action if the answer is yes. Build
 * lays out the window once in code and keeps the icon and labels that change; Show fills them and
 * stores the action. Both buttons and Hide end in Close, which takes the action out again, so one
 * question leads to one run at most.
 */
#include "windows/merchants/stalls/buy_confirm.h"

#include <fmt/format.h>

#include "base/numbers.h"
#include "engine/canvas/effects.h"
#include "ui/widgets/item_icons.h"
#include "windows/merchants/stalls/stall_art.h"

namespace ZoMobile {

// The window's texts are made here, captions of the buttons included, so they share one dark
// shadow.
static Label& AddText(Parent parent, const Place& place, const char* text, TextStyle style) {
    Label& label = AddLabel(parent, "Text", place, text, style);
    label.Owner().Add<Shadow>().Set({0, 0, 0, 0.9f}, {1.5f, -1.5f});
    return label;
}

ZoMerchantBuyConfirm::ZoMerchantBuyConfirm(float maxScale)
    : frame_({.size = {705, 435}, .order = 3, .maxScale = maxScale, .tag = "ZOMOBILE_MERCHANT_CONFIRM"},
             [this](LayoutView& view) { Build(view.Root()); }) {}

void ZoMerchantBuyConfirm::Build(UiRect& window) {
    constexpr float BeyondEveryScreen = 10'000;
    window.Owner().SetName("ZoMerchantBuyConfirm");
    // Stretches the touch area far past the window, so that a touch beside it lands on the dialog
    // and not on the stall behind.
    window.Owner().Get<Image>()->SetTouchMargin(BeyondEveryScreen);
    // The frame's own ground lets the stall's goods shine through the question.
    AddImage(window, "Ground", Place::Fill(6), {.color = Rgb(0x0A0D09)});
    AddImage(window, "Window", Place::Fill(), {.sprite = StallArt::Frame()});
    for (Vec2 corner : {Corner::TopLeft, Corner::TopRight, Corner::BottomLeft, Corner::BottomRight}) {
        // Turns a corner into a direction of 1 or -1 on each axis. The anchor (1, 0) gives (-1,
        // 1): the ornament moves by (-10, 10) and is scaled by (-1, -1), so one sprite is mirrored
        // to fit four corners.
        const Vec2 inward = 1.0f - 2.0f * corner;
        const Place place{
            .anchorMin = corner, .anchorMax = corner, .position = inward * 10.0f, .size = Vec2(34)};
        UiRect::Of(AddImage(window, "Corner", place, {.sprite = StallArt::Ornament()}).Owner())
            ->SetScale(Vec2(inward.x, -inward.y));
    }
    AddText(AddImage(window, "Title", Place::TopLeft(185, 6, 316, 40), {.sprite = StallArt::Pill()}),
            Place::Fill(), "Sell Merchant", {.size = 15, .bold = true});
    icon_ = &AddImage(
        AddImage(window, "IconFrame", Place::TopLeft(55, 42, 64, 64), {.sprite = StallArt::IconFrame()}),
        "Icon", Place::Fill(3), {.keepAspect = true});
    name_ = &AddText(window, Place::TopLeft(130, 52, 545, 48), "",
                     {.size = 24, .color = Rgb(0xECCC80), .bold = true, .smallestSize = 12});
    // Makes a caption and its value side by side. The caption is aligned right and ends at 60 +
    // 212 = 272, the value starts at 284, and the returned value label is what Show fills in.
    auto line = [&](float y, const char* caption, Color color) {
        AddText(window, Place::TopLeft(60, y, 212, 34), caption,
                {.size = 20, .align = Corner::Right, .bold = true, .wrap = false});
        return &AddText(window, Place::TopLeft(284, y, 380, 34), "",
                        {.size = 21, .color = color, .align = Corner::Left, .bold = true, .wrap = false});
    };
    unit_ = line(128, "Price per Count", Rgb(0xFF60EC));
    total_ = line(170, "Total Count", Rgb(0xFF9218));
    question_ = &AddText(window, Place::TopLeft(0, 280, 546, 44), "", {.size = 14, .bold = true});
    // The two buttons differ in caption, place and the answer they hand to Close.
    for (bool ok : {true, false}) {
        const char* caption = ok ? "Confirm" : "Cancel";
        Button& button = AddButton(window, caption, Place::TopLeft(ok ? 150 : 458, 378, 98, 28),
                                   {.sprite = StallArt::ButtonFace()}, [this, ok] { Close(ok); });
        button.SetLook(
            ControlColors{.highlighted = {1.12f, 1.12f, 1.12f, 1}, .pressed = {0.7f, 0.7f, 0.7f, 1}});
        // The button is just 28 high, so its touch area is widened.
        button.Target()->SetTouchMargin(12);
        AddText(button, Place::Fill(), caption, {.size = 13, .color = Rgb(0xE8CE68)});
    }
}

void ZoMerchantBuyConfirm::Show(std::uint32_t itemId, std::string name, std::uint64_t unitPrice, int count,
                                bool cash, std::function<void()> confirm) {
    // The icon and labels below come from Build, so they are used only once the frame is up. If it
    // is not, the action is dropped and will not run.
    if (!frame_.Show()) return;
    // A count below 1 is priced as one piece. At 250 each, 4 pieces give 250 for the unit line and
    // 1000 for the total, with the currency behind.
    auto amount = [&](int times) {
        return Grouped(std::int64_t(unitPrice) * std::max(1, times)) + (cash ? " TC" : " Gildra");
    };
    if (name.empty()) name = "Item";
    icon_->SetSprite(ZoItemIcons::Get(itemId));
    // An item without an icon would leave an image with no sprite, so the image is switched off;
    // the next item with an icon turns it on again.
    icon_->SetEnabled(bool(icon_->GetSprite()));
    name_->SetText(name);
    unit_->SetText(fmt::format("{} x {}", amount(1), count));
    total_->SetText(amount(count));
    question_->SetText(fmt::format("Purchase {} of {} for {}?", count, name, amount(count)));
    confirm_ = std::move(confirm);
}

void ZoMerchantBuyConfirm::Close(bool ok) {
    // Taken out before anything else happens, so a second Close finds nothing to run. The action
    // runs after the frame is hidden and can itself call Show without its new question being
    // closed or overwritten.
    const auto confirm = std::exchange(confirm_, nullptr);
    frame_.Hide();
    if (ok && confirm) confirm();
}

}  // namespace ZoMobile
