/*
 * Looks up titles, tags and military ranks for plates in the session that is active at the moment
 * of the call, and answers with nothing when there is none.
 */
#include "world/entities/plates/plate_sources.h"

#include "core/game_session.h"
#include "session/nearby/tags.h"
#include "session/self/achievements.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/entities/plates/nameplate.h"

namespace ZoMobile {

std::string ResolveTitleName(std::uint16_t titleId) {
    const auto& session = GameSession::Current().ActiveSession();
    if (!session) return {};
    // In these zones nobody is known by a title.
    if (const int zone = session->Zones().SelectedZone(); zone == 31 || zone == 35 || zone == 85) return {};
    const AchieveTitle* title = session->Achievements().FindTitle(titleId);
    // An unknown title gives an empty text, and the plate then shows the name without brackets.
    return title ? title->Name : std::string();
}

std::optional<ZoNameplate::Tag> ResolveTag(std::uint16_t userId) {
    const auto& session = GameSession::Current().ActiveSession();
    // No session and no tag look the same to the caller.
    const PlayerTag* tag = session ? session->Tags().TryGetPlayerTag(userId) : nullptr;
    if (!tag) return {};
    return ZoNameplate::Tag{tag->Text, tag->Color};
}

std::string ResolveMilitaryRank(std::uint16_t userId) {
    const auto& session = GameSession::Current().ActiveSession();
    return session ? session->Tags().MilitaryRankOf(userId) : std::string();
}

}  // namespace ZoMobile
