/*
 * Brings a character back into the world after its connection is lost, without a new login.
 * HandleLoss starts a cycle that Tick drives by one deadline: wait, connect, authenticate, await
 * the reply, settle, resume. A failed or overdue step returns to the wait, while a refusal ends
 * the cycle and fails the session. Gameplay stays suspended on the new connection until Resume.
 */
#include "session/entry/recovery.h"

#include <cmath>

#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "net/connection.h"
#include "net/server_settings.h"
#include "session/entry/account.h"
#include "session/entry/entry.h"
#include "session/entry/heartbeat.h"
#include "session/items/loot.h"
#include "session/nearby/nearby.h"
#include "session/nearby/tags.h"
#include "session/party/clan.h"
#include "session/resets.h"
#include "session/self/genie.h"
#include "session/self/movement.h"
#include "session/self/self.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t ReconnectOpcode = 0xF6;
constexpr std::uint8_t sameCharacter = 2;  // the kind of authentication

constexpr float ReconnectDelay = 10;
constexpr float ConnectTimeout = 25;
constexpr float ReconnectReplyTimeout = 60;
constexpr float ReconnectSettle = 3;

enum Result { Accepted = 1, TryLater = 2, Refused = 3 };

float Now() { return static_cast<float>(Clock::RealSeconds()); }

/// The server's words, which stand behind the result.
std::string ReasonOf(ZoByteBuffer& in, const char* fallback) {
    std::string reason;
    try {
        reason = in.ReadZoText();
    } catch (const ShortRead&) {
    }
    return reason.empty() ? fallback : reason;
}

}  // namespace

// Rounded up, so 0.2 seconds left still shows 1; a deadline already passed shows 0.
int RecoveryFamily::ReconnectWaitSeconds() const {
    return CanRetryReconnect() ? std::max(0, static_cast<int>(std::ceil(deadline_ - Now()))) : 0;
}

// Moves only the deadline and leaves the connecting to Tick.
void RecoveryFamily::RetryReconnectNow() {
    if (CanRetryReconnect()) deadline_ = Now();
}

// Phase, deadline and message change together here. What the deadline means depends on the phase:
// a planned next step when waiting or settling, a timeout when connecting or awaiting the reply.
void RecoveryFamily::Enter(RecoveryPhase phase, float seconds, std::string message) {
    phase_ = phase;
    deadline_ = Now() + seconds;
    message_ = std::move(message);
}

void RecoveryFamily::Reset() {
    phase_ = RecoveryPhase::None;
    failed_ = false;
    attempts_ = 0;
    message_.clear();
}

void RecoveryFamily::HandleLoss(const std::string& reason) {
    auto& session = link_.Session();
    lastReason_ = reason;
    Log::Warn("ZOMOBILE_GAME_DISCONNECT: {}{}", reason, ZoConnection::PreferBridge() ? " (köprü)" : "");
    // A loss during recovery only starts another wait; the attempt count and the genie state noted
    // at the first loss are kept.
    if (IsReconnecting()) return ScheduleReconnect();

    // Besides a character really in the world, this asks for what Connect and Authenticate will
    // need: name, password and server address.
    bool recoverable = session.Stage() == SessionStage::InWorld && session.Self().HasSelfInfo() &&
                       !session.Entry().SelectedCharacterName().empty() &&
                       !session.Account().WirePassword().empty() &&
                       !session.Account().ChosenServer().Ip.empty();
    if (!recoverable) return session.Fail("GameServer bağlantısı kesildi: " + reason);

    auto& genie = session.Genie();
    // Must come before the trace, which reads the state noted here; the authentication and Resume
    // read it again later.
    genie.NoteLoss();
    genie.GenieTrace(fmt::format("BAĞLANTI KOPTU: {} (genie {})", reason,
                                 genie.WasActiveAtLoss() ? "açıktı" : "kapalıydı"));
    failed_ = false;
    attempts_ = 0;
    ScheduleReconnect();
    session.SetStage(SessionStage::Reconnecting);
}

void RecoveryFamily::HandleProtocolError(const std::string& error) {
    if (IsReconnecting()) return RejectReconnect("Yeniden bağlantı protokol hatası: " + error);
    // Else the server would keep a character in the world that nobody plays any more.
    DropConnection();
    link_.Session().Fail("GameServer protokol hatası: " + error);
}

// Until the server has accepted, only a Varlock packet whose first byte is the reconnect code
// passes, so no world data reaches a session that is not yet restored. From Settling on everything
// passes.
bool RecoveryFamily::LetsThrough(const ZoPacket& packet) const {
    if (phase_ != RecoveryPhase::Connecting && phase_ != RecoveryPhase::AwaitingReply) return true;
    auto payload = packet.Payload.View();
    return packet.Opcode == Varlock && !payload.empty() && payload[0] == ReconnectOpcode;
}

void RecoveryFamily::DropConnection() {
    auto* old = link_.Game();
    if (!old) return;
    old->SetGameplaySuspended(true);
    old->Disconnect("reconnect_socket_replaced");
    // Comes last, because old is a plain pointer and may not outlive the link's hold on the
    // connection.
    link_.SetGame(nullptr);
}

void RecoveryFamily::ScheduleReconnect() {
    DropConnection();
    link_.Session().Nearby().AwaitOwnPosition(false);
    auto reason = lastReason_.empty() ? "" : fmt::format(" ({})", lastReason_);
    Enter(RecoveryPhase::Waiting, ReconnectDelay,
          fmt::format("Bağlantı kesildi{}. Yeniden bağlanılıyor…", reason));
}

