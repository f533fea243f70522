#pragma once

#include "ui/layout/layout_view.h"

namespace ZoMobile {

/// The layout of the message box, which questions and the recovery window stand on and other buttons borrow
/// their look from. A part that the layout lacks is none.
struct MessageLayout {
    static constexpr const char* Resource = "UI/ZO/Quorlen/re_message_box";
    /// Null when it is missing or broken, which is logged under that tag.
    static std::unique_ptr<LayoutView> Make(Parent parent, std::string_view tag);
    /// The same with nothing but "btn_yes", and hidden: a model for other buttons.
    static std::unique_ptr<LayoutView> MakeModelButton(Parent parent, std::string_view tag);

    // Texts of such a box shrink into their places.
    static void FitMessage(Label& message);
    /// An empty one leaves what the button says.
    static void Caption(const Ref<Button>& button, const std::string& caption);

    MessageLayout() = default;
    /// Finds the parts, and hides the text field.
    explicit MessageLayout(LayoutView& view, std::string_view messageId = "Text_Message");

    Ref<Label> title, message;
    Ref<Button> yes, no, ok;
};

}  // namespace ZoMobile
