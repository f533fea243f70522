/*
 * Decides whether a request may go out now, and passes packets and pumping on to the game
 * connection if there is one.
 */
#include "session/session_link.h"

#include "net/connection.h"
#include "session/session.h"

namespace ZoMobile {

SessionLink::~SessionLink() = default;

bool SessionLink::MayPlay(Allow allow) const {
    return game_ && game_->Connected() &&
           (Has(allow, Allow::AnyStage) || session_.Stage() == SessionStage::InWorld) &&
           (Has(allow, Allow::Suspended) || !game_->GameplaySuspended());
}

// True tells only that a connection object exists, not that the packet has left.
bool SessionLink::SendPayload(std::uint8_t opcode, const ZoByteBuffer& payload) const {
    if (game_) game_->SendRaw(opcode, payload);
    return game_ != nullptr;
}

void SessionLink::PumpGame() const {
    // A handler may replace the connection that is just being pumped.
    if (auto game = game_) game->Pump();
}

}  // namespace ZoMobile
