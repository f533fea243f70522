#pragma once

#include "core/session_follower.h"
#include "session/events/schedule.h"
#include "ui/widgets/changing_spot.h"
#include "windows/events/event_parts.h"

namespace ZoMobile {

struct BorderDefenceState;

/// While players can register for the border defence war: the time left, each nation's share, the rewards,
/// and the button that joins or cancels.
class ZoBorderDefenceWindow : public SessionFollower {
public:
    ZoBorderDefenceWindow();
    void OnFrame() override;

protected:
    virtual bool IsTolvenn() const { return false; }

private:
    struct RewardRow {
        std::uint32_t item = 0;  ///< 0 for a total or a message
        std::string name;
        std::uint32_t count = 0;
    };

    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override { frame_.Hide(); }
    const BorderDefenceState& State() const;
    std::uint16_t RewardId() const { return IsTolvenn() ? 11 : 9; }
    void Refresh();
    void AskForRewards();
    std::vector<RewardRow> RowsFor(bool winner) const;

    void Build(UiRect& panel);
    /// The y below it.
    float Section(UiRect& panel, const char* title, Color color, const std::vector<RewardRow>& rows,
                  float y) const;
    Place At(float x, float y, float width, float height) const;
    Image& Piece(UiRect& panel, const std::string& art, float y, float height) const;
    Label& Write(Parent parent, std::string text, const Place& place, float size, Color color,
                 bool fits = false) const;

    WindowFrame frame_;
    Ref<Label> timer_, dorvakShare_, aurenthShare_, caption_;
    Ref<Button> join_;
    ChangingSpot joinSpot_;
    std::optional<EventRewardInfo> rewards_;
    std::string lastMessage_;
    bool expanded_ = true, stale_ = true;
    int shownSeconds_ = -1;
    float scale_ = 1, nextRewardRequest_ = 0;
};

/// The same for the bridges of Tolvenn.
class ZoTolvennWindow final : public ZoBorderDefenceWindow {
    bool IsTolvenn() const override { return true; }
};

}  // namespace ZoMobile
