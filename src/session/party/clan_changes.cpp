/*
 * Applies news about clans to the own character and to the players in view. Each handler checks
 * its message and gives ChangeClan a function that alters a ClanLook and returns whether it
 * changed anything. ChangeClan finds whom the id means, and raises the event for that character
 * only after a change. For the own character it also lets go of the data kept about the former
 * clan.
 */
#include "base/text.h"
#include "session/nearby/nearby.h"
#include "session/party/clan.h"
#include "session/party/clan_sub.h"
#include "session/self/self.h"
#include "session/session.h"

// Who joins and leaves a clan, and what others see of it.

namespace ZoMobile {

namespace {

bool IsGrade(std::uint8_t grade) { return grade >= 1 && grade <= 5; }

/// Two capes are worn without a clan too.
bool IsFreeCape(std::int16_t cape) { return cape == 97 || cape == 98; }

// Returns false without a clan, so that repeated news is not announced again. Cape 97 or 98 stays
// on with its colours; any other becomes -1 and loses them.
bool LeaveClan(ClanLook& look) {
    if (look.ClanId == 0) return false;
    look.ClanId = 0;
    look.ClanName.clear();
    look.ClanGrade = look.ClanFame = look.ClanRanking = look.ClanFlag = 0;
    look.ClanMarkVersion = 0;
    if (!IsFreeCape(look.CapeId)) {
        look.CapeId = -1;
        look.CapeRed = look.CapeGreen = look.CapeBlue = 0;
    }
    return true;
}

}  // namespace

void ClanFamily::ChangeClan(std::uint16_t userId, const std::function<bool(ClanLook&)>& change) {
    SelfFamily& self = link_.Session().Self();
    NearbyFamily& nearby = link_.Session().Nearby();
    if (self.HasSelfInfo() && userId == self.OwnUserId()) {
        if (!change(self.SelfInfo())) return;
        // Comes before the event, so that listeners who look at the roster no longer find that of
        // the former clan.
        ResetClanDataIfChanged(self.SelfInfo().ClanId);
        self.OnSelfInfoReceived(self.SelfInfo());
    } else if (PlayerSpawnInfo* player = nearby.FindPlayer(userId)) {
        // Somebody out of view is passed over, and a change is announced as if the player had just
        // appeared.
        if (change(*player)) nearby.OnPlayerSpawned(*player);
    }
}

void ClanFamily::HandleJoined(ByteSpan payload) {
    constexpr std::size_t LongestTold = 48, NameAt = 20;
    if (payload.size() < NameAt + 2 || payload[1] != 1) return;
    std::size_t length = ReadAt<std::uint16_t>(payload, 18);
    // The grade follows the name, and one more byte must be there: a name of 10 letters puts the
    // grade at 30 and needs 32 bytes.
    if (length > LongestTold || payload.size() < NameAt + length + 2) return;
    std::uint8_t grade = payload[NameAt + length];
    if (!IsGrade(grade)) return;
    ChangeClan(ReadAt<std::uint16_t>(payload, 2), [&](ClanLook& look) {
        look.ClanId = ReadAt<std::uint16_t>(payload, 4);
        look.ClanName = TextFromLatin(AsText(payload.subspan(NameAt, length)));
        look.ClanGrade = grade;
        look.CapeId = ReadAt<std::int16_t>(payload, 10);
        look.CapeRed = payload[12];
        look.CapeGreen = payload[13];
        look.CapeBlue = payload[14];
        // Counts as a change even when nothing differs, so the character is announced each time.
        return true;
    });
}

void ClanFamily::HandleLeft(ByteSpan payload) {
    if (payload.size() < 7 || payload[1] != 1) return;
    // Removed takes effect only with a 0 at byte 4; for Left that number does not matter.
    if (payload[0] == ClanSub::Removed && ReadAt<std::uint16_t>(payload, 4) != 0) return;
    ChangeClan(ReadAt<std::uint16_t>(payload, 2), LeaveClan);
}

void ClanFamily::HandleGrades(ByteSpan payload) {
    // Each entry takes four bytes, the last of them skipped below: three entries need 14 bytes in
    // all.
    if (payload.size() < 2 || payload.size() < 2u + 4u * payload[1]) return;
    ByteReader in(payload.subspan(2));
    // The ids are collected first, because ChangeClan raises events, and a listener could alter
    // the list of players while it is walked through. ChangeClan looks each id up again, so one
    // that has gone meanwhile does no harm.
    std::vector<std::uint16_t> users = {link_.Session().Self().OwnUserId()};
    for (const auto& [id, player] : link_.Session().Nearby().NearbyPlayers()) users.push_back(id);
    for (int left = payload[1]; left > 0; --left) {
        std::uint16_t clan = in.U16();
        std::uint8_t grade = in.U8();
        in.Skip(1);
        if (!IsGrade(grade)) continue;
        for (std::uint16_t user : users)
            ChangeClan(user, [&](ClanLook& look) {
                // Only members of this clan with another grade change, so the others cause no
                // event.
                if (look.ClanId != clan || look.ClanGrade == grade) return false;
                look.ClanGrade = grade;
                return true;
            });
    }
}

}  // namespace ZoMobile
