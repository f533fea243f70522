#pragma once

#include <functional>
#include <string>

#include "ui/widgets/question_face.h"
#include "ui/window_frame.h"

namespace ZoMobile {

/// The common question and information box of the current client. A new text takes the place of the one that
/// is shown, whose handlers never run. Without a HUD nothing is shown and nothing runs.
class ZoRebirthWindow final : public Component {
public:
    using Handler = std::function<void()>;
    static void Ask(const std::string& title, const std::string& message, const std::string& yes,
                    const std::string& no, Handler onYes, Handler onNo = nullptr);
    static void Info(const std::string& text);

    /// The back key closes the box, unless this has closed the window of the rebirth first.
    std::function<bool()> CloseRebirth;

    ZoRebirthWindow();
    void OnFrame() override;

private:
    QuestionFace face_;
    WindowFrame box_;
    Handler yes_, no_;
};

/// Confirms what is asked of an NPC. Every button but "yes" says no. Without a HUD nothing runs.
class ZoNpcMenusConfirm {
public:
    static void Ask(const std::string& text, std::function<void()> yes, std::function<void()> no = nullptr);
};

}  // namespace ZoMobile
