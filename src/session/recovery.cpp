/*
 * Turns a lost connection or a protocol error into a failed session, and decides which packets
 * count while a reconnect is under way.
 */
#include "session/recovery.h"

#include "base/log.h"
#include "net/packet.h"
#include "session/session.h"

namespace ZoMobile {

namespace {
constexpr std::uint8_t ReconnectOpcode = 0xF6;
}

void RecoveryFamily::HandleLoss(const std::string& reason) {
    lastReason_ = reason;
    Log::Warn("ZOMOBILE_GAME_DISCONNECT: {}", reason);
    link_.Session().Fail("GameServer bağlantısı kesildi: " + reason);
}

void RecoveryFamily::HandleProtocolError(const std::string& error) {
    link_.Session().Fail("GameServer protokol hatası: " + error);
}

bool RecoveryFamily::LetsThrough(const ZoPacket& packet) const {
    // Outside these two phases every packet passes; within them an empty payload is refused before
    // its first byte is looked at.
    if (phase_ != RecoveryPhase::Connecting && phase_ != RecoveryPhase::AwaitingReply) return true;
    auto payload = packet.Payload.View();
    return packet.Opcode == Varlock && !payload.empty() && payload[0] == ReconnectOpcode;
}

}  // namespace ZoMobile
