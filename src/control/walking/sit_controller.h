#pragma once

#include "character/worn/weapon_mount.h"
#include "core/session_follower.h"

namespace ZoMobile {

class ZoCleanCharacterRig;

/// Lets the own character sit down to rest, and get up again when the user wants to go on. It stands on that
/// character.
class PlayerSitController final : public SessionFollower, public Sitter {
public:
    // For the current client's character.
    static void Toggle();
    /// It sits behind its stall until that is closed.
    static void SetMerchantPose(bool on);

    /// Before it strikes or casts.
    static void CancelIfSitting(SceneObject& actor);
    /// Whether it gets up by itself when the user wants to walk. Stored.
    static bool StandOnMove();
    static void SetStandOnMove(bool stand);

    bool IsSitting() const override { return sitting_; }
    bool IsMerchantPose() const { return merchant_; }

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override { Stand(false); }

private:
    void Bind(TarrowOnlineSession& session) override;
    void SwitchPose();
    void Sit();
    void Stand(bool withMotion);
    void PlayRestPose();
    void TellServer();
    bool WantsToWalk() const;
    ZoCleanCharacterRig* Rig() const;

    bool sitting_ = false, merchant_ = false, hovering_ = false;
    Ref<TarrowOnlineSession> session_;  ///< that was told last
    bool untold_ = false;               ///< the server does not know how it sits or stands
    float since_ = 0;
};

}  // namespace ZoMobile