// The final end: with the phase at None, Tick makes no further attempt. The message stays for
// display.
void RecoveryFamily::RejectReconnect(const std::string& message) {
    DropConnection();
    phase_ = RecoveryPhase::None;
    failed_ = true;
    message_ = message;
    link_.Session().Fail(message);
}

void RecoveryFamily::Tick() {
    // Runs outside the recovery phases too, since Resume schedules the genie's return when the
    // phase is already None.
    link_.Session().Genie().TickResume();
    if (link_.Closed() || !IsReconnecting() || Now() < deadline_) return;
    if (phase_ == RecoveryPhase::Waiting) return Connect();
    if (phase_ == RecoveryPhase::Settling && link_.Game() && link_.Game()->Connected()) return Resume();
    // Reached when connecting or the reply took too long, or when the connection was gone at the
    // end of settling.
    ScheduleReconnect();
}

void RecoveryFamily::Connect() {
    ++attempts_;
    Enter(RecoveryPhase::Connecting, ConnectTimeout, "Sunucuya bağlanılıyor…");
    auto connection = link_.Session().Entry().CreateGameConnection(true);
    // Set before Connect, as the callbacks answer only for the link's current connection.
    link_.SetGame(connection);
    connection->Connect(link_.Session().Account().ChosenServer().Ip, ServerSettings::Read().gamePort);
}

void RecoveryFamily::Authenticate() {
    // Keeps a connected event in any other phase from sending the authentication again.
    if (phase_ != RecoveryPhase::Connecting) return;
    Enter(RecoveryPhase::AwaitingReply, ReconnectReplyTimeout,
          "Sunucudan yeniden bağlantı onayı bekleniyor…");
    auto& session = link_.Session();
    link_.Game()->SendReconnectAuthentication(
        ZoByteBuffer::Of(ReconnectOpcode, sameCharacter, LatinText{session.Entry().SelectedCharacterName()},
                         LatinText{session.Account().AccountName()},
                         LatinText{session.Account().WirePassword()}, session.Genie().WasActiveAtLoss()));
}

void RecoveryFamily::HandleReconnectReply(ZoByteBuffer& in) {
    if (!IsReconnecting() || in.Size() < 2) return;
    // This is the reconnect code by which LetsThrough recognised the packet.
    in.Skip(1);
    int result = in.ReadUInt8();
    if (result == Refused) {
        auto reason = ReasonOf(in, "Sunucu yeniden bağlanmayı reddetti.");
        RejectReconnect(
            ContainsIgnoringCase(reason, "server policy")
                ? "Oturum sunucu tarafından kapatıldı. Hesabına başka bir cihazdan giriş yapılmış olabilir."
                : reason);
    } else if (result == TryLater) {
        auto reason = ReasonOf(in, "Önceki oturum kapanıyor; yeniden denenecek.");
        ScheduleReconnect();
        // Set after ScheduleReconnect, which would otherwise overwrite the server's reason with
        // its own text.
        message_ = reason;
    } else if (result == Accepted && phase_ == RecoveryPhase::AwaitingReply) {
        Accept(in);
    }
}

void RecoveryFamily::Accept(ZoByteBuffer& in) {
    if (in.Remaining() < 2)
        return RejectReconnect("Sunucu yeniden bağlantıda karakter kimliğini göndermedi.");
    // The server may assign a new id. The old one is read before it is replaced, because the tags
    // need both to carry their entry over.
    const std::uint16_t before = link_.Session().Self().OwnUserId(), id = in.ReadUInt16();
    link_.Session().Self().SetOwnUserId(id);
    link_.Session().Tags().NoteNewId(before, id);
    // The world may already be asked to change zones while everything else still waits.
    link_.Game()->State().AdvanceTo(GameServerPhase::InGame);
    // Allowed only from here until Resume, while other gameplay packets remain suspended.
    link_.Game()->SetAllowRecoveryZoneAck(true);
    Enter(RecoveryPhase::Settling, ReconnectSettle, "Bağlantı kuruldu. Karakter bilgileri yenileniyor…");
    link_.Session().Nearby().AwaitOwnPosition(true);
    Forget::ForReconnect(link_.Session());
}

// Suspension is lifted first and the stage set to InWorld before the requests at the end, which
// make up for what was missed or lost with the old connection.
void RecoveryFamily::Resume() {
    auto& session = link_.Session();
    link_.Game()->SetGameplaySuspended(false);
    link_.Game()->SetAllowRecoveryZoneAck(false);
    phase_ = RecoveryPhase::None;
    message_.clear();
    session.Movement().Reset();
    // Timers and pending pings belong to the old connection; a leftover ping would spoil the next
    // measurement.
    session.Heartbeat().Restart();
    session.Genie().ScheduleResume();
    session.Genie().GenieTrace(fmt::format("YENİDEN BAĞLANDI (genie devam: {})",
                                           session.Genie().WasActiveAtLoss() ? "evet" : "hayır"));
    session.SetStage(SessionStage::InWorld);
    session.Loot().ResendLootFilters();
    session.Nearby().AskForMissed();
    ClanFamily::OnClanMarkRequestsLost(session);
}

}  // namespace ZoMobile
