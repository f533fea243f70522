#pragma once

#include "core/session_follower.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

/// In the arena of the border defence war: both scores, who carries the flag, and the clocks.
class ZoBorderScorePanel final : public SessionFollower {
public:
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build();

    std::unique_ptr<LayoutView> view_;
    int shownAltar_ = -1, shownMatch_ = -1;
    bool tried_ = false, changed_ = true;
};

}  // namespace ZoMobile
