#include "ui/widgets/message_box.h"

#include <algorithm>
#include <memory>

#include "base/log.h"
#include "core/client_instance.h"
#include "ui/layout/layout_view.h"
#include "ui/ui_canvas.h"

namespace ZoMobile {

namespace {

/// Shrinks a text into its place.
void FitText(Label& label, float largest, int smallest) {
    TextStyle style = label.Style();
    style.size = std::max(style.size, largest);
    style.smallestSize = smallest;
    label.SetStyle(style);
}

/// Stands on an image that dims the screen and keeps touches from what lies behind.
class MessageBox final : public Component {
public:
    /// Throws when its layout is missing.
    static MessageBox& On(Canvas& canvas) {
        auto* known = ZoClientInstance<MessageBox>::Current();
        if (known && known->Owner().Parent() == &canvas.Owner()) return *known;
        // That of another client stays.
        if (known && &known->InWorld() == &canvas.InWorld()) known->Owner().Destroy();
        Image& overlay =
            AddImage(canvas, "ZoUifMessageBox", Place::Fill(), {.color = {0, 0, 0, 0.35f}, .touch = true});
        RaiseAbove(overlay, ZoUiCanvas::Questions);
        auto& box = overlay.Owner().Add<MessageBox>();
        try {
            box.Build();
        } catch (...) {
            overlay.Owner().Destroy();
            throw;
        }
        ZoClientInstance<MessageBox>::Set(&box);
        return box;
    }

    /// Without a second answer it is a message to be confirmed.
    void Ask(const std::string& heading, const std::string& message, const std::string& yesLabel,
             const std::string* noLabel) {
        view_->Text("Text_title", heading);
        view_->Text("Text_Message", message);
        Caption(noLabel ? "btn_yes" : "btn_ok", yesLabel);
        if (noLabel) Caption("btn_no", *noLabel);
        view_->Active("btn_yes", noLabel);
        view_->Active("btn_no", noLabel);
        view_->Active("btn_ok", !noLabel);
        Owner().SetActive(true);
        Owner().SetSiblingIndex(-1);
        Fit();
    }
    ZoUifMessageBox::Handler yes, no;

private:
    void Build() {
        view_ = std::make_unique<LayoutView>("UI/ZO/Quorlen/re_message_box", *this);
        if (auto* message = view_->Get<Label>("Text_Message")) FitText(*message, 10, 9);
        view_->Active("Edit_Common", false);
        view_->Click("btn_yes", [this] { Answer(yes); });
        view_->Click("btn_ok", [this] { Answer(yes); });
        view_->Click("btn_no", [this] { Answer(no); });
        view_->Click("btn_close", [this] { Answer(nullptr); });
    }

    void Answer(ZoUifMessageBox::Handler chosen) {
        Owner().SetActive(false);
        yes = no = nullptr;
        if (chosen) chosen();
    }

    void Caption(std::string_view id, const std::string& caption) {
        SceneObject* button = view_->Element(id);
        if (!button) return;
        for (Label* label : button->AllBelow<Label>(Among::All)) {
            label->SetText(caption);
            FitText(*label, 9, 8);
        }
    }

    /// It never grows, and shrinks only where the screen is too small for it.
    void Fit() {
        constexpr Vec2 Margins(24);
        Vec2 room = glm::max((UiRect::Of(Owner())->Size() - Margins) / view_->Root().Size(), Vec2(0.1f));
        view_->Root().SetScale(std::min({1.0f, room.x, room.y}));
    }

    std::unique_ptr<LayoutView> view_;
};

bool Ask(const std::string& heading, const std::string& message, const std::string& yesLabel,
         const std::string* noLabel, ZoUifMessageBox::Handler onYes, ZoUifMessageBox::Handler onNo) {
    Canvas* canvas = ZoUiCanvas::Find();
    if (!canvas) return false;
    try {
        MessageBox& box = MessageBox::On(*canvas);
        box.yes = std::move(onYes);
        box.no = std::move(onNo);
        box.Ask(heading, message, yesLabel, noLabel);
        return true;
    } catch (const std::exception& error) {
        Log::Warn("ZOMOBILE_MSGBOX_UIF: {}", error.what());
        return false;
    }
}

}  // namespace

bool ZoUifMessageBox::Show(std::string heading, std::string message, std::string yesLabel,
                           std::string noLabel, Handler onYes, Handler onNo) {
    return Ask(heading, message, yesLabel, &noLabel, std::move(onYes), std::move(onNo));
}

bool ZoUifMessageBox::ShowOk(std::string heading, std::string message, std::string okLabel, Handler onOk) {
    return Ask(heading, message, okLabel, nullptr, std::move(onOk), nullptr);
}

}  // namespace ZoMobile
