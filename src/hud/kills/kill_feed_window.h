#pragma once

#include "engine/canvas/elements.h"

namespace ZoMobile {

/// The panel that sets the kill feed, and the bar that stands in for it while the feed is dragged.
class ZoKillFeedSettingsWindow final : public Component {
public:
    /// That of the current client.
    static void Open();

    void OnFrame() override;
    void OnPause(bool paused) override;
    void OnDisabled() override { FinishEditing(false); }
    void OnDestroyed() override;

private:
    void Build(Canvas& canvas);
    Label& AddStepper(float y, const char* title, std::function<void(float sign)> step);
    void Refresh();
    void BeginEditing();
    void FinishEditing(bool reopen);
    void Close();

    Ref<Image> panel_, editBar_;
    Ref<Label> enabled_, glow_, scale_, duration_, position_;
    bool ownsEditing_ = false;
};

}  // namespace ZoMobile
