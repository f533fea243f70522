/*
 * Two hosts of question boxes, each a window frame with a question face inside and a pair of
 * stored handlers. The static calls find the host of the current HUD, show its frame, fill in the
 * texts and then store the handlers. An answer hides the box, empties the stored pair and runs at
 * most one handler. The hosts differ in what counts as "no": the first accepts just that button,
 * the second takes any answer but "yes".
 */
#include "ui/widgets/questions.h"

#include <utility>

#include "engine/platform/input.h"
#include "engine/scene/world.h"
#include "ui/hud_parts.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

using Answer = QuestionFace::Answer;

/// Over every window that may ask, and below the boxes that dim the screen.
constexpr int BoxOrder = ZoUiCanvas::Questions - ZoUiCanvas::Windows - 2;

ZoRebirthWindow::ZoRebirthWindow()
    : box_({.resource = MessageLayout::Resource,
            .size = QuestionFace::PlainSize,
            .order = BoxOrder,
            .maxScale = 1.4f,
            .tag = "ZOMOBILE_REBIRTH_UIF",
            .style = LayoutStyle{},
            .mayLackLayout = true},
           [this](LayoutView& view) {
               face_.Build(view, [this](Answer answer) {
                   box_.Hide();
                   // Taken first, since an answer may ask the next question.
                   const Handler yes = std::exchange(yes_, nullptr), no = std::exchange(no_, nullptr);
                   // Closed and Other match neither line, so the box goes away and both handlers
                   // are dropped without running.
                   if (answer == Answer::Yes && yes) yes();
                   if (answer == Answer::No && no) no();
               });
           }) {}

void ZoRebirthWindow::Ask(const std::string& title, const std::string& message, const std::string& yes,
                          const std::string& no, Handler onYes, Handler onNo) {
    auto* host = HudParts::Current<ZoRebirthWindow>();
    // Show comes before the texts because the face needs a built view. If it fails, the handlers
    // passed in are dropped and those already stored stay as they were.
    if (!host || !host->box_.Show()) return;
    host->face_.Ask(title, message, yes, no);
    host->yes_ = std::move(onYes);
    host->no_ = std::move(onNo);
}

void ZoRebirthWindow::Info(const std::string& text) {
    auto* host = HudParts::Current<ZoRebirthWindow>();
    if (!host || !host->box_.Show()) return;
    host->face_.Tell("Sarvenn", text, "Confirm");
    // Clears what an earlier question left, or confirming this notice would run that question's
    // "yes".
    host->yes_ = host->no_ = nullptr;
}

void ZoRebirthWindow::OnFrame() {
    if (!Input::KeyPressed(Key::Escape) || !InWorld().TakesInput()) return;
    // Hiding the box this way bypasses the answer callback, so neither "yes" nor "no" runs. When
    // CloseRebirth returns true, the box stays for this key press.
    if (!CloseRebirth || !CloseRebirth()) box_.Hide();
}

namespace {

struct ZoKingWindowConfirmHost final : Component {
    // The face and the handlers are declared before the box, so they exist before its callback can
    // use them and are destroyed after it.
    QuestionFace face;
    std::function<void()> pending, pendingNo;
    WindowFrame box{{.resource = "UI/ZO/re_king_election_yesnomsgbox",
                     .size = QuestionFace::PlainSize,
                     .order = BoxOrder,
                     .maxScale = 1.2f,
                     .touchScale = 1.7f,
                     .mayLackLayout = true},
                    [this](LayoutView& view) {
                        face.Build(
                            view, [this](Answer answer) { Answered(answer); }, "str_msg");
                    }};

    void Answered(Answer answer) {
        box.Hide();
        // Emptying both members before the call lets the handler ask again: what a new question
        // stores is not wiped afterwards.
        const auto yes = std::exchange(pending, nullptr), no = std::exchange(pendingNo, nullptr);
        if (const auto& chosen = answer == Answer::Yes ? yes : no) chosen();
    }
};

}  // namespace

void ZoNpcMenusConfirm::Ask(const std::string& text, std::function<void()> yes, std::function<void()> no) {
    auto* host = HudParts::Current<ZoKingWindowConfirmHost>();
    if (!host || !host->box.Show()) return;
    host->face.Ask("", text, "", "");
    host->pending = std::move(yes);
    host->pendingNo = std::move(no);
}

}  // namespace ZoMobile
