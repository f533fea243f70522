/*
 * Asks about the clan's points and follows one donation from request to outcome.
 * RequestClanNpDonation notes the amount and the balance; HandleLoyaltyChange recognises success
 * by the new balance, as no message here confirms it directly. TickDonation has to be called
 * repeatedly, or a donation without such a balance stays pending and blocks the next. The
 * information, method and donation list each replace their part of data_.
 */
#include <algorithm>

#include "base/clock.h"
#include "session/party/clan.h"
#include "session/party/clan_sub.h"
#include "session/read_message.h"
#include "session/self/self.h"
#include "session/session.h"

// National points that members give to their clan.

namespace ZoMobile {

namespace {

constexpr std::uint32_t KeptPoints = 1000;
// In seconds.
constexpr double ConfirmationTime = 12;

}  // namespace

bool ClanFamily::RequestClanNpInfo() {
    return MayAskAboutClan() && link_.Send(WizTarrowsProcess, ClanSub::NpInfo);
}

bool ClanFamily::CanRequestClanPointMethod() const { return MayAskAboutClan() && IsClanChief(); }

bool ClanFamily::RequestClanPointMethod() {
    return CanRequestClanPointMethod() &&
           link_.Send(WizTarrowsProcess, ClanSub::PointMethod, std::uint8_t{0});
}

// Since 0 asks for the method, the methods 0 and 1 are sent as 1 and 2.
bool ClanFamily::RequestClanPointMethodChange(std::uint8_t method) {
    return method <= 1 && CanRequestClanPointMethod() &&
           link_.Send(WizTarrowsProcess, ClanSub::PointMethod, static_cast<std::uint8_t>(method + 1));
}

bool ClanFamily::RequestClanDonationList() {
    return MayAskAboutClan() && link_.Send(WizTarrowsProcess, ClanSub::DonationList);
}

bool ClanFamily::RequestClanNpDonation(std::uint32_t amount) {
    // Only one donation may be pending, as it is recognised by its amount alone.
    if (amount == 0 || donation_ || !MayAskAboutClan()) return false;
    const std::uint32_t own = link_.Session().Self().SelfInfo().Loyalty;
    // The first test keeps the unsigned subtraction from wrapping round. With 1500 points up to
    // 500 may be given, with 800 none.
    if (own < KeptPoints || amount > own - KeptPoints) return false;
    donation_ = Donation{amount, own, Clock::RealSeconds()};
    OnClanDataChanged();
    return link_.Send(WizTarrowsProcess, ClanSub::Donate, amount);
}

// The amount is copied because the reset destroys it. The donation is gone before the events, so
// listeners already find none pending.
void ClanFamily::DropDonation() {
    if (!donation_) return;
    std::uint32_t amount = donation_->amount;
    donation_.reset();
    OnClanDataChanged();
    OnClanNpDonationUnconfirmed(amount);
}

void ClanFamily::TickDonation() {
    if (donation_ && Clock::RealSeconds() - donation_->time >= ConfirmationTime) DropDonation();
}

void ClanFamily::HandleLoyaltyChange(ByteSpan payload) {
    SelfFamily& self = link_.Session().Self();
    if (payload.size() < 9 || payload[0] != 1 || !self.HasSelfInfo()) return;
    const auto loyalty = ReadAt<std::uint32_t>(payload, 1);
    // The former balance is kept for the comparison below.
    const std::uint32_t before = std::exchange(self.SelfInfo().Loyalty, loyalty);
    self.SelfInfo().MonthlyLoyalty = ReadAt<std::uint32_t>(payload, 5);
    self.NotifyStats();
    // Stays unknown until HandleNpInfo has set it once.
    if (data_.availableNP) {
        data_.availableNP = loyalty;
        OnClanDataChanged();
    }
    if (!donation_) return;
    // With 5000 points and 300 given, 4700 confirms it. If 50 were won and reported in between,
    // the balance before was 5050, and 4750 confirms it too. Any other balance leaves the donation
    // pending.
    const std::uint32_t amount = donation_->amount;
    // Some may have been won since the request.
    if (loyalty != before - amount && loyalty != donation_->startNP - amount) return;
    donation_.reset();
    OnClanDataChanged();
    OnClanNpDonationConfirmed(amount);
    // The clan's fund is not part of this message, so it is asked for anew.
    RequestClanNpInfo();
}

void ClanFamily::HandleNpInfo(ByteSpan payload) {
    if (payload.size() < 10 || payload[1] != 1) return;
    data_.availableNP = ReadAt<std::uint32_t>(payload, 2);
    data_.fundNP = ReadAt<std::uint32_t>(payload, 6);
    OnClanDataChanged();
}

void ClanFamily::HandlePointMethod(ByteSpan payload) {
    // Only 0 and 1 are accepted, the same values that RequestClanPointMethodChange takes.
    if (payload.size() < 3 || payload[1] != 1 || payload[2] > 1 || !HasClan()) return;
    data_.pointMethod = payload[2];
    OnClanDataChanged();
}

void ClanFamily::HandleClanDonationList(ByteSpan payload) {
    constexpr std::size_t MostRows = 100;
    if (!HasClan() || payload.size() < 2 || payload[1] > MostRows) return;
    ReadMessage("ZOMOBILE_CLAN_DONATION_PARSE", [&] {
        ZoByteBuffer in(payload.subspan(2));
        // Filled apart from data_, so that an empty name leaves the former list in place.
        std::vector<ClanDonationInfo> donations(payload[1]);
        for (ClanDonationInfo& donation : donations) {
            donation.MemberName = in.ReadZoString();
            if (donation.MemberName.empty()) return;
            donation.DonatedNP = in.ReadUInt32();
        }
        data_.donations = std::move(donations);
        OnClanDataChanged();
    });
}

}  // namespace ZoMobile
