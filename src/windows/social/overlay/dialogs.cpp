/*
 * Shows the overlay's questions and notices. Ask offers a plain question to ZoUifMessageBox first
 * and otherwise fills a modal box of its own, which is built once and reused. A new question
 * replaces the one on screen without answering it, and both buttons end in Answer.
 */
#include "windows/social/overlay/dialogs.h"

#include "ui/touch_ui.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/message_box.h"
#include "windows/social/overlay/overlay_look.h"

namespace ZoMobile {

using namespace OverlayLook;

namespace {

constexpr int AboveWindows = 3;

/// It is drawn larger than it is measured, so that it can be read and hit.
float Zoom() { return 1.3f * ZoTouchUi::ScaleBoost(); }

// Anchored to the middle of the lower edge: a BottomRight pivot at x -5 ends 5 left of the centre,
// and its BottomLeft partner starts 5 right of it.
Place AtFoot(Vec2 pivot, Vec2 position, Vec2 size) {
    return {.anchorMin = Corner::Bottom,
            .anchorMax = Corner::Bottom,
            .pivot = pivot,
            .position = position,
            .size = size};
}

}  // namespace

OverlayDialogs::~OverlayDialogs() {
    // The box hangs below the canvas, so it would outlast this object and its buttons would call
    // into it.
    if (modal_) modal_->Owner().Destroy();
}

void OverlayDialogs::BuildModal() {
    // Divided by the zoom because the box is enlarged afterwards. At 1.3 on a canvas 800 wide, 529
    // is cut to 370 and drawn 481 wide.
    const float width = std::min(0.86f * canvas_->Size().x / Zoom(), 370.0f);
    modal_ = &AddImage(*canvas_, "ACS_SocialConfirm", Place::At(Corner::Center, {0, 0}, {width, 220}),
                       {.color = Rgb(0x191D25, 251 / 255.0f), .touch = true})
                  .Rectangle();
    modal_->SetScale(Zoom());
    ZoUiCanvas::PlaceWindowAboveHotbar(*modal_, AboveWindows);
    title_ = &AddLabel(*modal_, "Title", Place::Row(8, 28, 8), "", Text(18, Corner::Center, Rgb(0xF3D49E)));
    scroll_ = &AddScrollView(*modal_, "BodyViewport", Place::Row(47, 72, 12));
    body_ = &AddLabel(*scroll_->Content(), "Body", Place::Fill(), "", Text(14, Corner::Top));

    const InputField::Settings number{.limit = 130, .kind = InputKind::Integer};
    bet_ = &AddField(*modal_, "NP", AtFoot(Corner::BottomRight, {-5, 54}, {140, 33}), "NP bahsi", number);
    kills_ =
        &AddField(*modal_, "Kills", AtFoot(Corner::BottomLeft, {5, 54}, {100, 33}), "Kill sayısı", number);
    bet_->SetText("1000");
    kills_->SetText("1");
    confirm_ = &AddPush(*modal_, "Confirm", AtFoot(Corner::BottomRight, {-7, 9}, {104, 36}), "", nullptr);
    cancel_ = &AddPush(*modal_, "Cancel", AtFoot(Corner::BottomLeft, {7, 9}, {104, 36}), "İPTAL", nullptr);
}

void OverlayDialogs::Ask(OverlayQuestion question) {
    const bool asks = question.confirm != nullptr;
    // Duels need the two fields and notices have no confirm, so both use the box below. The
    // callbacks are not moved here, as they are still needed if Show declines.
    if (asks && !question.duelFields &&
        ZoUifMessageBox::Show(question.heading, question.message, "Evet", "Hayır", question.confirm,
                              question.cancel))
        return;
    if (!canvas_) return;
    if (!modal_) BuildModal();
    const float height = std::min(question.height, 0.9f * canvas_->Size().y / Zoom());
    // A height of 220 leaves 105 for the text; a duel gets 72 to make room for the fields.
    const float seen = question.duelFields ? 72 : height - 115;
    modal_->SetHeight(height);
    title_->SetText(std::move(question.heading));
    body_->SetText(std::move(question.message));
    scroll_->Rectangle().SetHeight(seen);
    scroll_->SetContentHeight(std::max(seen, body_->PreferredHeight() + 8));
    scroll_->SetOffset(0);

    confirm_->Owner().GetBelow<Label>(Among::All)->SetText(asks ? "ONAYLA" : "KAPAT");
    cancel_->Owner().SetActive(asks);
    bet_->Owner().SetActive(question.duelFields);
    kills_->Owner().SetActive(question.duelFields);
    confirm_->SetClick([this, chosen = std::move(question.confirm)] { Answer(chosen); });
    cancel_->SetClick([this, chosen = std::move(question.cancel)] { Answer(chosen); });
    modal_->Owner().SetActive(true);
    modal_->Owner().SetSiblingIndex(-1);
}

void OverlayDialogs::Answer(std::function<void()> chosen) {
    // Hidden before the callback runs, since that may ask the next question in the same box.
    // Taking chosen by value keeps it alive when Ask replaces the click handler.
    modal_->Owner().SetActive(false);
    if (chosen) chosen();
}

}  // namespace ZoMobile
