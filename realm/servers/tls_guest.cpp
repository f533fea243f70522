/*
 * Puts TLS between the loop and a guest that deals in plain bytes, with two memory buffers in
 * place of a socket. Receive fills the one that the library reads from and passes deciphered text
 * to Hear. What the library writes to the other, handshake included, PassOn moves to the guest's
 * unsent bytes.
 */
#include "realm/servers/tls_guest.h"

#include <openssl/err.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

#include "base/crypto.h"

namespace ZoMobile::Realm {

static Bytes Drain(BIO* memory) {
    Bytes bytes(BIO_ctrl_pending(memory));
    if (!bytes.empty()) BIO_read(memory, bytes.data(), static_cast<int>(bytes.size()));
    return bytes;
}

Certificate::Certificate() : context_(SSL_CTX_new(TLS_server_method())) {
    constexpr long Day = 24 * 3600;
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
    X509_NAME* name = X509_get_subject_name(certificate);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, AsBytes("localhost").data(), -1, -1, 0);
    X509_set_issuer_name(certificate, name);
    X509_gmtime_adj(X509_getm_notBefore(certificate), -Day);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 30 * Day);
    X509_set_pubkey(certificate, key);
    // Signs the fields as they stand, so all of them must be set before.
    X509_sign(certificate, key, EVP_sha256());
    SSL_CTX_use_certificate(context_, certificate);
    SSL_CTX_use_PrivateKey(context_, key);

    BIO* memory = BIO_new(BIO_s_mem());
    i2d_X509_bio(memory, certificate);
    // Drain empties the buffer, so the PEM text below does not start with these DER bytes.
    fingerprint_ = LowerHex(Sha256::Of(Drain(memory)));
    PEM_write_bio_X509(memory, certificate);
    pem_ = AsText(Drain(memory));
    BIO_free(memory);
    // The context holds its own references to both, so these can go.
    X509_free(certificate);
    EVP_PKEY_free(key);
}

Certificate::~Certificate() { SSL_CTX_free(context_); }

TlsGuest::TlsGuest(const Certificate& certificate) : tls_(SSL_new(certificate.ServerContext())) {
    // The connection owns both buffers from here on; SSL_free frees them.
    SSL_set_bio(tls_, BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
    SSL_set_accept_state(tls_);
}

TlsGuest::~TlsGuest() { SSL_free(tls_); }

void TlsGuest::Say(ByteSpan plain) {
    SSL_write(tls_, plain.data(), static_cast<int>(plain.size()));
    PassOn();
}

void TlsGuest::Receive(ByteSpan bytes) {
    BIO_write(SSL_get_rbio(tls_), bytes.data(), static_cast<int>(bytes.size()));
    std::array<std::uint8_t, 4096> plain;
    int count;
    // SSL_get_error also looks at the thread's error queue, where an old entry from another
    // connection would pass for a failure of this one.
    while (ERR_clear_error(), (count = SSL_read(tls_, plain.data(), plain.size())) > 0)
        Hear(ByteSpan(plain).first(static_cast<std::size_t>(count)));
    // Wanting more input is the normal end of the loop. On a closed or broken connection the guest
    // leaves, yet PassOn still hands over the last records.
    if (SSL_get_error(tls_, count) != SSL_ERROR_WANT_READ) Leave();
    PassOn();
}

void TlsGuest::PassOn() { Write(Drain(SSL_get_wbio(tls_))); }

}  // namespace ZoMobile::Realm
