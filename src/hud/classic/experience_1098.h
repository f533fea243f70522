#pragma once

#include "engine/scene/component.h"
#include "hud/state/sliding_fill.h"
#include "ui/layout/layout_view.h"

namespace ZoMobile {

class TarrowOnlineSession;

/// Name, level and experience, which the classic profile shows in the state bar. It stands on that bar's
/// panel.
class Experience1098 final : public Component {
public:
    void Bind(const LayoutPart& bar, TarrowOnlineSession& session);
    void OnFrame() override;

private:
    void Show(std::int64_t now, std::int64_t most, int level);

    LayoutPart bar_;
    Ref<TarrowOnlineSession> session_;
    SlidingFill percents_, withinPercent_;
};

}  // namespace ZoMobile
