#pragma once

#include "windows/social/hub/screen/panel.h"

namespace ZoMobile {

/// The line that is typed, for the global chat or the open thread. Every key goes into the draft of the place
/// that it was typed for, so no change of tab, thread, zone or account can lose it or carry it elsewhere.
class HubComposer {
public:
    static constexpr float Height = 100;

    HubComposer(HubPanel& panel, UiRect& parent);

    /// Takes up the draft of what the panel shows; false, and hidden, where nothing can be typed.
    bool Follow();
    void Blur() { input_->StopEditing(); }
    void Tick();
    /// A refused text comes back, unless something new has been typed.
    void TakeBack(std::string& draft, const std::string& text);
    void TakeBackGlobal(const std::string& text) { TakeBack(globalDraft_, text); }

private:
    void Submit();

    HubPanel& panel_;
    Ref<UiRect> root_;
    Ref<InputField> input_;
    Ref<Button> send_;
    std::string globalDraft_;
    SocialHubStore::Thread thread_;
    std::string* draft_ = nullptr;  ///< the global one, or that of the thread
    int sendState_ = -1;
};

}  // namespace ZoMobile
