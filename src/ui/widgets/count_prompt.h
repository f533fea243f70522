#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "engine/canvas/elements.h"

namespace ZoMobile {

class LayoutView;

/// Asks for one number or a short code. It checks nothing and stays open at "OK": its owner reads it, and
/// hides it once the value will do.
///
///   prompt_ = std::make_unique<ZoClientCountPrompt>(view.Root(), 1, [this] {
///       if (auto count = prompt_->Number()) { prompt_->Hide(); Buy(*count); }
///   });
///   prompt_->Ask("Adet", "1");
class ZoClientCountPrompt {
public:
    /// Hidden, in the middle of its parent. Throws DataError when its layout or texture is missing.
    ZoClientCountPrompt(Parent parent, float scale, std::function<void()> confirm);
    /// The same on the current client's canvas, over the windows. Throws also where there is no canvas.
    static std::unique_ptr<ZoClientCountPrompt> OnCanvas(std::function<void()> confirm, int above = 6);
    ~ZoClientCountPrompt();

    /// Shows it in front, for so many characters at most; 0 for any number of them.
    void Ask(const std::string& title, const std::string& text = "", int limit = 0);
    /// For digits that are nobody else's business: they leave the field when it closes.
    void AskSecret(const std::string& title, int limit, bool masked = true);
    void Hide();
    bool Visible() const;
    /// What was typed, if that is a whole number from 0 to `most`.
    std::optional<std::uint64_t> Number(std::uint64_t most = INT64_MAX) const;

    UiRect& Root() const;
    InputField& Input() const { return *input_; }
    Label& Title() const { return *title_; }

private:
    struct Forgetting;
    void Show(const std::string& title, const std::string& text, const InputField::Settings& settings,
              bool secret);

    std::unique_ptr<LayoutView> view_;
    Ref<InputField> input_;
    Ref<Label> title_;
};

}  // namespace ZoMobile
