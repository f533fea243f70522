/*
 * Takes in clan messages and keeps what is known of the character's clan: roster, notice, capacity
 * and online count. HandleClanMembership passes each message first to HandleClanAction, which
 * reports results, and then to the handler for its first byte. The handlers check lengths before
 * they read, change data_ and raise OnClanDataChanged afterwards, so that listeners find the new
 * state. data_ belongs to the clan in clanDataId_ and is emptied when that changes.
 */
#include "session/party/clan.h"

#include <algorithm>

#include "base/text.h"
#include "session/nearby/states.h"
#include "session/party/clan_sub.h"
#include "session/read_message.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

bool ClanFamily::HasClan() const {
    const SelfFamily& self = link_.Session().Self();
    return self.HasSelfInfo() && self.SelfInfo().ClanId != 0;
}

// The new id and the empty data are in place before any event is raised, so a listener cannot see
// the old roster under the new clan. A donation still pending is dropped as unconfirmed, which
// raises OnClanDataChanged once more.
void ClanFamily::ResetClanDataIfChanged(std::uint16_t clanId) {
    if (clanId == clanDataId_) return;
    clanDataId_ = clanId;
    data_ = {};
    DropDonation();
    OnClanDataChanged();
}

// Asks for the mark of any clan, such as that of a player nearby, so the own character needs none.
// The picture comes back through HandleClanMark.
bool ClanFamily::RequestClanMark(std::uint16_t clanId) {
    return clanId != 0 && link_.MayPlay() && link_.Send(WizTarrowsProcess, ClanSub::Mark, clanId);
}

void ClanFamily::HandleClanMembership(ByteSpan payload) {
    if (payload.empty()) return;
    // Comes before the switch, so results of joining and leaving are reported while the character
    // still has its former clan. It reads payload[0] unchecked and relies on the test for an empty
    // message above.
    HandleClanAction(payload);
    switch (payload[0]) {
        case ClanSub::TopClans:
            return HandleTopClans(payload);
        case ClanSub::Joined:
            return HandleJoined(payload);
        case ClanSub::Left:
        case ClanSub::Removed:
            return HandleLeft(payload);
        case ClanSub::Grades:
            return HandleGrades(payload);
        case ClanSub::Roster:
            return HandleClanMemberList(payload);
        case ClanSub::Mark:
            return HandleClanMark(payload);
        case ClanSub::Online:
        case ClanSub::Offline:
            return HandleClanPresence(payload);
        case ClanSub::NpInfo:
            return HandleNpInfo(payload);
        case ClanSub::PointMethod:
            return HandlePointMethod(payload);
        case ClanSub::DonationList:
            return HandleClanDonationList(payload);
        case ClanSub::OnlineCount:
            return HandleOnlineCount(payload);
        case ClanSub::CapeNpc:
            return OnCapeNpc(link_.Session().States().LastClickedNpcId());
        case ClanSub::MarkVersionResult:
        case ClanSub::MarkRegisterResult: {
            // A message too short for a result counts as -1, and one too short for a version as
            // version 0, so listeners get an answer in either case.
            std::int16_t result = payload.size() >= 3 ? ReadAt<std::int16_t>(payload, 1) : -1;
            if (payload[0] == ClanSub::MarkRegisterResult) return OnClanMarkRegisterResult(result);
            return OnClanMarkVersionResult(result,
                                           payload.size() >= 5 ? ReadAt<std::uint16_t>(payload, 3) : 0);
        }
    }
}

void ClanFamily::HandleClanMemberList(ByteSpan payload) {
    constexpr int MostMembers = 100;
    if (!HasClan() || payload.size() <= 11 || payload[1] != 1) return;
    ReadMessage("ZOMOBILE_CLAN_ROSTER_PARSE", [&] {
        // Reading starts after the first byte, the 1 that was checked above and two more bytes.
        // The next number must be 2, or the message is not a roster.
        ZoByteBuffer in(payload.subspan(4));
        bool isRoster = in.ReadUInt16() == 2;
        int capacity = in.ReadUInt16();
        if (!isRoster || capacity < 1 || capacity > MostMembers) return;
        std::string notice = in.ReadZoText();
        int count = in.ReadUInt16();
        if (count > capacity) return;
        // The list is built apart from data_, so that an empty name halfway leaves the former
        // roster as it was. Its size is bounded by the capacity, at most 100.
        std::vector<ClanMemberInfo> members(static_cast<std::size_t>(count));
        for (ClanMemberInfo& member : members) {
            member.Name = in.ReadZoString();
            if (member.Name.empty()) return;
            member.DutyCode = in.ReadUInt8();
            in.Skip(1);
            member.Level = in.ReadUInt8();
            member.ClassId = in.ReadUInt16();
            member.IsOnline = in.ReadUInt8() != 0;
            member.Memo = in.ReadZoText();
            member.HoursSinceLastLogin = in.ReadUInt32();
        }
        data_.members = std::move(members);
        data_.notice = std::move(notice);
        data_.rosterReady = true;
        data_.memberCapacity = capacity;
        CountOnline();
        OnClanDataChanged();
    });
}

// Derives the count from the roster, replacing any number that HandleOnlineCount had set.
void ClanFamily::CountOnline() {
    data_.onlineCount = static_cast<int>(std::ranges::count(data_.members, true, &ClanMemberInfo::IsOnline));
}

// Byte 1 is the length of the name that follows: a name of 5 letters needs 7 bytes. Without a
// roster there is nobody to update, and names that are not in it change nothing.
void ClanFamily::HandleClanPresence(ByteSpan payload) {
    if (!data_.rosterReady || payload.size() < 2 || payload[1] == 0 || payload.size() < 2u + payload[1])
        return;
    std::string name = TextFromLatin(AsText(payload.subspan(2, payload[1])));
    bool online = payload[0] == ClanSub::Online;
    for (ClanMemberInfo& member : data_.members) {
        if (!SameIgnoringCase(member.Name, name)) continue;
        // Repeated news raises no event.
        if (member.IsOnline == online) return;
        member.IsOnline = online;
        // Zero fits both ways: the member is here now, or was until this moment.
        member.HoursSinceLastLogin = 0;
        CountOnline();
        return OnClanDataChanged();
    }
}

void ClanFamily::HandleOnlineCount(ByteSpan payload) {
    if (payload.size() < 2) return;
    // The number is one byte in a message of two bytes, and two bytes in a longer one.
    data_.onlineCount = payload.size() == 2 ? payload[1] : ReadAt<std::uint16_t>(payload, 1);
    OnClanDataChanged();
}

void ClanFamily::HandleClanMark(ByteSpan payload) {
    // Five bytes before the clan plus three numbers of two bytes make 11, the least that can be
    // read without running over the end.
    if (payload.size() < 11 || ReadAt<std::uint16_t>(payload, 1) != 1) return;
    ByteReader in(payload.subspan(5));
    std::uint16_t clan = in.U16();
    std::uint16_t version = in.U16();
    std::size_t length = in.U16();
    // The stated length is checked against what is left before the picture is taken, and an empty
    // picture is not passed on.
    if (clan != 0 && length != 0 && length <= in.Remaining()) OnClanMark(clan, version, in.Take(length));
}

}  // namespace ZoMobile
