/*
 * Opens a connection to a server, either directly or through the relay on the same host. Route::To
 * picks the target from the port and the deployment values, and Open tries the ways in the order
 * that preferRelay suggests. One OpenRelay makes a single attempt and throws; the other calls it
 * with TLS, then without, and turns runtime errors into an empty result. All routes of the process
 * share preferRelay.
 */
#include "net/relay.h"

#include <atomic>
#include <charconv>

#include "base/deployment.h"
#include "base/log.h"
#include "net/server_settings.h"

namespace ZoMobile {

using namespace std::chrono_literals;

namespace {

// A direct attempt gets half the time when the relay can still follow it. RelayLimit applies to
// connecting and to the TLS handshake separately.
constexpr auto DirectLimit = 6s, LimitWithoutRelay = 12s, RelayLimit = 8s;

/// The last direct connect needed the relay, and so will the next one.
std::atomic<bool> preferRelay{false};

// Five bytes, the highest of the number first: "01020304" for Login becomes 01 02 03 04 01.
Bytes Preamble(const std::string& digits, Route::RelayTarget target) {
    std::uint32_t magic = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), magic, 16);
    Bytes bytes;
    for (int shift = 24; shift >= 0; shift -= 8) bytes.push_back(static_cast<std::uint8_t>(magic >> shift));
    bytes.push_back(static_cast<std::uint8_t>(target));
    return bytes;
}

}  // namespace

static const Deployment::Section<RelaySettings> section("relay");
RelaySettings RelaySettings::Read() { return section.Read(); }

Route Route::To(const std::string& host, int port) {
    auto relay = RelaySettings::Read();
    auto servers = ServerSettings::Read();
    auto target = RelayTarget::None;
    // Without a preamble the target stays None, and Open then never tries the relay. The same goes
    // for a port that belongs to neither server.
    if (!relay.preamble.empty()) {
        if (port == servers.loginPort) target = RelayTarget::Login;
        if (port == servers.gamePort) target = RelayTarget::Game;
    }
    return {host, port, target, std::move(relay)};
}

bool Route::PrefersRelay() { return preferRelay; }

TcpStream Route::Open(const WakeSignal& cancel) const {
    if (target == RelayTarget::None) return TcpStream::Connect(host, port, LimitWithoutRelay, cancel);
    if (preferRelay) {
        if (auto stream = OpenRelay(cancel)) return std::move(*stream);
        // The direct way gets its turn again, now and for later connections, unless the relay has
        // to help out once more.
        preferRelay = false;
    }
    // Call this only from a catch block: its bare `throw` passes on the direct error with its own
    // type when the relay fails too.
    auto byRelay = [&](const std::exception& directError) {
        auto stream = OpenRelay(cancel);
        if (!stream) throw;
        preferRelay = true;
        Log::Info("ZOMOBILE_BRIDGE: doğrudan bağlantı yok, köprü kullanılıyor ({})", directError.what());
        return std::move(*stream);
    };
    try {
        return TcpStream::Connect(host, port, DirectLimit, cancel);
    } catch (const SocketError& error) {
        return byRelay(error);
    } catch (const ConnectTimeout& error) {
        return byRelay(error);
    }
}

std::optional<TcpStream> Route::OpenRelay(const WakeSignal& cancel) const {
    for (bool secure : {true, false}) {
        const char* mode = secure ? "TLS" : "düz";
        try {
            // Each round makes a new connection; the stream of a failed attempt has been closed
            // with its object.
            TcpStream stream = OpenRelay(secure, cancel);
            Log::Info("ZOMOBILE_BRIDGE: köprü açık ({}, hedef {})", mode, int(target));
            return stream;
        } catch (const CertificateRefused& error) {
            // Whoever answers with a foreign certificate must not get the conversation without TLS either.
            Log::Warn("ZOMOBILE_BRIDGE: köprü ({}) olmadı: {}", mode, error.what());
            return std::nullopt;
        } catch (const std::runtime_error& error) {
            Log::Warn("ZOMOBILE_BRIDGE: köprü ({}) olmadı: {}", mode, error.what());
        }
    }
    return std::nullopt;
}

TcpStream Route::OpenRelay(bool secure, const WakeSignal& cancel) const {
    TcpStream stream = TcpStream::Connect(host, relay.port, RelayLimit, cancel);
    stream.KeepAlive();
    if (secure) stream.StartTls(relay.serverName, relay.certificateSha256, RelayLimit, cancel);
    // So few bytes always fit into a new socket.
    Bytes preamble = Preamble(relay.preamble, target);
    // Write may take less than it is given, so a partly sent preamble counts as a failed attempt.
    if (stream.Write(preamble) != preamble.size()) throw SocketError("the relay takes no data");
    return stream;
}

}  // namespace ZoMobile
