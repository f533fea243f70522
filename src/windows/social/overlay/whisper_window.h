#pragma once

#include <functional>

#include "engine/canvas/elements.h"
#include "windows/social/overlay/conversation.h"
#include "windows/social/overlay/whisper_art.h"

namespace ZoMobile {

/// The classic private window: one conversation in bubbles, and a line to type in. It stays on the screen,
/// and above the keyboard.
class WhisperWindow {
public:
    struct Buttons {
        std::function<void()> send, minimise, close;
    };
    WhisperWindow(Canvas& canvas, float scale, Buttons buttons);
    ~WhisperWindow();

    bool Shown() const { return panel_ && panel_->Owner().Active(); }
    void Show();
    void Hide();
    void Draw(const Conversation& conversation);
    InputField& Composer() const { return *composer_; }
    /// Once a frame while it is shown.
    void Tick(bool modalShown);

private:
    Place At(float x, float y, float width, float height) const;
    Place At(const ZoUif::Node* node, ZoUif::Area fallback) const;
    void BuildHeader(const ZoUif::Node& layout, const Buttons& buttons);
    void BuildTranscript(const ZoUif::Node& layout);
    void BuildComposer(const std::function<void()>& send);
    float AddBubble(const Conversation::ChatLine& line, float y);
    void ShowTopBar(bool active);
    void Fit();

    float scale_;
    Ref<UiRect> panel_, bubbles_;
    Ref<Image> topBarOn_, topBarNormal_, rankSymbol_;
    WhisperArt::Frames onFrames_, normalFrames_;
    Ref<Sprite> incoming_, outgoing_;
    Ref<Label> title_;
    Ref<ScrollView> scroll_;
    Ref<InputField> composer_;
    float lift_ = 0;
};

}  // namespace ZoMobile
