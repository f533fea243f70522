/*
 * Shows one question box, shared by all callers, with one or two answers. Ask has Prepare build it
 * when needed, stores the handlers, fills in the texts and shows it; a click goes to Answer, which
 * hides it and runs the chosen handler. The box is kept between questions, so a new question takes
 * the place of an open one, whose handlers are dropped without a call.
 */
#include "ui/message_box.h"

#include <cmath>
#include <memory>

#include "base/log.h"
#include "base/numbers.h"
#include "ui/layout_view.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

namespace {

Ref<Image> overlay;  ///< dims the screen and keeps touches from what lies behind
std::unique_ptr<LayoutView> view;
ZoUifMessageBox::Handler yes, no;

void Answer(const ZoUifMessageBox::Handler& handler) {
    overlay->Owner().SetActive(false);
    // A copy, because the argument may be yes or no itself, which the next line empties. Both are
    // emptied before the call, so that a handler can ask a new question without losing its
    // answers.
    auto chosen = handler;
    yes = no = nullptr;
    if (chosen) chosen();
}

/// Shrinks a text into its place.
void FitText(Label& label, float smallest, float largest) {
    TextStyle style = label.Style();
    // Raises a smaller size to the largest but leaves a bigger one: with 9 and 10, a size of 8
    // becomes 10 and 14 stays.
    style.size = std::max(style.size, largest);
    style.smallestSize = static_cast<int>(smallest);
    label.SetStyle(style);
}

void Prepare(const Canvas& canvas) {
    // The box is used again only while it hangs directly below this canvas; otherwise it is built
    // anew.
    if (view && overlay && overlay->Owner().Parent() == &canvas.Owner()) return;
    // The view goes first, since it was built on the overlay.
    view = nullptr;
    if (overlay) overlay->Owner().Destroy();

    overlay = &AddImage(canvas, "ZoUifMessageBox", Place::Fill(), {.color = {0, 0, 0, 0.35f}, .touch = true});
    RaiseAbove(*overlay, ZoUiCanvas::Questions);
    view = std::make_unique<LayoutView>("UI/ZO/Quorlen/re_message_box", *overlay);
    if (auto* message = view->Get<Label>("Text_Message")) FitText(*message, 9, 10);
    view->Active("Edit_Common", false);
    // The handlers are looked up at the click, so the buttons are wired once for all questions.
    // Yes and OK share a handler; closing runs none.
    view->Click("btn_yes", [] { Answer(yes); });
    view->Click("btn_ok", [] { Answer(yes); });
    view->Click("btn_no", [] { Answer(no); });
    view->Click("btn_close", [] { Answer(nullptr); });
}

void Caption(std::string_view id, const std::string& caption) {
    SceneObject* button = view->Element(id);
    if (!button) return;
    for (Label* label : button->AllBelow<Label>(Among::All)) {
        label->SetText(caption);
        FitText(*label, 8, 9);
    }
}

/// It never grows, and shrinks only where the screen is too small for it.
void Fit(const Canvas& canvas) {
    constexpr Vec2 Margins(24);
    // On a canvas of 1000 by 500, a box of 800 by 600 has room for 1.22 and 0.79, and the smaller
    // one counts. The lower limit keeps the scale positive when the canvas is smaller than the
    // margins.
    Vec2 room = glm::max((canvas.Size() - Margins) / view->Root().Size(), Vec2(0.1f));
    view->Root().SetScale(std::min({1.0f, room.x, room.y}));
}

/// Without a second answer it is a message to be confirmed.
bool Ask(const std::string& heading, const std::string& message, const std::string& yesLabel,
         const std::string* noLabel, ZoUifMessageBox::Handler onYes, ZoUifMessageBox::Handler onNo) {
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return false;
    try {
        Prepare(*canvas);
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_MSGBOX_UIF: {}", error.what());
        // Leaves nothing half built, so the next question starts afresh. The caller learns from
        // the result that nothing is shown.
        if (overlay) overlay->Owner().Destroy();
        view = nullptr;
        return false;
    }
    yes = std::move(onYes);
    no = std::move(onNo);
    view->Text("Text_title", heading);
    view->Text("Text_Message", message);
    Caption(noLabel ? "btn_yes" : "btn_ok", yesLabel);
    if (noLabel) Caption("btn_no", *noLabel);
    // The pointer serves as the condition: an empty label still counts as a second answer, only
    // null does not.
    view->Active("btn_yes", noLabel);
    view->Active("btn_no", noLabel);
    view->Active("btn_ok", !noLabel);
    overlay->Owner().SetActive(true);
    overlay->Owner().SetSiblingIndex(-1);
    // Done for each question, since the canvas may have changed its size while the box was kept.
    Fit(*canvas);
    return true;
}

}  // namespace

bool ZoUifMessageBox::Show(std::string heading, std::string message, std::string yesLabel,
                           std::string noLabel, Handler onYes, Handler onNo) {
    return Ask(heading, message, yesLabel, &noLabel, std::move(onYes), std::move(onNo));
}

bool ZoUifMessageBox::ShowOk(std::string heading, std::string message, std::string okLabel, Handler onOk) {
    return Ask(heading, message, okLabel, nullptr, std::move(onOk), nullptr);
}

}  // namespace ZoMobile
