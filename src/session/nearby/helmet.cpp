/*
 * Keeps the flags that hide helmet and costume, for the own character and in the records of
 * players in view.
 */
#include "session/nearby/helmet.h"

#include "session/nearby/nearby.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

bool HelmetFamily::RequestHelmet(bool hideHelmet, bool hideTavisk) {
    if (!link_.MayPlay()) return false;
    // Stored before sending and kept even if the send fails; a later message for the own id
    // overwrites them.
    hideHelmet_ = hideHelmet;
    hideTavisk_ = hideTavisk;
    return link_.Send(WizHelmet, hideHelmet, hideTavisk);
}

void HelmetFamily::HandleHelmet(ByteSpan payload) {
    if (payload.size() < 6) return;
    const bool helmet = payload[0] != 0, costume = payload[1] != 0;
    const auto userId = ReadAt<std::uint16_t>(payload, 2);
    if (userId == link_.Session().Self().OwnUserId()) {
        hideHelmet_ = helmet;
        hideTavisk_ = costume;
    }
    // The record is announced again when the player changes an item.
    if (PlayerSpawnInfo* player = link_.Session().Nearby().FindPlayer(userId)) {
        player->HideHelmet = helmet;
        player->HideTavisk = costume;
    }
    // Raised after the records are updated, and also for players without one.
    OnHelmetChanged(userId, helmet, costume);
}

}  // namespace ZoMobile
