#pragma once

#include <functional>
#include <string>

#include "engine/canvas/elements.h"

namespace ZoMobile {

struct OverlayQuestion {
    std::string heading, message;
    std::function<void()> confirm{};  ///< none for a box that only tells something
    std::function<void()> cancel{};
    bool duelFields = false;
    float height = 220;
};

/// The one modal of the social overlay. It is made when it is first needed, and what is new takes the place
/// of what was shown.
class OverlayDialogs {
public:
    explicit OverlayDialogs(Canvas& canvas) : canvas_(&canvas) {}
    ~OverlayDialogs();

    /// In the classic message box where that will do.
    void Ask(OverlayQuestion question);
    bool ModalShown() const { return modal_ && modal_->Owner().Active(); }
    /// What stands in the two fields of a duel's offer.
    std::string Bet() const { return bet_ ? bet_->Text() : ""; }
    std::string Kills() const { return kills_ ? kills_->Text() : ""; }

private:
    void BuildModal();
    void Answer(std::function<void()> chosen);

    Ref<Canvas> canvas_;
    Ref<UiRect> modal_;
    Ref<Label> title_, body_;
    Ref<ScrollView> scroll_;
    Ref<InputField> bet_, kills_;
    Ref<Button> confirm_, cancel_;
};

}  // namespace ZoMobile
