/*
 * Loads the message box layout, whole or cut down to one button, and looks up its parts as
 * references that may be empty. An exception while loading ends here as a warning and a null
 * pointer, so callers test the pointer instead of catching. Messages and captions get their text
 * style from one shared helper.
 */
#include "ui/widgets/message_layout.h"

#include "base/log.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

std::unique_ptr<LayoutView> MessageLayout::Make(Parent parent, std::string_view tag) {
    try {
        return std::make_unique<LayoutView>(Resource, parent);
    } catch (const std::exception& error) {
        Log::Warn("{}: {}", tag, error.what());
        return nullptr;
    }
}

// Reads the layout as data and wraps the "btn_yes" node alone in a new root of the same rectangle.
// A node that is absent or not a button gives null without a log entry. The view owns the button,
// so it has to be kept while copies are made.
std::unique_ptr<LayoutView> MessageLayout::MakeModelButton(Parent parent, std::string_view tag) {
    try {
        const ZoUif::Node box = ZoUif::Open(Resource);
        const ZoUif::Node* yes = box.Find("btn_yes");
        if (!yes || yes->type != ZoUif::NodeType::Button) return nullptr;
        auto model = std::make_unique<LayoutView>(ZoUif::Node{.rect = yes->rect, .children = {*yes}}, parent,
                                                  LayoutStyle{.mayLackPictures = true});
        model->Root().Owner().SetActive(false);
        return model;
    } catch (const std::exception& error) {
        Log::Warn("{}: {}", tag, error.what());
        return nullptr;
    }
}

static void FitText(Label& label, float largest, int smallest) {
    TextStyle style = label.Style();
    // The size is never lowered: 8 with a largest of 10 becomes 10, while 14 stays 14 and gains
    // just the lower limit and the wrapping.
    if (style.size >= largest && style.smallestSize == smallest && style.wrap) return;
    style.size = std::max(style.size, largest);
    style.smallestSize = smallest;
    style.wrap = true;
    label.SetStyle(style);
}

void MessageLayout::FitMessage(Label& message) { FitText(message, 10, 9); }

void MessageLayout::Caption(const Ref<Button>& button, const std::string& caption) {
    if (!button || caption.empty()) return;
    for (Label* label : button->Owner().AllBelow<Label>(Among::All)) {
        label->SetText(caption);
        FitText(*label, 9, 8);
    }
}

MessageLayout::MessageLayout(LayoutView& view, std::string_view messageId)
    : title(view.Get<Label>("Text_title")),
      message(view.Get<Label>(messageId)),
      yes(view.Get<Button>("btn_yes")),
      no(view.Get<Button>("btn_no")),
      ok(view.Get<Button>("btn_ok")) {
    view.Active("Edit_Common", false);
}

}  // namespace ZoMobile
