#pragma once

#include <unordered_map>

#include "windows/social/hub/list.h"
#include "windows/social/hub/screen/panel.h"

namespace ZoMobile {

/// The global chat. It follows the newest line, or counts those that come while older ones are read.
class HubGlobalTab {
public:
    HubGlobalTab(HubPanel& panel, UiRect& page);

    void Refresh(const SocialHubStore& store);
    void Tick();
    void ToNewest();

private:
    SocialHubList::Binder MakeRow(UiRect& row);
    float Measure(int index);
    std::string LineText(const SocialHubLine& line) const;

    HubPanel& panel_;
    SocialHubList list_;
    Ref<Label> measure_, hint_, jumpLabel_;

    // What the heights were measured for.
    const SocialHubStore* store_ = nullptr;
    std::uint32_t epoch_ = 0;
    float width_ = 0;
    std::unordered_map<std::uint32_t, float> heights_;

    int revision_ = -1, below_ = 0, jumpShown_ = -1;
    std::uint32_t newest_ = 0;
};

}  // namespace ZoMobile
