#pragma once

#include "core/session_follower.h"
#include "ui/window_frame.h"

namespace ZoMobile {

/// While the character sits: for how long, and what that has taught it.
class ZoTrainingWindow final : public SessionFollower {
public:
    ZoTrainingWindow();
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession&) override {}
    void Build(LayoutView& view);
    bool Wanted() const;
    void Show();

    WindowFrame frame_;
    bool failed_ = false;
    float sitStartedAt_ = 0;
    std::int64_t lastSecond_ = -1, lastExp_ = -1;
};

}  // namespace ZoMobile
