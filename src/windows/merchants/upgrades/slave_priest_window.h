#pragma once

#include "core/session_follower.h"
#include "ui/window_frame.h"

namespace ZoMobile {

/// The apprentice priest that the server lends: a bar to call and dismiss it, and what it shall do.
class ZoSlavePriestWindow final : public SessionFollower {
public:
    ZoSlavePriestWindow();
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void BuildBar(LayoutView& view);
    void BuildSettings(LayoutView& view);
    void ShowSettings();
    void BindRate(SceneObject& control);
    void Bar(bool open);
    bool Request(bool start);
    void Command(bool start);
    void Switch(bool& flag, bool on);
    void SetPercent(int percent);
    void Save();
    void Refresh();

    WindowFrame bar_, settings_;
    Ref<Slider> rate_;
    int percent_;
    bool hpBuff_, acBuff_, heal_;
    bool running_ = false;  ///< as far as this window knows
    float nextBarRetry_ = 0;
};

}  // namespace ZoMobile
