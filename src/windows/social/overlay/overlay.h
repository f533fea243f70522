#pragma once

#include <memory>

#include "core/session_follower.h"
#include "windows/social/overlay/dialogs.h"

namespace ZoMobile {

class Conversations;
struct DeclinedInvitations;
class PlayerMenu;

/// The parts of ZoSocialWindow, as they know each other.
struct SocialOverlay {
    SocialOverlay(SessionFollower& owner, Canvas& canvas);
    ~SocialOverlay();

    /// Null while there is none.
    TarrowOnlineSession* Session() const { return Owner.Session().Get(); }

    SessionFollower& Owner;
    Ref<Canvas> Surface;
    OverlayDialogs Dialogs;
    const std::shared_ptr<DeclinedInvitations> Declined;  ///< a question may outlive the overlay
    std::unique_ptr<PlayerMenu> Menu;
    std::unique_ptr<Conversations> Private;
};

}  // namespace ZoMobile
