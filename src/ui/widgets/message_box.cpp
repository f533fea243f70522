/*
 * Shows one question or message at a time on an overlay that covers the canvas, and runs the
 * handler of the button pressed. The functions of ZoUifMessageBox pack their arguments into a
 * Question; the free Ask finds the canvas, On finds or builds the client's box, and its Ask
 * replaces whatever is open. Buttons, Withdraw and a condition that no longer holds all close it
 * through Answer, which hides the box before it runs a handler.
 */
#include "ui/widgets/message_box.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <utility>

#include "base/clock.h"
#include "core/client_instance.h"
#include "ui/ui_canvas.h"
#include "ui/widgets/question_face.h"

namespace ZoMobile {

namespace {

/// Stands on an image that dims the screen and keeps touches from what lies behind.
class MessageBox final : public Component {
public:
    // Reused only while it stands on this very canvas; one left on another canvas of the same
    // world is destroyed and a new one built.
    static MessageBox& On(Canvas& canvas) {
        auto* known = ZoClientInstance<MessageBox>::Current();
        if (known && known->Owner().Parent() == &canvas.Owner()) return *known;
        // That of another client stays.
        if (known && &known->InWorld() == &canvas.InWorld()) known->Owner().Destroy();
        Image& overlay =
            AddImage(canvas, "ZoUifMessageBox", Place::Fill(), {.color = {0, 0, 0, 0.35f}, .touch = true});
        RaiseAbove(overlay, ZoUiCanvas::Questions);
        auto& box = overlay.Owner().Add<MessageBox>();
        box.Build();
        ZoClientInstance<MessageBox>::Set(&box);
        return box;
    }

    struct Question {
        std::string heading, message, yesLabel;
        std::optional<std::string> noLabel{};  ///< without one it is a message to be confirmed
        ZoUifMessageBox::Handler yes{}, no{};
        std::function<bool()> stands{};
        bool invites = false;
    };
    void Ask(Question question) {
        const Question before = std::exchange(question_, std::move(question));
        if (question_.noLabel)
            face_.Ask(question_.heading, question_.message, question_.yesLabel, *question_.noLabel);
        else
            face_.Tell(question_.heading, question_.message, question_.yesLabel);
        // Only a question that replaces an open one makes the buttons wait: replaced at second 10,
        // they answer from 10.4 on. On a closed box they answer at once.
        deafUntil_ = std::exchange(asking_, true) ? Clock::RealSeconds() + ReactionTime : 0;
        Owner().SetActive(true);
        Owner().SetSiblingIndex(-1);
        Fit();
        // Comes last, as the refusal runs foreign code that may ask again. The same heading counts
        // as the same question repeated, which is not refused.
        if (before.heading != question_.heading) Decline(before);
    }
    void AskWhile(std::function<bool()> stands) { question_.stands = std::move(stands); }
    void Withdraw(const std::string& heading) {
        if (question_.invites && question_.heading == heading) Answer(nullptr);
    }
    void OnFrame() override {
        if (question_.stands && !question_.stands()) Answer(nullptr);
    }
    /// With its zone, or its canvas.
    void OnDestroyed() override { Decline(question_); }

private:
    /// A finger that is on its way when a question takes another's place still means the other.
    static constexpr double ReactionTime = 0.4;

    void Build() {
        view_ = MessageLayout::Make(*this, "ZOMOBILE_MSGBOX_UIF");
        if (!view_) view_ = std::make_unique<LayoutView>(QuestionFace::PlainSize, *this);
        face_.Build(*view_, [this](QuestionFace::Answer answer) {
            using enum QuestionFace::Answer;
            if (answer == Other) return;
            // Nobody may hold the screen shut by asking again and again.
            const bool declines = question_.invites && answer != Yes;
            // In an invitation whatever is left but Yes is a refusal and works even in that time;
            // elsewhere an answer that is neither Yes nor No closes the box with no handler.
            if (!declines && Clock::RealSeconds() < deafUntil_) return;
            Answer(answer == Yes ? question_.yes : answer == No || declines ? question_.no : nullptr);
        });
    }

    /// Whoever waits for an answer is refused to everybody else.
    static void Decline(const Question& question) {
        // An invitation has to bring both functions, as neither is checked here; one whose
        // condition no longer holds gets no refusal.
        if (question.invites && question.stands()) question.no();
    }

    void Answer(ZoUifMessageBox::Handler chosen) {
        Owner().SetActive(false);
        asking_ = false;
        // Emptied first, so that the handler, held here as a copy, may ask the next question
        // without its buttons having to wait.
        question_ = {};
        if (chosen) chosen();
    }

    /// It never grows, and shrinks only where the screen is too small for it.
    void Fit() {
        constexpr Vec2 Margins(24);
        // On a canvas of 800 x 600 a box of 400 x 640 gets the ratios 1.94 and 0.9, so it shrinks
        // to 0.9; a tenth is the least.
        Vec2 room = glm::max((UiRect::Of(Owner())->Size() - Margins) / view_->Root().Size(), Vec2(0.1f));
        view_->Root().SetScale(std::min({1.0f, room.x, room.y}));
    }

    QuestionFace face_;
    std::unique_ptr<LayoutView> view_;
    Question question_;
    bool asking_ = false;
    double deafUntil_ = 0;
};

bool Ask(MessageBox::Question question) {
    Canvas* canvas = ZoUiCanvas::Find();
    if (canvas) MessageBox::On(*canvas).Ask(std::move(question));
    // False means that there was no canvas: the question is dropped and neither handler will run.
    return canvas;
}

}  // namespace

bool ZoUifMessageBox::Show(std::string heading, std::string message, std::string yesLabel,
                           std::string noLabel, Handler onYes, Handler onNo) {
    return Ask({std::move(heading), std::move(message), std::move(yesLabel), std::move(noLabel),
                std::move(onYes), std::move(onNo)});
}

// Asking replaces the whole question, its condition included, so this has to be called after Show
// or ShowOk.
void ZoUifMessageBox::AskWhile(std::function<bool()> stands) {
    if (auto* box = ZoClientInstance<MessageBox>::Current()) box->AskWhile(std::move(stands));
}

bool ZoUifMessageBox::Invite(std::string heading, std::string message, Handler onYes, Handler onNo,
                             std::function<bool()> stands) {
    return Ask({std::move(heading), std::move(message), "Evet", "Hayır", std::move(onYes), std::move(onNo),
                std::move(stands), true});
}

void ZoUifMessageBox::Withdraw(const std::string& heading) {
    if (auto* box = ZoClientInstance<MessageBox>::Current()) box->Withdraw(heading);
}

bool ZoUifMessageBox::ShowOk(std::string heading, std::string message, std::string okLabel, Handler onOk) {
    return Ask({.heading = std::move(heading),
                .message = std::move(message),
                .yesLabel = std::move(okLabel),
                .yes = std::move(onOk)});
}

}  // namespace ZoMobile
