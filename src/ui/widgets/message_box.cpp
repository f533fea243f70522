#include "ui/widgets/message_box.h"

#include <algorithm>
#include <memory>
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

    /// Without a second answer it is a message to be confirmed.
    void Ask(const std::string& heading, const std::string& message, const std::string& yesLabel,
             const std::string* noLabel) {
        if (noLabel)
            face_.Ask(heading, message, yesLabel, *noLabel);
        else
            face_.Tell(heading, message, yesLabel);
        deafUntil_ = std::exchange(asking_, true) ? Clock::RealSeconds() + ReactionTime : 0;
        Owner().SetActive(true);
        Owner().SetSiblingIndex(-1);
        Fit();
    }
    void OnFrame() override {
        if (stands && !stands()) Answer(nullptr);
    }
    ZoUifMessageBox::Handler yes, no;
    std::function<bool()> stands;

private:
    /// A finger that is on its way when a question takes another's place still means the other.
    static constexpr double ReactionTime = 0.4;

    void Build() {
        view_ = MessageLayout::Make(*this, "ZOMOBILE_MSGBOX_UIF");
        if (!view_) view_ = std::make_unique<LayoutView>(QuestionFace::PlainSize, *this);
        face_.Build(*view_, [this](QuestionFace::Answer answer) {
            using enum QuestionFace::Answer;
            if (answer == Other || Clock::RealSeconds() < deafUntil_) return;
            Answer(answer == Yes ? yes : answer == No ? no : nullptr);
        });
    }

    void Answer(ZoUifMessageBox::Handler chosen) {
        Owner().SetActive(false);
        asking_ = false;
        yes = no = nullptr;
        stands = nullptr;
        if (chosen) chosen();
    }

    /// It never grows, and shrinks only where the screen is too small for it.
    void Fit() {
        constexpr Vec2 Margins(24);
        Vec2 room = glm::max((UiRect::Of(Owner())->Size() - Margins) / view_->Root().Size(), Vec2(0.1f));
        view_->Root().SetScale(std::min({1.0f, room.x, room.y}));
    }

    QuestionFace face_;
    std::unique_ptr<LayoutView> view_;
    bool asking_ = false;
    double deafUntil_ = 0;
};

bool Ask(const std::string& heading, const std::string& message, const std::string& yesLabel,
         const std::string* noLabel, ZoUifMessageBox::Handler onYes, ZoUifMessageBox::Handler onNo) {
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return false;
    MessageBox& box = MessageBox::On(*canvas);
    box.yes = std::move(onYes);
    box.no = std::move(onNo);
    box.stands = nullptr;
    box.Ask(heading, message, yesLabel, noLabel);
    return true;
}

}  // namespace

bool ZoUifMessageBox::Show(std::string heading, std::string message, std::string yesLabel,
                           std::string noLabel, Handler onYes, Handler onNo) {
    return Ask(heading, message, yesLabel, &noLabel, std::move(onYes), std::move(onNo));
}

void ZoUifMessageBox::AskWhile(std::function<bool()> stands) {
    if (auto* box = ZoClientInstance<MessageBox>::Current()) box->stands = std::move(stands);
}

bool ZoUifMessageBox::ShowOk(std::string heading, std::string message, std::string okLabel, Handler onOk) {
    return Ask(heading, message, okLabel, nullptr, std::move(onOk), nullptr);
}

}  // namespace ZoMobile
