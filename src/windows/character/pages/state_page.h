#pragma once

#include <memory>

#include "windows/character/pages/perk_page.h"
#include "windows/character/pages/stat_points.h"

namespace ZoMobile {

/// The character sheet, with the popup for stat points and the perks that lie over it.
class StatePage {
public:
    /// Null when a layout is missing or broken. `session` is its window's, whichever that is at the time.
    static std::unique_ptr<StatePage> Make(UiRect& panel, const Ref<TarrowOnlineSession>& session);
    StatePage(const ZoUif::Node& layout, UiRect& panel, const Ref<TarrowOnlineSession>& session);

    UiRect& Root() const { return view_.Root(); }
    bool Shown() const { return view_.Object()->ActiveInHierarchy(); }
    void Refresh();
    void StatsChanged();
    void CloseStatPopup() { points_.ClosePopup(); }
    void Tick();

private:
    void AddQuickPanel(UiRect& panel);

    const Ref<TarrowOnlineSession>& session_;
    LayoutView view_;
    StatPoints points_;
    PerkPage perks_;
};

}  // namespace ZoMobile
