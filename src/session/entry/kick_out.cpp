/*
 * Handles a login refused because the account is still in game: it opens a short-lived connection
 * to the named server, sends the kick request once connected, and tells the caller through Tick
 * when to log in again. Tick must be called regularly, since it also pumps that connection and
 * closes it after four seconds.
 */
#include "session/entry/kick_out.h"

#include <arpa/inet.h>

#include "base/clock.h"
#include "base/log.h"
#include "net/connection.h"
#include "net/opcodes.h"
#include "net/server_settings.h"

namespace ZoMobile {

namespace {

constexpr float retryDelay = 2.5f, socketLifetime = 4;
constexpr int maxSends = 2;

float Now() { return static_cast<float>(Clock::RealSeconds()); }

struct Target {
    std::string host, account;
    int port = 0;
};

/// The server may leave out any of it at the end.
Target ReadTarget(ZoByteBuffer& in) {
    Target target;
    try {
        target.host = in.ReadZoString();
        target.port = in.ReadUInt16();
        target.account = in.ReadZoString();
    } catch (const ShortRead&) {
    }
    return target;
}

}  // namespace

KickOut::KickOut() = default;
KickOut::~KickOut() = default;

void KickOut::Reset(const std::string& loginHost) {
    loginHost_ = loginHost;
    retryAt_ = -1;
    retries_ = sends_ = 0;
    CloseSocket();
}

// Six refusals are accepted, each starting a wait of 2.5 seconds, but only the first two send a
// kick; the others just give the server time. Missing parts of the target fall back to the
// caller's account, the login host and the configured game port.
bool KickOut::HandleAccountInGame(ZoByteBuffer& in, const std::string& account) {
    Target target = ReadTarget(in);
    if (retries_ >= MaxRetries) return false;
    if (target.account.empty()) target.account = account;
    if (!UsableHost(target.host)) target.host = loginHost_;
    if (sends_ < maxSends && !target.host.empty()) {
        Send(target.host, target.port ? target.port : ServerSettings::Read().gamePort, target.account);
        ++sends_;
    }
    ++retries_;
    retryAt_ = Now() + retryDelay;
    Log::Info("ZOMOBILE_KICKOUT: account in game, kick={} retry={}", sends_, retries_);
    return true;
}

bool KickOut::UsableHost(const std::string& host) {
    if (host.empty()) return false;
    if (in6_addr v6; inet_pton(AF_INET6, host.c_str(), &v6) == 1) return !IN6_IS_ADDR_LOOPBACK(&v6);
    in_addr v4;
    if (inet_pton(AF_INET, host.c_str(), &v4) != 1) return true;  // a name
    std::uint32_t address = ntohl(v4.s_addr), first = address >> 24;
    // Excludes ranges that have no meaning outside their own network. The shift by 20 keeps twelve
    // bits, so 0xAC1 matches a first octet of 172 with a second from 16 to 31.
    return first != 0 && first != 10 && first != 127 && address >> 20 != 0xAC1 && address >> 16 != 0xC0A8;
}

void KickOut::Send(const std::string& host, int port, const std::string& account) {
    CloseSocket();
    connection_ = std::make_shared<ZoConnection>();
    closeAt_ = Now() + socketLifetime;
    connection_->OnConnected.Subscribe([this, made = connection_.get(), account] {
        // A connection replaced in the meantime must not send its request.
        if (made == connection_.get()) made->SendRaw(WizKickout, ZoByteBuffer::Of(LatinText{account}));
    });
    connection_->Connect(host, port);
}

void KickOut::CloseSocket() {
    closeAt_ = -1;
    // The member is emptied first, so a callback raised by Disconnect no longer finds this
    // connection current.
    if (auto connection = std::exchange(connection_, nullptr)) connection->Disconnect("kickout_done");
}

bool KickOut::Tick() {
    // The local copy keeps the connection alive while it is pumped, even if a callback replaces
    // the member.
    if (auto connection = connection_) connection->Pump();
    if (connection_ && Now() >= closeAt_) CloseSocket();
    if (retryAt_ < 0 || Now() < retryAt_) return false;
    // Cleared so that each scheduled retry is reported once.
    retryAt_ = -1;
    return true;
}

}  // namespace ZoMobile
