#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct ClanLook;

struct ClanMemberInfo {
    std::string Name;
    std::uint8_t DutyCode = 0;  ///< 1 is the chief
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

/// The clan: roster, marks and donations. NP are national points.
class ClanFamily {
public:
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
    /// The own national points, which also tell whether a donation went through.
    void HandleLoyaltyChange(ByteSpan payload);

    Event<> OnClanDataChanged;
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

    bool HasClan() const;
    bool MayAskAboutClan() const { return HasClan() && link_.MayPlay(); }
    void DropDonation();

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
};

}  // namespace ZoMobile
