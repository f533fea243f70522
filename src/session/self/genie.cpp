/*
 * Keeps the state of the automatic mode as the server reports it and sends the player's wishes
 * about it. A request leaves active_ and hours_ alone; they follow the packets that
 * HandleGeniePacket hands on, until ForgetMode clears them. When the connection is lost, NoteLoss
 * has to run before ForgetMode, because it reads active_. ScheduleResume then sets a time, and
 * TickResume works towards a new start. Start and stop requests are also stamped, so that a later
 * change can be put down to the player or to the server.
 */
#include "session/self/genie.h"

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "base/text.h"
#include "session/entry/entry.h"
#include "session/entry/heartbeat.h"
#include "session/nearby/nearby.h"
#include "session/self/self.h"
#include "session/self/zones.h"
#include "session/session.h"
#include "session/social/chat.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t ownMode = 1, acts = 2;  // what a packet is about
enum Sub : std::uint8_t { Options = 2, Start = 4, Stop = 5, Hours = 6, PlayerMode = 7 };
constexpr std::uint8_t VarlockGeniePartyPass = 0xE8;
constexpr int optionsLength = 100;

constexpr float ownRequestWindow = 3;
constexpr float resumeDelay = 25, resumeRetry = 10, resumeRecheck = 3;
constexpr int maxResumeTries = 3;

float Now() { return static_cast<float>(Clock::RealSeconds()); }

}  // namespace

bool GenieFamily::SendAct(Act act, std::uint8_t opcode, const ZoByteBuffer& payload) const {
    // The opcode counts only outside the mode; inside it the act's number tells the server what
    // the payload is.
    return active_ ? link_.Send(WizGenie, acts, act, payload.View()) : link_.SendPayload(opcode, payload);
}

bool GenieFamily::RequestGenieOptions() { return link_.MayPlay() && link_.Send(WizGenie, ownMode, Options); }

bool GenieFamily::RequestGenieStart() {
    if (active_ || !link_.MayPlay()) return false;
    link_.Send(WizGenie, ownMode, Start);
    TraceRequest("başlat");
    return true;
}

bool GenieFamily::RequestGenieStop() {
    // Comes before the checks, so that a stop also calls off a pending restart while the mode is
    // not running.
    CancelResume();
    if (!active_ || !link_.MayPlay()) return false;
    link_.Send(WizGenie, ownMode, Stop);
    TraceRequest("durdur");
    return true;
}

bool GenieFamily::SetGeniePartyPass(bool enabled, std::string_view code) {
    if (!link_.MayPlay()) return false;
    auto pass = enabled ? Trimmed(code) : std::string_view();
    // An empty code stands for "off", so enabling with a blank code equals disabling. The flag is
    // needed because partyPass_ starts out empty: without it, a first "off" would pass for
    // unchanged and never be sent.
    if (partyPassSent_ && pass == partyPass_) return true;
    link_.Send(Varlock, VarlockGeniePartyPass, !pass.empty(), GameText{pass});
    partyPass_ = pass;
    partyPassSent_ = true;
    return true;
}

// Leaves the resume state and the party code alone, so a restart can still be pending after this.
void GenieFamily::ForgetMode() {
    active_ = false;
    hours_ = 0;
    options_.clear();
    blockedNpcs_.clear();
}

void GenieFamily::ForgetResume() {
    CancelResume();
    activeAtLoss_ = false;
}

void GenieFamily::ScheduleResume() {
    resumeAt_ = activeAtLoss_ ? Now() + resumeDelay : 0;
    resumeTries_ = 0;
}

void GenieFamily::TickResume() {
    if (resumeAt_ == 0 || Now() < resumeAt_) return;
    // Ends the attempts once the mode runs again, and also when no hours are left to run it.
    if (active_ || hours_ == 0 || !activeAtLoss_) return CancelResume();
    const auto& self = link_.Session().Self();
    // Waiting for the character to be in play and alive uses up no try; it is looked at again
    // after 3 seconds.
    if (!link_.MayPlay() || !self.HasSelfInfo() || self.SelfInfo().HP <= 0) {
        resumeAt_ = Now() + resumeRecheck;
        return;
    }
    // If nothing delays them, the tries fall 25, 35 and 45 seconds after ScheduleResume, and at 55
    // the restart is given up.
    if (resumeTries_ == maxResumeTries) return CancelResume();
    GenieTrace(fmt::format("yeniden bağlanma sonrası otomatik başlatma denemesi {}", ++resumeTries_));
    RequestGenieStart();
    resumeAt_ = Now() + resumeRetry;
}

