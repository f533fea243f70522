#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct PartyMemberInfo {
    std::int16_t Id = 0;
    std::string Name;
    int MaxHp = 0, Hp = 0, MaxMp = 0, Mp = 0;
    std::uint8_t Level = 0;
    std::uint8_t Nation = 0;
    std::uint8_t PartyType = 0, Rank = 0;
    std::uint16_t ClassId = 0;
    bool IsLeader = false;
    std::uint8_t StatusMask = 0;  ///< bits 1 to 7
};

/// The party and offers between players.
class PartyFamily {
public:
    explicit PartyFamily(SessionLink& link) : link_(link) {}

    bool InParty() const { return inParty_; }
    /// The leader is the first.
    const std::vector<PartyMemberInfo>& PartyMembers() const { return partyMembers_; }
    bool ContainsPartyMember(std::uint16_t userId) const;
    /// Whether the user is in the own party, and leads it.
    bool TryGetPartyRole(std::uint16_t userId, bool& leader) const;
    /// The own character does; without it the party ends.
    bool LeadsParty() const;

    bool SendPartyInvite(std::string_view name);
    bool ReplyPartyInvite(bool accept);
    bool LeaveParty();
    bool SendPartyKick(std::uint16_t memberId);
    bool SendPartyPromote(std::uint16_t memberId);

    bool RequestPlayerViewInfo(std::uint16_t targetId);
    /// A duel for national points; the kills that win it are odd, 1 to 21.
    bool SendVsOffer(std::uint16_t targetId, std::uint32_t pointBet, std::uint8_t killCount);
    bool ReplyVsOffer(bool accept);

    void HandleParty(ZoByteBuffer& in);
    void HandlePartyHpLabel(ZoByteBuffer& in);
    void HandleVsEvent(ByteSpan payload) { OnVsEventPacket(payload); }
    /// A preview of what an inspected player wears; false when the packet is something else.
    bool HandleViewInfoPreview(ByteSpan payload);

    /// The own row follows the own character.
    void ApplySelfVitalsToParty(int hp, int maxHp, int mp, int maxMp);
    /// The server marks the own character as leader, or not any more.
    void MarkSelfAsLeader(bool leader) { selfPartyLeaderMark_ = leader; }
    /// Ends the party here, without a word to the server.
    void ForgetParty();

    Event<> OnPartyMembersChanged;
    /// Every party packet as it came: invitations and other questions are read by the party window.
    Event<ByteSpan> OnPartyPacket;
    Event<ByteSpan> OnVsEventPacket;
    Event<ByteSpan> OnViewInfoPreview;

private:
    void ReadParty(ZoByteBuffer& in);
    void AddMember(ZoByteBuffer& in);
    void RemoveMember(std::int16_t id);
    bool MayManage(std::uint16_t memberId) const;
    void InsertLeader(PartyMemberInfo leader);
    void InsertSelfAsLeader();
    bool ApplySelfVitals(int hp, int maxHp, int mp, int maxMp);
    void UpdateVitals(PartyMemberInfo& member, int hp, int maxHp, int mp, int maxMp);

    SessionLink& link_;
    std::vector<PartyMemberInfo> partyMembers_;
    bool inParty_ = false;
    int openInvitations_ = 0;  ///< sent without a party: the own character leads the one that forms
    bool selfPartyLeaderMark_ = false;
};

}  // namespace ZoMobile
