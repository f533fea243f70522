#pragma once

#include <string>

#include "realm/servers/server_loop.h"

// The TLS library's context and connection.
struct ssl_ctx_st;
struct ssl_st;

namespace ZoMobile::Realm {

/// A new key with a certificate for "localhost" that it has signed itself.
class Certificate {
public:
    Certificate();
    ~Certificate();
    Certificate(const Certificate&) = delete;

    /// SHA-256, as a deployment file pins it.
    const std::string& Fingerprint() const { return fingerprint_; }
    /// As a store of trusted certificates holds it.
    const std::string& Pem() const { return pem_; }
    ssl_ctx_st* ServerContext() const { return context_; }

private:
    ssl_ctx_st* context_;
    std::string fingerprint_, pem_;
};

/// A guest behind TLS.
class TlsGuest : public Guest {
public:
    explicit TlsGuest(const Certificate& certificate);
    ~TlsGuest() override;

    void Say(ByteSpan plain);

protected:
    virtual void Hear(ByteSpan plain) = 0;

private:
    void Receive(ByteSpan bytes) final;
    void PassOn();

    ssl_st* tls_;
};

}  // namespace ZoMobile::Realm
