#pragma once

#include "windows/social/hub/list.h"
#include "windows/social/hub/screen/panel.h"

namespace ZoMobile {

/// The directory of players, with its search and filters. Pages are asked for as their rows come into view.
class HubPlayersTab {
public:
    HubPlayersTab(HubPanel& panel, UiRect& page);

    void Enter();
    void Refresh();
    void Tick();

private:
    SocialHubList::Binder MakeRow(UiRect& row);
    void BuildSearch(UiRect& page);
    void BuildFilters(UiRect& page);
    void ApplyFilterLook();
    void Query();

    HubPanel& panel_;
    SocialHubList list_;
    Ref<InputField> search_;
    Ref<Label> count_, hint_;
    std::array<Ref<Button>, 3> filters_;

    std::uint8_t filter_ = 0;
    double searchAt_ = 0;  ///< 0 while no search waits for the typing to end
    double refreshAt_ = 0;
    const void* shownRoster_ = nullptr;
    int revision_ = -1, generation_ = -1;
};

}  // namespace ZoMobile
