#pragma once

#include "core/session_follower.h"
#include "windows/events/event_parts.h"

namespace ZoMobile {

/// A tournament's score board, and the banner that builds up at its end.
class ZoTournamentScoreWindow final : public SessionFollower {
public:
    ZoTournamentScoreWindow();
    void OnFrame() override;

private:
    void Bind(TarrowOnlineSession& session) override;
    void Score(int red, int blue, std::uint32_t seconds, int monument);
    void Victory(int type);
    void TickVictory();

    WindowFrame score_, victory_;
    std::vector<Ref<UiGroup>> steps_;
    std::size_t stepIndex_ = 0;
    int victoryType_ = 0;
    float stepAt_ = -1, fadeAt_ = -1;
    float scoreTop_ = 0;  ///< below the target's bar, if there is one
};

}  // namespace ZoMobile
