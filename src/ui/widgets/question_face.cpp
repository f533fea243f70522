#include "ui/widgets/question_face.h"

#include <algorithm>

#include "ui/farholt_theme.h"
#include "ui/widgets/skin_style.h"

namespace ZoMobile {

/// Shrinks a text into its place.
static void FitText(Label& label, float largest, int smallest) {
    TextStyle style = label.Style();
    style.size = std::max(style.size, largest);
    style.smallestSize = smallest;
    style.wrap = true;
    label.SetStyle(style);
}

static void Caption(const Ref<SceneObject>& button, const std::string& caption) {
    if (!button || caption.empty()) return;
    for (Label* label : button->AllBelow<Label>(Among::All)) {
        label->SetText(caption);
        FitText(*label, 9, 8);
    }
}

void QuestionFace::Build(LayoutView& view, std::function<void(Answer)> answered, std::string_view messageId) {
    answered_ = std::move(answered);
    title_ = view.Get<Label>("Text_title");
    message_ = view.Get<Label>(messageId);
    yes_ = view.Element("btn_yes");
    no_ = view.Element("btn_no");
    ok_ = view.Element("btn_ok");
    view.Active("Edit_Common", false);
    view.Click("btn_yes", [this] { answered_(Answer::Yes); });
    view.Click("btn_ok", [this] { answered_(Answer::Yes); });
    view.Click("btn_no", [this] { answered_(Answer::No); });
    view.OnClick.Subscribe([this](const std::string&) { answered_(Answer::Closed); });
    if (!message_ || !yes_) BuildPlain(view.Root());
    FitText(*message_, 10, 9);
}

void QuestionFace::BuildPlain(UiRect& root) {
    for (SceneObject* child : root.Owner().Children()) child->SetActive(false);
    root.SetSize(PlainSize);
    AddImage(root, "Rim", Place::Fill(), {.color = FarholtTheme::PrimaryBot, .touch = true});
    AddImage(root, "Panel", Place::Fill(2), {.color = FarholtTheme::Bg});
    title_ =
        &AddLabel(root, "Text_title", Place::Row(14, 40, 20), "", {.size = 24, .color = FarholtTheme::Gold});
    message_ = &AddLabel(root, "Text_Message", Place::Fill(24, 100, 24, 60), "",
                         {.size = 20, .color = FarholtTheme::Text});
    auto button = [&](const char* name, const char* caption, float x, Answer answer) {
        return &AddButton(root, name, Place::At(Corner::Bottom, {x, 20}, {240, 68}),
                          {.sprite = ZoSkinStyle::ActionButton()}, caption, {.size = 20},
                          [this, answer] { answered_(answer); })
                    .Owner();
    };
    yes_ = button("btn_yes", "Evet", -128, Answer::Yes);
    no_ = button("btn_no", "Hayır", 128, Answer::No);
    ok_ = button("btn_ok", "Tamam", 0, Answer::Yes);
}

void QuestionFace::Show(const std::string& title, const std::string& message, bool question) {
    if (title_) title_->SetText(title);
    message_->SetText(message);
    yes_->SetActive(question || !ok_);
    if (no_) no_->SetActive(question);
    if (ok_) ok_->SetActive(!question);
}

void QuestionFace::Ask(const std::string& title, const std::string& message, const std::string& yes,
                       const std::string& no) {
    Show(title, message, true);
    Caption(yes_, yes);
    Caption(no_, no);
}

void QuestionFace::Tell(const std::string& title, const std::string& message, const std::string& ok) {
    Show(title, message, false);
    Caption(ok_ ? ok_ : yes_, ok);
}

}  // namespace ZoMobile
