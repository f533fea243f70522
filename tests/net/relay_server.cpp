#include "tests/net/relay_server.h"

#include <arpa/inet.h>
#include <openssl/evp.h>
#include <openssl/x509.h>
#include <sys/socket.h>
#include <unistd.h>

#include "base/crypto.h"
#include "base/threads.h"

namespace ZoMobile {

RelayServer::RelayServer(bool tls) {
    if (tls) MakeCertificate();
    listener_ = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(listener_, reinterpret_cast<sockaddr*>(&address), size);
    listen(listener_, 8);
    getsockname(listener_, reinterpret_cast<sockaddr*>(&address), &size);
    port_ = ntohs(address.sin_port);
    thread_ = StartThread("Relay", [this] { Run(); });
}

RelayServer::~RelayServer() {
    shutdown(listener_, SHUT_RDWR);
    thread_.join();
    close(listener_);
    SSL_CTX_free(context_);
}

std::vector<std::string> RelayServer::Preambles() {
    std::lock_guard lock(guard_);
    return preambles_;
}

void RelayServer::MakeCertificate() {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_gmtime_adj(X509_getm_notBefore(certificate), 0);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_sign(certificate, key, EVP_sha256());
    std::uint8_t* der = nullptr;
    int length = i2d_X509(certificate, &der);
    fingerprint_ = LowerHex(Sha256::Of(ByteSpan(der, static_cast<std::size_t>(length))));
    OPENSSL_free(der);
    context_ = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate(context_, certificate);
    SSL_CTX_use_PrivateKey(context_, key);
    X509_free(certificate);
    EVP_PKEY_free(key);
}

void RelayServer::Run() {
    int client;
    while ((client = accept(listener_, nullptr, nullptr)) >= 0) {
        Serve(client);
        close(client);
    }
}

void RelayServer::Serve(int client) {
    SSL* tls = context_ ? SSL_new(context_) : nullptr;
    if (tls) SSL_set_fd(tls, client);
    auto read = [&](void* into, int size) {
        return tls ? SSL_read(tls, into, size) : static_cast<int>(recv(client, into, std::size_t(size), 0));
    };
    char preamble[5];
    if ((!tls || SSL_accept(tls) == 1) && read(preamble, sizeof preamble) == sizeof preamble) {
        {
            std::lock_guard lock(guard_);
            preambles_.emplace_back(preamble, sizeof preamble);
        }
        // A plain relay makes nothing of the start of a TLS conversation.
        char heard[4096];
        for (int size; preamble[0] == 'Z' && (size = read(heard, sizeof heard)) > 0;)
            if (tls)
                SSL_write(tls, heard, size);
            else
                send(client, heard, std::size_t(size), 0);
    }
    SSL_free(tls);
}

}  // namespace ZoMobile
