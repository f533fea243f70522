#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "ui/layout/layout_view.h"
#include "ui/widgets/message_layout.h"

namespace ZoMobile {

/// The texts and buttons of a message box, on whichever view shows it. A view that lacks what a question
/// needs is covered by a plain box, so that nobody is asked without seeing it.
class QuestionFace {
public:
    /// Of a view that stands in for a missing layout.
    static constexpr Vec2 PlainSize{560, 320};

    enum class Answer {
        Yes,
        No,
        Closed,
        Other  ///< a button of the layout that has no part in questions
    };
    QuestionFace() = default;
    QuestionFace(const QuestionFace&) = delete;
    void Build(LayoutView& view, std::function<void(Answer)> answered,
               std::string_view messageId = "Text_Message");

    /// An empty caption leaves that of the layout.
    void Ask(const std::string& title, const std::string& message, const std::string& yes,
             const std::string& no);
    void Tell(const std::string& title, const std::string& message, const std::string& ok);

private:
    void BuildPlain(UiRect& root);
    void Show(const std::string& title, const std::string& message, bool question);

    std::function<void(Answer)> answered_;
    MessageLayout parts_;
};

}  // namespace ZoMobile
