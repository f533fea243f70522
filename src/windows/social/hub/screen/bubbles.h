#pragma once

#include "windows/social/hub/list.h"
#include "windows/social/hub/store.h"

namespace ZoMobile {

/// The lines of the open thread: the partner's at the left, the own at the right, failures between them.
class HubBubbles {
public:
    explicit HubBubbles(UiRect& page);

    /// None hides it. Measures only when the thread or the width has changed.
    void Show(const SocialHubStore::Thread& thread);
    void Tick();

private:
    SocialHubList::Binder MakeRow(UiRect& row);
    Vec2 Measure(const SocialPmLine& line) const;

    SocialHubList list_;
    Ref<Label> measure_;
    SocialHubStore::Thread thread_;
    std::vector<Vec2> sizes_;
    float width_ = 0;
    int revision_ = -1;
};

}  // namespace ZoMobile
