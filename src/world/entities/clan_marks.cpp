/*
 * Dresses an actor in the cape and armband of its clan, and passes the clan's mark from the store
 * to nameplate and cape.
 */
#include "world/entities/clan_marks.h"

#include "character/worn/adornments.h"
#include "session/nearby/player_records.h"
#include "world/entities/nameplate.h"

namespace ZoMobile {

void WearClan(SceneObject& actor, const ClanLook& clan, std::uint8_t race) {
    ZoCapeAppearance::Apply(actor, clan.CapeId, clan.CapeRed, clan.CapeGreen, clan.CapeBlue, race);
    ZoClanArmbandAppearance::Apply(actor, clan.ClanId, clan.ClanGrade, race, clan.ClanFlag, clan.ClanRanking);
}

void ShowClanMark(SceneObject& actor, TarrowOnlineSession& session, const ClanLook& clan) {
    ZoClanMarkStore::RequestIfNeeded(session, clan.ClanId, clan.ClanMarkVersion);
    const Ref<Sprite> mark = ZoClanMarkStore::Resolve(clan.ClanId, clan.ClanMarkVersion);
    if (auto* plate = actor.Get<ZoNameplate>()) plate->SetClanMark(mark);
    // The cape takes a picture only for a version other than 0, while the nameplate gets whatever
    // the store returned.
    ZoCapeAppearance::ApplyClanMark(actor, mark && clan.ClanMarkVersion ? mark->Picture() : nullptr);
}

}  // namespace ZoMobile
