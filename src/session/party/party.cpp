/*
 * Keeps the local list of party members in step with the server's packets and sends the party
 * requests. HandleParty first applies a packet to the list and then hands the raw bytes to
 * OnPartyPacket, so those listeners already see the new rows. The count of open invitations and
 * the leader mark decide whether the own character must be added as leader when another member's
 * row arrives. Once the own character's data is known, its row takes health and mana from there
 * and not from party packets.
 */
#include "session/party/party.h"

#include <algorithm>

#include "base/numbers.h"
#include "base/text.h"
#include "session/read_message.h"
#include "session/self/self.h"
#include "session/session.h"
#include "session/social/chat.h"

namespace ZoMobile {

namespace {

constexpr std::size_t MostMembers = 8;
constexpr std::uint8_t LeaderMarker = 100;

/// First bytes of party messages; some mean one thing in each direction.
namespace PartySub {
constexpr std::uint8_t Create = 1;
constexpr std::uint8_t Answer = 2;
// Outgoing, it invites a player into a party that already exists; incoming, it brings a member's
// row or a refusal.
constexpr std::uint8_t Insert = 3;
// Outgoing, it leaves with the own id and kicks with another; incoming, the own id ends the whole
// party here.
constexpr std::uint8_t Remove = 4;
constexpr std::uint8_t Dissolve = 5;
constexpr std::uint8_t Vitals = 6;
constexpr std::uint8_t Level = 7;
constexpr std::uint8_t Status = 9;
constexpr std::uint8_t Promote = 28;
}  // namespace PartySub

/// Null when nobody in the party has that user id.
template <class Members>
auto FindMember(Members& members, std::uint16_t userId) -> decltype(members.data()) {
    // Rows hold the id signed, so it is cast back before comparing: 40000 is held as -25536 and
    // would not match otherwise. The pointer leads into the vector and is good only until rows are
    // added or removed.
    for (auto& member : members)
        if (static_cast<std::uint16_t>(member.Id) == userId) return &member;
    return nullptr;
}

}  // namespace

bool PartyFamily::SendPartyInvite(std::string_view name) {
    std::string_view invited = Trimmed(name);
    if (invited.empty() || TextLength(invited) > MaxIdSize || !link_.MayPlay()) return false;
    // Counted only outside a party, where an acceptance creates one that the own character leads.
    // AddMember relies on this count to add the own row and lowers it on a refusal.
    if (!inParty_) ++openInvitations_;
    return link_.Send(WizParty, inParty_ ? PartySub::Insert : PartySub::Create, GameText{invited},
                      std::uint8_t{0xFF});
}

bool PartyFamily::ReplyPartyInvite(bool accept) {
    if (!link_.MayPlay()) return false;
    if (accept) {
        // The party being joined is led by somebody else. With an invitation still counted, the
        // first row to arrive could make AddMember put the own character in as leader.
        openInvitations_ = 0;
        selfPartyLeaderMark_ = false;
    }
    return link_.Send(WizParty, PartySub::Answer, accept);
}

bool PartyFamily::LeaveParty() {
    // The list stays as it is here; it is cleared when the server sends Remove with the own id.
    return inParty_ && link_.MayPlay() &&
           link_.Send(WizParty, PartySub::Remove, link_.Session().Self().OwnUserId());
}

bool PartyFamily::MayManage(std::uint16_t memberId) const {
    // The own id is excluded because Remove with it would mean leaving, not kicking.
    return memberId != 0 && memberId != link_.Session().Self().OwnUserId() && LeadsParty() && link_.MayPlay();
}

bool PartyFamily::SendPartyKick(std::uint16_t memberId) {
    return MayManage(memberId) && link_.Send(WizParty, PartySub::Remove, memberId);
}

bool PartyFamily::SendPartyPromote(std::uint16_t memberId) {
    return MayManage(memberId) && link_.Send(WizParty, PartySub::Promote, memberId);
}

bool PartyFamily::ContainsPartyMember(std::uint16_t userId) const {
    return FindMember(partyMembers_, userId) != nullptr;
}

bool PartyFamily::TryGetPartyRole(std::uint16_t userId, bool& leader) const {
    const PartyMemberInfo* member = inParty_ ? FindMember(partyMembers_, userId) : nullptr;
    // The output is written in every case, so it is false for a user who is not found or when
    // there is no party.
    leader = member && member->IsLeader;
    return member != nullptr;
}

bool PartyFamily::LeadsParty() const {
    bool leader = false;
    return TryGetPartyRole(link_.Session().Self().OwnUserId(), leader) && leader;
}

void PartyFamily::HandleParty(ZoByteBuffer& in) {
    // An empty packet is not read, but the event below is still raised for it.
    if (in.Size() > 0) ReadMessage("ZOMOBILE_PARTY: packet could not be read", [&] { ReadParty(in); });
    OnPartyPacket(in.View());
}

void PartyFamily::ReadParty(ZoByteBuffer& in) {
    std::uint8_t operation = in.ReadUInt8();
    if (operation == PartySub::Insert) return AddMember(in);
    if (operation == PartySub::Remove) return RemoveMember(in.ReadInt16());
    if (operation == PartySub::Dissolve) return ForgetParty();
    // Other operations change no rows and are left to the listeners of OnPartyPacket.
    if (operation != PartySub::Vitals && operation != PartySub::Level && operation != PartySub::Status)
        return;

    PartyMemberInfo* member = FindMember(partyMembers_, in.ReadUInt16());
    if (!member) return;
    if (operation == PartySub::Vitals) {
        // The packet has each maximum before its current value, while UpdateVitals takes the
        // current one first. Separate declarators are read left to right; reads placed directly in
        // the call's arguments would have no fixed order.
        int maxHp = in.ReadUInt16(), hp = in.ReadUInt16(), maxMp = in.ReadUInt16(), mp = in.ReadUInt16();
        return UpdateVitals(*member, hp, maxHp, mp, maxMp);
    }
    if (operation == PartySub::Level) {
        member->Level = in.ReadUInt8();
    } else {
        int bit = in.ReadUInt8();
        if (bit < 1 || bit > 7) return;
        // Bit 3 gives the mask 8: a StatusMask of 2 becomes 10 when the status is set, and 2 again
        // when it is cleared.
        auto mask = static_cast<std::uint8_t>(1 << bit);
        member->StatusMask = in.ReadUInt8() != 0 ? member->StatusMask | mask : member->StatusMask & ~mask;
    }
    OnPartyMembersChanged();
}

void PartyFamily::AddMember(ZoByteBuffer& in) {
    PartyMemberInfo member;
    member.Id = in.ReadInt16();
    if (member.Id < 0) {  // a refusal, after which nothing follows
        // Invitations sent from inside a party are not counted, so their refusals can find the
        // count at zero; it must not go below.
        if (openInvitations_ > 0) --openInvitations_;
        return;
    }
    bool leader = in.ReadUInt8() == LeaderMarker;
    member.Name = in.ReadZoText();
    member.MaxHp = in.ReadUInt16();
    member.Hp = in.ReadUInt16();
    member.Level = in.ReadUInt8();
    member.ClassId = in.ReadUInt16();
    member.MaxMp = in.ReadUInt16();
    member.Mp = in.ReadUInt16();
    member.Nation = in.ReadUInt8();
    // The tail is optional: three skipped bytes, then type and rank. Without all five bytes both
    // keep 0.
    if (in.Remaining() >= 5) {
        in.Skip(3);
        member.PartyType = in.ReadUInt8();
        member.Rank = in.ReadUInt8();
    }

    const SelfFamily& self = link_.Session().Self();
    bool isSelf = static_cast<std::uint16_t>(member.Id) == self.OwnUserId();
    if (leader && !isSelf) {  // whomever the own character has invited meanwhile
        openInvitations_ = 0;
        selfPartyLeaderMark_ = false;
    }
    // A row that comes again replaces the old one, so an id is not listed twice. This must precede
    // the test for an empty list below.
    std::erase_if(partyMembers_, [&](const PartyMemberInfo& old) { return old.Id == member.Id; });
    // The first row of an empty list leads even without the marker. Other rows go to the end, and
    // are dropped when the list is full.
    if (leader || partyMembers_.empty())
        InsertLeader(std::move(member));
    else if (partyMembers_.size() < MostMembers)
        partyMembers_.push_back(std::move(member));
    // Must be set before ApplySelfVitals below, which does nothing outside a party.
    inParty_ = true;
    // Say the own character invited player 7 while alone: the count is 1, and the row of 7 comes
    // first and is made leader for the moment. As the own row is missing, InsertSelfAsLeader then
    // puts it in front and takes the flag from 7.
    if (isSelf)
        openInvitations_ = 0;
    else if ((openInvitations_ > 0 || selfPartyLeaderMark_) && !ContainsPartyMember(self.OwnUserId()))
        InsertSelfAsLeader();
    // A row made by InsertSelfAsLeader has no health or mana yet; they are filled in before
    // listeners are told.
    if (self.HasSelfInfo()) {
        const SelfPlayerInfo& info = self.SelfInfo();
        ApplySelfVitals(info.HP, info.MaxHP, info.MP, info.MaxMP);
    }
    OnPartyMembersChanged();
}

void PartyFamily::InsertLeader(PartyMemberInfo leader) {
    // Clearing the old flags first keeps a single leader, and inserting at the front keeps that
    // leader the first row.
    for (PartyMemberInfo& member : partyMembers_) member.IsLeader = false;
    leader.IsLeader = true;
    partyMembers_.insert(partyMembers_.begin(), std::move(leader));
}

void PartyFamily::InsertSelfAsLeader() {
    const SelfFamily& self = link_.Session().Self();
    // Giving up here leaves the invitation count alone, so the next member row can try again.
    if (!self.HasSelfInfo() || self.OwnUserId() == 0 || partyMembers_.size() >= MostMembers) return;
    const SelfPlayerInfo& info = self.SelfInfo();
    PartyMemberInfo row;
    row.Id = static_cast<std::int16_t>(self.OwnUserId());
    row.Name = info.Name.empty() ? "You" : info.Name;
    row.Level = info.Level;
    row.ClassId = info.ClassId;
    row.Nation = info.Nation;
    InsertLeader(std::move(row));
    openInvitations_ = 0;
}

void PartyFamily::RemoveMember(std::int16_t id) {
    if (static_cast<std::uint16_t>(id) == link_.Session().Self().OwnUserId()) return ForgetParty();
    // An id that is not in the list changes nothing and raises no event.
    if (std::erase_if(partyMembers_, [id](const PartyMemberInfo& member) { return member.Id == id; }) == 0)
        return;
    if (partyMembers_.empty()) inParty_ = false;
    OnPartyMembersChanged();
}

void PartyFamily::ForgetParty() {
    partyMembers_.clear();
    inParty_ = selfPartyLeaderMark_ = false;
    openInvitations_ = 0;
    OnPartyMembersChanged();
}

void PartyFamily::HandlePartyHpLabel(ZoByteBuffer& in) {
    if (in.Size() <= 6 || in.ReadUInt8() != 1) return;
    ReadMessage("ZOMOBILE_PARTY_HP", [&] {
        std::string name = in.ReadZoText();
        int maxHp = in.ReadInt32(), hp = in.ReadInt32();
        auto member = std::ranges::find_if(
            partyMembers_, [&](const PartyMemberInfo& row) { return SameIgnoringCase(row.Name, name); });
        // This message has no mana, so the row's own values are passed back in unchanged.
        if (member != partyMembers_.end()) UpdateVitals(*member, hp, maxHp, member->Mp, member->MaxMp);
    });
}

void PartyFamily::UpdateVitals(PartyMemberInfo& member, int hp, int maxHp, int mp, int maxMp) {
    const SelfFamily& self = link_.Session().Self();
    if (static_cast<std::uint16_t>(member.Id) == self.OwnUserId() && self.HasSelfInfo()) {
        // The party's figures of the own character lag behind its own.
        const SelfPlayerInfo& info = self.SelfInfo();
        hp = info.HP, maxHp = info.MaxHP, mp = info.MP, maxMp = info.MaxMP;
    }
    // The new values go into a copy so that they can be compared with the old ones; listeners are
    // called only on a real change. Maximums are settled first because they bound the current
    // values: 120 of 100 becomes 100 of 100.
    PartyMemberInfo updated = member;
    updated.MaxHp = std::max(0, maxHp);
    updated.MaxMp = std::max(0, maxMp);
    updated.Hp = Clamp(hp, 0, updated.MaxHp);
    updated.Mp = Clamp(mp, 0, updated.MaxMp);
    if (updated.Hp == member.Hp && updated.MaxHp == member.MaxHp && updated.Mp == member.Mp &&
        updated.MaxMp == member.MaxMp)
        return;
    member = updated;
    OnPartyMembersChanged();
}

// Raises no event itself: AddMember raises one when it is done, and ApplySelfVitalsToParty uses
// the result to raise its own only if the own row exists.
bool PartyFamily::ApplySelfVitals(int hp, int maxHp, int mp, int maxMp) {
    std::uint16_t self = link_.Session().Self().OwnUserId();
    PartyMemberInfo* row = inParty_ && self != 0 ? FindMember(partyMembers_, self) : nullptr;
    if (!row) return false;
    row->MaxHp = Clamp(maxHp, 0, 0xFFFF);
    row->Hp = Clamp(hp, 0, 0xFFFF);
    row->MaxMp = Clamp(maxMp, 0, 0xFFFF);
    row->Mp = Clamp(mp, 0, 0xFFFF);
    return true;
}

void PartyFamily::ApplySelfVitalsToParty(int hp, int maxHp, int mp, int maxMp) {
    if (ApplySelfVitals(hp, maxHp, mp, maxMp)) OnPartyMembersChanged();
}

}  // namespace ZoMobile
