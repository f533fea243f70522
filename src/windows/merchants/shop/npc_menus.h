#pragma once

#include "core/session_follower.h"

namespace ZoMobile {

/// What innkeepers, traders and smiths offer when they are spoken to, and what came of it.
class ZoNpcMenus final : public SessionFollower {
private:
    void Bind(TarrowOnlineSession& session) override;
    /// A choice that does nothing once its session is gone.
    std::function<void()> Choice(std::function<void()> action);
    void ShowInn(std::uint16_t npc);
    void ShowTrade(std::uint16_t npc, bool smith);
    void RepairAll();
    void AskClanName();
    void FoundClan(std::string_view typed);
    void ClanResult(std::uint8_t operation, std::uint8_t code);

    int clansAsked_ = 0;  ///< to be founded, without an answer yet
};

}  // namespace ZoMobile
