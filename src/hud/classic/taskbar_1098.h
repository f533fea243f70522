#pragma once

#include "hud/taskbar/bottom_hud.h"
#include "ui/layout/layout_view.h"
#include "ui/taskbar.h"

namespace ZoMobile {

/// The taskbar of the classic profile.
class ZoTaskbar1098 final : public ZoTaskbar {
public:
    void OnCreated() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void Bind(TarrowOnlineSession&) override {}
    void ApplyScale();
    static void Click(const std::string& id);

    Ref<Canvas> canvas_;
    Ref<UiRect> root_;
    std::unique_ptr<LayoutView> view_;
    BottomHud bottomHud_;
    float appliedWidth_ = -1;
};

/// The buttons that this profile has beside the state bar.
class ZoHpMenu1098 final : public Component {
public:
    static void Attach(UiRect& statePanel, float scale);

private:
    static void Click(const std::string& id);

    std::unique_ptr<LayoutView> view_;
};

}  // namespace ZoMobile
