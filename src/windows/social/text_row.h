#pragma once

#include "engine/canvas/elements.h"

namespace ZoMobile {

/// A line of a classic list, which code puts into the list's node and fills again and again.
class TextRow {
public:
    TextRow(Parent list, std::string name, const Place& place, float inset, std::function<void()> tap)
        : button_(&AddButton(list, std::move(name), place, {}, std::move(tap))),
          text_(&AddLabel(*button_, "Text", Place::Fill(inset, 0, 0, 0), "",
                          {.size = 12, .align = Corner::Left, .wrap = false, .fits = true})) {}

    void Show(std::string text, Color color, Color back) const {
        text_->SetText(std::move(text));
        text_->SetColor(color);
        button_->SetLook(ControlColors{back, back, {1, 0.8f, 0.3f, 0.6f}, back, back, 0.06f});
        button_->Owner().SetActive(true);
    }
    void Hide() const { button_->Owner().SetActive(false); }

private:
    Ref<Button> button_;
    Ref<Label> text_;
};

}  // namespace ZoMobile
