/*
 * Connects nameplates with the session through three resolver functions. Each one asks for the
 * active session anew on every call, so none of them holds on to a session that has been replaced.
 */
#include "world/entities/plate_sources.h"

#include "core/game_session.h"
#include "session/nearby/tags.h"
#include "session/self/achievements.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "world/entities/nameplate.h"

namespace ZoMobile {

// Empty without a session, in the zones below, or for a title that the session does not list.
static std::string ResolveTitleName(std::uint16_t titleId) {
    const auto& session = GameSession::Current().ActiveSession();
    if (!session) return {};
    // In these zones nobody is known by a title.
    if (const int zone = session->Zones().SelectedZone(); zone == 31 || zone == 35 || zone == 85) return {};
    const auto& titles = session->Achievements().AchieveTitles;
    const auto title = titles.find(titleId);
    return title == titles.end() ? std::string() : title->second.Name;
}

static std::optional<ZoNameplate::Tag> ResolveTag(std::uint16_t userId) {
    const auto& session = GameSession::Current().ActiveSession();
    const PlayerTag* tag = session ? session->Tags().TryGetPlayerTag(userId) : nullptr;
    // Covers both a missing session and a player without a tag.
    if (!tag) return {};
    return ZoNameplate::Tag{tag->Text, tag->Color};
}

static std::string ResolveMilitaryRank(std::uint16_t userId) {
    const auto& session = GameSession::Current().ActiveSession();
    return session ? session->Tags().MilitaryRankOf(userId) : std::string();
}

void InstallPlateSources() {
    // Each resolver is checked by itself, so one that was set elsewhere does not keep the others
    // from being filled in.
    if (!ZoNameplate::TitleResolver) ZoNameplate::TitleResolver = ResolveTitleName;
    if (!ZoNameplate::TagResolver) ZoNameplate::TagResolver = ResolveTag;
    if (!ZoNameplate::MilitaryRankResolver) ZoNameplate::MilitaryRankResolver = ResolveMilitaryRank;
}

}  // namespace ZoMobile
