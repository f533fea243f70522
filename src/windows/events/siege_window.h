#pragma once

#include "core/session_follower.h"
#include "session/events/siege.h"
#include "windows/events/event_parts.h"

namespace ZoMobile {

/// In the castle's zone while it is fought for: a button, the clocks and the owner, and the clans' ranking.
class ZoCswWindow final : public SessionFollower {
public:
    ZoCswWindow();
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    bool Active() const;
    bool BuildUi();
    void Refresh();
    void ShowWindow(bool on);
    void Fill();

    // The ranking (siege_ranking.cpp).
    void ToggleRank();
    void RequestRank();
    void BuildRank(LayoutView& view);
    void FillRows();
    Place At(float x, float y, float width, float height) const;
    Label& Write(Parent parent, std::string text, const Place& place, float size, Color color,
                 Vec2 align = Corner::Center) const;

    WindowFrame button_, situation_, ranking_;
    Ref<ScrollView> list_;
    Ref<Label> emptyText_;
    float scale_ = 1, nextTick_ = 0, nextRank_ = 0;
    bool built_ = false, buildFailed_ = false, rankOpen_ = false, rowsDirty_ = false;
    CswPhase shownPhase_ = CswPhase::Closed;
};

}  // namespace ZoMobile
