/*
 * Turns a view into a question or a notice and reports each click as one of four answers. Build
 * has to run first: it stores the callback, finds the parts and connects the buttons. When the
 * message or the "yes" button is absent, a box drawn by code takes over with parts of its own. Ask
 * and Tell then set the texts and choose which buttons are seen, and can be called again on the
 * same view.
 */
#include "ui/widgets/question_face.h"

#include <algorithm>

#include "engine/canvas/pointer.h"
#include "ui/farholt_theme.h"
#include "ui/widgets/skin_style.h"

namespace ZoMobile {

void QuestionFace::Build(LayoutView& view, std::function<void(Answer)> answered, std::string_view messageId) {
    answered_ = [answered = std::move(answered)](Answer answer) {
        if (answer == Answer::Yes) CanvasInput::HearOnce();  // the next question may stand in the same place
        answered(answer);
    };
    // The handlers below capture this object, so it must stay at its address while the view can be
    // clicked.
    parts_ = MessageLayout(view, messageId);
    view.Click("btn_yes", [this] { answered_(Answer::Yes); });
    view.Click("btn_ok", [this] { answered_(Answer::Yes); });
    view.Click("btn_no", [this] { answered_(Answer::No); });
    view.Click("btn_close", [this] { answered_(Answer::Closed); });
    view.OnClick.Subscribe([this](const std::string&) { answered_(Answer::Other); });
    // After this line both the message and "yes" exist, which is why later code uses them without
    // a test. Title, "no" and "ok" may still be empty in a layout.
    if (!parts_.message || !parts_.yes) BuildPlain(view.Root());
    MessageLayout::FitMessage(*parts_.message);
}

// Hides what the layout had instead of destroying it, then points all five parts at new elements.
void QuestionFace::BuildPlain(UiRect& root) {
    for (SceneObject* child : root.Owner().Children()) child->SetActive(false);
    root.SetSize(PlainSize);
    AddImage(root, "Rim", Place::Fill(), {.color = FarholtTheme::PrimaryBot, .touch = true});
    AddImage(root, "Panel", Place::Fill(2), {.color = FarholtTheme::Bg});
    parts_.title =
        &AddLabel(root, "Text_title", Place::Row(14, 40, 20), "", {.size = 24, .color = FarholtTheme::Gold});
    parts_.message = &AddLabel(root, "Text_Message", Place::Fill(24, 100, 24, 60), "",
                               {.size = 20, .color = FarholtTheme::Text});
    auto button = [&](const char* name, const char* caption, float x, Answer answer) {
        return &AddButton(root, name, Place::At(Corner::Bottom, {x, 20}, {240, 68}),
                          {.sprite = ZoSkinStyle::ActionButton()}, caption, {.size = 20},
                          [this, answer] { answered_(answer); });
    };
    // The centres of "yes" and "no" are 256 apart and each is 240 wide, which leaves a gap of 16.
    // "ok" overlaps both, so it must not be active together with them; Show sees to that.
    parts_.yes = button("btn_yes", "Evet", -128, Answer::Yes);
    parts_.no = button("btn_no", "Hayır", 128, Answer::No);
    parts_.ok = button("btn_ok", "Tamam", 0, Answer::Yes);
}

void QuestionFace::Show(const std::string& title, const std::string& message, bool question) {
    if (parts_.title) parts_.title->SetText(title);
    parts_.message->SetText(message);
    // Without an "ok" button, "yes" stays visible for a notice too, and Tell puts the caption
    // there. Otherwise the player could not confirm it.
    parts_.yes->Owner().SetActive(question || !parts_.ok);
    if (parts_.no) parts_.no->Owner().SetActive(question);
    if (parts_.ok) parts_.ok->Owner().SetActive(!question);
}

void QuestionFace::Ask(const std::string& title, const std::string& message, const std::string& yes,
                       const std::string& no) {
    Show(title, message, true);
    MessageLayout::Caption(parts_.yes, yes);
    MessageLayout::Caption(parts_.no, no);
}

void QuestionFace::Tell(const std::string& title, const std::string& message, const std::string& ok) {
    Show(title, message, false);
    MessageLayout::Caption(parts_.ok ? parts_.ok : parts_.yes, ok);
}

}  // namespace ZoMobile
