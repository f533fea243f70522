#pragma once

#include <memory>

#include "core/session_follower.h"

namespace ZoMobile {

class LocalPlayer;
class TargetSelector;
struct IDamageable;
enum class PlayerMerchantState : std::uint8_t;

/// All of players' stalls for one client: shows the windows that the session's state asks for, and keeps a
/// vendor behind the counter.
class ZoPlayerMerchantUI final : public SessionFollower {
public:
    /// What the vendor button does now.
    void Toggle();
    /// Asks for the current client's market list; it opens when that has come.
    static bool OpenMarketList();

    ZoPlayerMerchantUI();
    ~ZoPlayerMerchantUI() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    struct Parts;
    void Bind(TarrowOnlineSession& session) override;
    void Unbind() override;
    void ModeChanged(PlayerMerchantState mode);
    void RefreshAll();
    void FollowSelector();
    void TargetTapped(IDamageable* target);
    void LockMovement(bool locked);
    void GuardMovement();

    std::unique_ptr<Parts> parts_;
    PlayerMerchantState lastMode_{};
    Ref<TargetSelector> selector_;
    Ref<LocalPlayer> locked_;
};

}  // namespace ZoMobile
