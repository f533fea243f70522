/*
 * Sends the commands of clan members and turns the answers into events. A request returns false
 * when it could not be sent; true says nothing of its success, which comes later through
 * HandleClanAction as OnClanActionResult. After changes to members, HandleClanAction also asks for
 * the roster again, instead of altering the kept one itself. OwnEntry and SelfClanDuty look the
 * character up in that roster, so its rights are known only once it has come.
 */
#include <algorithm>

#include "base/text.h"
#include "session/party/clan.h"
#include "session/party/clan_sub.h"
#include "session/read_message.h"
#include "session/self/self.h"
#include "session/session.h"

// Founding and running a clan, its cape and mark, and the ten best clans.

namespace ZoMobile {

namespace {

constexpr std::uint8_t OwnMemo = 3, Invited = 1;

// Each line break becomes one space before the text is cut, so "a\r\nb" becomes four characters
// with two spaces in the middle.
std::string Clip(std::string_view text, int most) {
    return std::string(FirstUnits(Replaced(Replaced(std::string(text), "\r", " "), "\n", " "), most));
}

}  // namespace

// Being a template defined in a source file, it serves only the calls made here; the other clan
// sources call link_.Send themselves.
template <class... Fields>
bool ClanFamily::SendTarrows(std::uint8_t sub, const Fields&... fields) {
    return link_.MayPlay() && link_.Send(WizTarrowsProcess, sub, fields...);
}

bool ClanFamily::SendClanCreate(std::string_view name) {
    return SendTarrows(ClanSub::Create, LatinText{Clip(name, LongestName)});
}
bool ClanFamily::SendClanInvite(std::uint16_t userId) { return SendTarrows(ClanSub::Joined, userId); }
bool ClanFamily::ReplyClanInvite(bool accept, std::uint16_t inviterId, std::int16_t clanId) {
    return SendTarrows(ClanSub::Invitation, accept, inviterId, clanId);
}
bool ClanFamily::SendClanLeave() { return SendTarrows(ClanSub::Left); }
bool ClanFamily::SendClanKick(std::string_view name) { return SendTarrows(ClanSub::Kick, LatinText{name}); }
bool ClanFamily::SendClanViceChief(std::string_view name) {
    return SendTarrows(ClanSub::ViceChief, LatinText{name});
}
bool ClanFamily::SendClanOfficer(std::string_view name) {
    return SendTarrows(ClanSub::Officer, LatinText{name});
}
bool ClanFamily::SendClanHandover(std::string_view name) {
    return SendTarrows(ClanSub::Handover, LatinText{name});
}
bool ClanFamily::SendClanNotice(std::string_view notice) {
    return SendTarrows(ClanSub::Notice, GameText{Clip(notice, LongestNotice)});
}
bool ClanFamily::SendClanMemo(std::string_view memo) {
    // OwnMemo comes back as the second byte of the answer, where HandleClanAction looks for it.
    return SendTarrows(ClanSub::Memo, OwnMemo, GameText{Clip(memo, LongestMemo)});
}
bool ClanFamily::RequestClanMemberList() { return HasClan() && SendTarrows(ClanSub::Roster); }
bool ClanFamily::RequestTopClans() { return SendTarrows(ClanSub::TopClans); }

// Points into data_.members, so it must not be kept: a new roster or another clan replaces that
// list. Names are compared without regard to case.
const ClanMemberInfo* ClanFamily::OwnEntry() const {
    const SelfFamily& self = link_.Session().Self();
    if (!self.HasSelfInfo()) return nullptr;
    for (const ClanMemberInfo& member : data_.members)
        if (SameIgnoringCase(member.Name, self.SelfInfo().Name)) return &member;
    return nullptr;
}

// Duty 0 is neither chief nor vice chief, so both checks fail until the roster has come.
std::uint8_t ClanFamily::SelfClanDuty() const {
    const ClanMemberInfo* own = OwnEntry();
    return own ? own->DutyCode : 0;
}

// The payload must not be empty. Cases that break go on to ask for the roster, those that return
// do not.
void ClanFamily::HandleClanAction(ByteSpan payload) {
    using namespace ClanSub;
    const std::uint8_t sub = payload[0], result = payload.size() > 1 ? payload[1] : NoResult;
    switch (sub) {
        // With result 1 the id of the one who left follows. Another's id ends it here without a
        // report; anything else goes on as an answer to the own request.
        case Left:
            // Everybody near is told when somebody leaves a clan.
            if (result == 1 && payload.size() >= 4 &&
                ReadAt<std::uint16_t>(payload, 2) != link_.Session().Self().OwnUserId())
                return;
            [[fallthrough]];
        case Create:
        case Joined:
        case Disbanded:
        case Chief:
            return OnClanActionResult(sub, result);
        case Invitation:
            // A result of Invited means that there are at least two bytes, so the rest can be cut
            // off here even if it is empty.
            if (result == Invited) ReadInvitation(payload.subspan(2));
            return;
        case Kick:
        case ViceChief:
        case Officer:
        case Handover:
            OnClanActionResult(sub, result);
            break;
        case HandedOver:
            // Only a message of exactly two bytes has a result here; any other length is reported
            // as 1.
            OnClanActionResult(sub, payload.size() == 2 ? result : 1);
            break;
        case Memo:
            // The result is the third byte: 88, 3, 1 reports 1. The roster is asked for whatever
            // the answer was.
            if (payload.size() >= 3 && payload[1] == OwnMemo) OnClanActionResult(sub, payload[2]);
            break;
        case Removed:
            break;
        default:
            return;
    }
    // Sends nothing when the character has no clan.
    RequestClanMemberList();
}

void ClanFamily::ReadInvitation(ByteSpan fields) {
    ReadMessage("ZOMOBILE_CLAN_ACTION_PARSE", [&] {
        ZoByteBuffer in(fields);
        const std::uint16_t inviter = in.ReadUInt16();
        const std::int16_t clan = in.ReadInt16();
        OnClanInvite(inviter, clan, in.ReadZoString());
    });
}

void ClanFamily::HandleTopClans(ByteSpan payload) {
    ReadMessage("ZOMOBILE_TOP_CLANS", [&] {
        ZoByteBuffer in(payload);
        in.Skip(3);
        // There is no count: ten places are read each time. The reads stand in braces, which C++
        // evaluates from left to right, so they follow the order of the message.
        for (ZoTopClan& clan : topClans_)
            clan = {in.ReadUInt16(), in.ReadZoText(), in.ReadUInt16(), in.ReadInt16()};
        hasTopClans_ = true;
        OnTopClansChanged();
    });
}

// ---- Cape and mark

bool ClanFamily::RequestCape(std::uint8_t operation, std::int16_t capeId, std::uint8_t red,
                             std::uint8_t green, std::uint8_t blue) {
    return link_.MayPlay() && link_.Send(WizCape, operation, capeId, red, green, blue);
}

void ClanFamily::HandleCape(ByteSpan payload) {
    if (payload.size() < 2) return;
    // Longer messages that start with 1 or 2 and a second byte other than 0 are of another kind,
    // though those two bytes could also be taken for a result. Of the results, only 1 and negative
    // ones are passed on.
    const bool otherMessage = payload.size() >= 11 && (payload[0] == 1 || payload[0] == 2) && payload[1] != 0;
    const auto result = ReadAt<std::int16_t>(payload, 0);
    if (!otherMessage && (result < 0 || result == 1)) OnCapeResult(result);
}

// Question and answer share one code; the answer arrives in HandleClanMembership as
// OnClanMarkVersionResult.
bool ClanFamily::RequestClanMarkVersion() { return SendTarrows(ClanSub::MarkVersionResult); }

bool ClanFamily::RequestClanMarkRegister(ByteSpan image) {
    constexpr std::size_t LargestMark = 2400;
    // The limit also ensures that the size fits into the 16 bits it is sent in.
    return !image.empty() && image.size() <= LargestMark &&
           SendTarrows(ClanSub::MarkRegisterResult, static_cast<std::uint16_t>(image.size()), image);
}

}  // namespace ZoMobile
