/*
 * Compares the selected zone of the active session with the last one marked as done, and forgets
 * that mark when the session's Id changes.
 */
#include "world/atmosphere/followed_zone.h"

#include <utility>

#include "core/game_session.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

int FollowedZone::Now() {
    const auto& session = GameSession::Current().ActiveSession();
    return session ? session->Zones().SelectedZone() : NoSession;
}

std::optional<int> FollowedZone::Due() {
    const std::uint64_t session = GameSession::Current().ActiveSession().Id();
    if (std::exchange(session_, session) != session) Forget();
    const int zone = Now();
    // Stays due at each call until Done is told the zone. NoSession is reported like a zone.
    return zone_ == zone ? std::nullopt : std::optional(zone);
}

}  // namespace ZoMobile
