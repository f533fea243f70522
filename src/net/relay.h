#pragma once

#include "net/tcp_stream.h"

namespace ZoMobile {

/// A second way to the login and game servers for lines that let only web traffic through; the deployment
/// file's section "relay". It listens on the same host as the server itself.
struct RelaySettings {
    int port = 443;
    std::string serverName;
    std::string certificateSha256;  ///< of its certificate's DER bytes, as 64 lower-case hexadecimal digits
    std::string preamble;           ///< the first four bytes that it expects, as 8 hexadecimal digits

    template <class Visitor>
    void Fields(Visitor& field) {
        field("port", port);
        field("serverName", serverName);
        field("certificateSha256", certificateSha256);
        field("preamble", preamble);
    }
    static RelaySettings Read();
};

/// How to reach one server, by its address or the relay beside it.
struct Route {
    enum class RelayTarget : std::uint8_t { None, Login, Game };

    std::string host;
    int port;
    RelayTarget target;
    RelaySettings relay;

    /// Reads the deployment values: main thread only.
    static Route To(const std::string& host, int port);
    /// Directly, and if that fails by the relay; the relay goes first once it was needed. Throws the errors
    /// of TcpStream::Connect.
    TcpStream Open(const WakeSignal& cancel) const;

    /// The last connection needed the relay, and the next one tries it first.
    static bool PrefersRelay();

private:
    std::optional<TcpStream> OpenRelay(const WakeSignal& cancel) const;
    TcpStream OpenRelay(bool secure, const WakeSignal& cancel) const;
};

}  // namespace ZoMobile
