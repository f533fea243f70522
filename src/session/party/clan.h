#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct ClanLook;

namespace ClanDuty {
constexpr std::uint8_t Chief = 1, ViceChief = 2;
}

struct ClanMemberInfo {
    std::string Name;
    std::uint8_t DutyCode = 0;
    std::uint8_t Level = 0;
    std::uint16_t ClassId = 0;
    bool IsOnline = false;
    std::string Memo;
    std::uint32_t HoursSinceLastLogin = 0;
};

struct ClanDonationInfo {
    std::string MemberName;
    std::uint32_t DonatedNP = 0;
};

struct ZoTopClan {
    std::uint16_t ClanId = 0;
    std::string Name;
    std::uint16_t MarkVersion = 0;
    std::int16_t Rank = 0;
};

/// The clan: roster, marks and donations. NP are national points.
class ClanFamily {
public:
    static constexpr int LongestName = 21, LongestNotice = 128, LongestMemo = 20;
    /// The result of an answer that has none.
    static constexpr std::uint8_t NoResult = 255;

    explicit ClanFamily(SessionLink& link) : link_(link) {}

    const std::vector<ClanMemberInfo>& ClanMembers() const { return data_.members; }
    const std::vector<ClanDonationInfo>& ClanDonations() const { return data_.donations; }
    bool ClanRosterReady() const { return data_.rosterReady; }
    const std::string& ClanNotice() const { return data_.notice; }
    int ClanMemberCapacity() const { return data_.memberCapacity; }
    /// -1 until it is known.
    int ClanOnlineCount() const { return data_.onlineCount; }
    std::optional<std::uint32_t> ClanFundNP() const { return data_.fundNP; }
    /// What the own character could give.
    std::optional<std::uint32_t> ClanAvailableNP() const { return data_.availableNP; }
    std::optional<std::uint8_t> ClanPointMethod() const { return data_.pointMethod; }
    bool ClanNpDonationPending() const { return donation_.has_value(); }

    bool HasClan() const;
    /// The own character in the roster; null, and duty 0, until that has come.
    const ClanMemberInfo* OwnEntry() const;
    std::uint8_t SelfClanDuty() const;
    bool IsClanChief() const { return SelfClanDuty() == ClanDuty::Chief; }
    bool IsClanViceChief() const { return SelfClanDuty() == ClanDuty::ViceChief; }
    const std::array<ZoTopClan, 10>& TopClans() const { return topClans_; }
    bool HasTopClans() const { return hasTopClans_; }

    bool SendClanCreate(std::string_view name);
    bool SendClanInvite(std::uint16_t userId);
    bool ReplyClanInvite(bool accept, std::uint16_t inviterId, std::int16_t clanId);
    /// When the chief leaves, the clan ends.
    bool SendClanLeave();
    bool SendClanKick(std::string_view name);
    bool SendClanViceChief(std::string_view name);
    bool SendClanOfficer(std::string_view name);
    bool SendClanHandover(std::string_view name);
    bool SendClanNotice(std::string_view notice);
    bool SendClanMemo(std::string_view memo);
    bool RequestClanMemberList();
    bool RequestTopClans();

    /// Operation 0 pays with gold and clan points, 1 with a ticket.
    bool RequestCape(std::uint8_t operation, std::int16_t capeId, std::uint8_t red, std::uint8_t green,
                     std::uint8_t blue);
    /// Whether a mark may be registered.
    bool RequestClanMarkVersion();
    bool RequestClanMarkRegister(ByteSpan image);

    bool RequestClanNpInfo();
    bool RequestClanMark(std::uint16_t clanId);
    /// Only the chief may ask for the point method and change it.
    bool CanRequestClanPointMethod() const;
    bool RequestClanPointMethod();
    bool RequestClanPointMethodChange(std::uint8_t method);
    bool RequestClanDonationList();
    /// 1000 points always stay with the character.
    bool RequestClanNpDonation(std::uint32_t amount);

    /// Everything kept belongs to one clan, and goes when the character has another.
    void ResetClanDataIfChanged(std::uint16_t clanId);
    void ForgetDonation() { donation_.reset(); }
    /// Gives up a donation that nobody confirmed.
    void TickDonation();

    void HandleClanMembership(ByteSpan payload);
    void HandleCape(ByteSpan payload);
    /// The own national points, which also tell whether a donation went through.
    void HandleLoyaltyChange(ByteSpan payload);

    Event<> OnClanDataChanged;
    /// A ClanSub and its result.
    Event<std::uint8_t, std::uint8_t> OnClanActionResult;
    /// Who invites, into which clan, and its name.
    Event<std::uint16_t, std::int16_t, const std::string&> OnClanInvite;
    Event<> OnTopClansChanged;
    /// 1 when bought, else negative.
    Event<std::int16_t> OnCapeResult;
    Event<std::uint32_t> OnClanNpDonationConfirmed;
    Event<std::uint32_t> OnClanNpDonationUnconfirmed;
    Event<std::int16_t, std::uint16_t> OnClanMarkVersionResult;
    Event<std::int16_t> OnClanMarkRegisterResult;
    /// The NPC that offers capes.
    Event<std::uint16_t> OnCapeNpc;

    /// Clan, version and picture. Marks are kept once for all sessions, so these are events of all of them.
    static inline Event<std::uint16_t, std::uint16_t, ByteSpan> OnClanMark;
    /// Another server may have other marks.
    static inline Event<> OnClanMarksOutdated;
    /// Its connection has gone, and with it the answers that it was waiting for.
    static inline Event<const TarrowOnlineSession&> OnClanMarkRequestsLost;

private:
    struct Data {
        std::vector<ClanMemberInfo> members;
        std::vector<ClanDonationInfo> donations;
        bool rosterReady = false;
        std::string notice;
        int memberCapacity = 0;
        int onlineCount = -1;
        std::optional<std::uint32_t> fundNP, availableNP;
        std::optional<std::uint8_t> pointMethod;
    };
    struct Donation {
        std::uint32_t amount, startNP;
        double time;
    };

    bool MayAskAboutClan() const { return HasClan() && link_.MayPlay(); }
    void DropDonation();

    template <class... Fields>
    bool SendTarrows(std::uint8_t sub, const Fields&... fields);
    void HandleClanAction(ByteSpan payload);
    void ReadInvitation(ByteSpan fields);
    void HandleTopClans(ByteSpan payload);

    void HandleJoined(ByteSpan payload);
    void HandleLeft(ByteSpan payload);
    void HandleGrades(ByteSpan payload);
    /// Changes the clan of the own character or of a player in view, and tells when `change` did so.
    void ChangeClan(std::uint16_t userId, const std::function<bool(ClanLook&)>& change);

    void HandleClanMemberList(ByteSpan payload);
    void HandleClanPresence(ByteSpan payload);
    void HandleClanDonationList(ByteSpan payload);
    void HandleClanMark(ByteSpan payload);
    void HandleNpInfo(ByteSpan payload);
    void HandlePointMethod(ByteSpan payload);
    void HandleOnlineCount(ByteSpan payload);
    void CountOnline();

    SessionLink& link_;
    std::uint16_t clanDataId_ = 0;
    Data data_;
    std::optional<Donation> donation_;
    std::array<ZoTopClan, 10> topClans_;
    bool hasTopClans_ = false;
};

}  // namespace ZoMobile
