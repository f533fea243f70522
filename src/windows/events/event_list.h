#pragma once

#include "ui/window.h"

namespace ZoMobile {

/// When the server's events begin, under its clock. An hourglass beside the state bar opens it.
class ZoEventListWindow final : public ZoWindow {
public:
    ZoEventListWindow();

    void Toggle();
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Build(LayoutView& view) override;
    void OnOpened() override;
    void Refresh();
    void ShowNews(bool on);
    void Fit(UiRect& root, Vec2 room) const;
    void PlaceIcon();

    Ref<UiRect> icon_;
    std::vector<LayoutPart> rows_;
    int page_ = 1, shownSecond_ = -2;
    bool news_ = false;
};

}  // namespace ZoMobile
