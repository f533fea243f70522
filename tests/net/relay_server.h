#pragma once

#include <openssl/ssl.h>

#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "realm/servers/tls_guest.h"

namespace ZoMobile {

/// A relay on this machine that says back what it hears after the preamble.
class RelayServer {
public:
    explicit RelayServer(bool tls);
    ~RelayServer();
    RelayServer(const RelayServer&) = delete;

    int Port() const { return port_; }
    /// SHA-256 of its certificate.
    std::string Fingerprint() const { return certificate_ ? certificate_->Fingerprint() : ""; }
    /// The first bytes of each conversation, after TLS if it speaks that.
    std::vector<std::string> Preambles();

private:
    void Run();
    void Serve(int client);

    std::optional<Realm::Certificate> certificate_;
    int listener_ = -1, port_ = 0;
    std::mutex guard_;
    std::vector<std::string> preambles_;
    std::thread thread_;
};

}  // namespace ZoMobile