void GenieFamily::HandleGeniePacket(ZoByteBuffer& in) {
    if (in.Size() < 2 || in.ReadUInt8() != ownMode) return;
    int sub = in.ReadUInt8();
    switch (sub) {
        case Options:
            // A shorter block is dropped whole, so options_ holds either nothing or exactly 100
            // bytes.
            if (in.Remaining() < optionsLength) return;
            options_ = in.ReadBytes(optionsLength);
            return OnGenieChanged();
        case Start:
        case Stop:
            return HandleSwitch(sub == Start, in);
        case Hours:
            return HandleHours(in);
        case PlayerMode:
            return HandlePlayerMode(in);
    }
}

void GenieFamily::HandleSwitch(bool on, ZoByteBuffer& in) {
    constexpr int accepted = 1;
    if (in.Remaining() < 2 || in.ReadUInt16() != accepted) return;
    // The hours may be absent; then the last known value stays.
    if (in.Remaining() >= 2) hours_ = in.ReadUInt16();
    // Compared before active_ is overwritten, so a repeated packet leaves no second trace line.
    if (on != active_)
        GenieTrace(fmt::format("{} (paket {}, saat {}) neden: {}", on ? "AÇILDI" : "KAPANDI",
                               int(on ? Start : Stop), hours_, TraceCause()));
    active_ = on;
    OnGenieChanged();
}

void GenieFamily::HandleHours(ZoByteBuffer& in) {
    if (in.Remaining() < 2) return;
    hours_ = in.ReadUInt16();
    // Zero hours end the mode without a stop packet, but hours above zero do not start it.
    if (hours_ == 0 && std::exchange(active_, false)) GenieTrace("KAPANDI (süre paketi 0 saat)");
    OnGenieChanged();
}

void GenieFamily::HandlePlayerMode(ZoByteBuffer& in) {
    if (in.Remaining() < 3) return;
    std::uint16_t user = in.ReadUInt16();
    bool on = in.ReadUInt8() != 0;
    if (auto* player = link_.Session().Nearby().FindPlayer(user)) player->GenieActive = on;
    // Raised even if the player is not known nearby.
    OnPlayerGenieChanged(user, on);
}

void GenieFamily::HandleBlockedNpcs(ZoByteBuffer& in) {
    in.Skip(2);
    int count = in.ReadUInt16();
    // Checked before the old set is cleared, so a truncated list changes nothing: a count of 5
    // needs 10 more bytes.
    if (in.Remaining() < 2 * count) return;
    blockedNpcs_.clear();
    while (count-- > 0) blockedNpcs_.insert(in.ReadUInt16());
}

void GenieFamily::TraceRequest(const char* what) {
    ownRequest_ = what;
    ownRequestAt_ = Now();
    GenieTrace(fmt::format("istek gönderildi: {}", what));
}

std::string GenieFamily::TraceCause() const {
    // The first character is the terminator until a request has been made. After that, a change 2
    // seconds later counts as the player's own, one after 4 seconds as the server's.
    bool own = *ownRequest_ && Now() - ownRequestAt_ < ownRequestWindow;
    return own ? fmt::format("bizim isteğimiz ({})", ownRequest_) : "SUNUCU KENDİLİĞİNDEN";
}

void GenieFamily::GenieTrace(std::string_view text) {
    auto& session = link_.Session();
    auto line = fmt::format("{} {} zone={} ping={} | {}", Clock::LocalTime("%H:%M:%S.%f"),
                            session.Entry().SelectedCharacterName(), session.Zones().SelectedZone(),
                            session.Heartbeat().PingMs(), text);
    Log::Info("ZOMOBILE_GENIE_TRACE: {}", line);
    Files::AppendLine(Files::PersistentFolder() / "genie_trace.txt", line);
    session.Chat().OnInfoMessage(fmt::format("[Genie] {} {}", Clock::LocalTime("%H:%M:%S"), text), 0xFFD27F,
                                 InfoChannel::Information);
}

}  // namespace ZoMobile
