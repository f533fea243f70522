#pragma once

#include "core/session_follower.h"
#include "windows/events/event_parts.h"

namespace ZoMobile {

class CollectionRaceFamily;
class ZoDropSearchWindow;

/// A small panel that follows a collection race: its clock, targets and rewards.
class ZoCollectionRaceWindow final : public SessionFollower {
public:
    ZoCollectionRaceWindow();
    void OnFrame() override;

private:
    struct Cell {
        LayoutPart part;
        GroupIcon icon{part};
        MarkedText progress{part, "txt_needs_first"};
    };

    void Bind(TarrowOnlineSession& session) override;
    /// Null unless there is a race to show.
    CollectionRaceFamily* Race() const;
    void Build(LayoutView& view);
    void Refresh();
    /// How many there are.
    int ShowTargets(const CollectionRaceFamily& family);
    /// How many rows they reach down.
    int ShowRewards(const CollectionRaceFamily& family);
    void ExplainTarget(int slot);
    void ExplainReward(int slot);
    void SetWindow(bool hidden, std::optional<bool> minimized);
    void Layout();
    void DragBy(Vec2 moved);

    WindowFrame frame_;
    LayoutView* view_ = nullptr;
    std::vector<Cell> targets_, rewards_;
    Ref<UiRect> reopen_, items_;
    Ref<ZoDropSearchWindow> preview_;
    Vec2 itemsOrigin_{0};
    Vec2 normalized_{0};         ///< in the room that it can move in, from the upper left
    Vec2 corner_{0}, free_{0};   ///< of that room, and its size
    std::optional<Vec2> place_;  ///< of its corner, as written last
    float nextRefresh_ = 0;
    bool buildFailed_ = false;
};

}  // namespace ZoMobile
