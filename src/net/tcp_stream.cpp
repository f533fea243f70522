/*
 * Carries bytes over a non-blocking TCP socket, with TLS if wanted. Connect yields the stream,
 * StartTls or StartTrustedTls may then put TLS on it, and from there on Read and Write go through
 * OpenSSL. Both return 0 for "not now", after which the caller can use Wait or Rest. WakeSignal is
 * polled beside the socket so that another thread can interrupt: connecting and shaking hands then
 * throw Cancelled and leave the signal set, while Wait and Rest clear it.
 */
#include "net/tcp_stream.h"

#include <fcntl.h>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <array>
#include <cerrno>
#include <csignal>
#include <system_error>

#include "base/crypto.h"
#include "net/certificates.h"

namespace ZoMobile {

namespace {

using SteadyClock = std::chrono::steady_clock;

[[noreturn]] void Fail(int error) {
    std::string text = std::generic_category().message(error);
    if (error == ECONNREFUSED) throw ConnectionRefused(text);
    throw SocketError(text);
}

void SwitchOn(int descriptor, int level, int option) {
    int on = 1;
    setsockopt(descriptor, level, option, &on, sizeof on);
}

/// False when the time is over; throws Cancelled once `cancel` is woken.
bool WaitFor(int descriptor, short events, SteadyClock::time_point deadline, const WakeSignal& cancel) {
    while (true) {
        // Worked out anew each round, so signals that interrupt poll cannot stretch the deadline.
        // Rounding up keeps a last 0.4 ms from counting as over.
        auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - SteadyClock::now()).count();
        if (left <= 0) return false;
        pollfd waiting[] = {{descriptor, events, 0}, {cancel.Descriptor(), POLLIN, 0}};
        if (poll(waiting, 2, static_cast<int>(left)) < 0 && errno != EINTR) Fail(errno);
        // Tested first, so cancelling wins when the socket is ready as well.
        if (waiting[1].revents) throw Cancelled();
        if (waiting[0].revents) return true;
    }
}

// Owns the list from getaddrinfo, so every way out of Connect frees it. The lookup itself blocks
// and heeds neither deadline nor cancel signal.
struct Addresses {
    Addresses(const std::string& host, int port) {
        addrinfo hints{};
        hints.ai_socktype = SOCK_STREAM;
        int error = getaddrinfo(host.c_str(), std::to_string(port).c_str(), &hints, &first);
        if (error) throw SocketError(gai_strerror(error));
    }
    ~Addresses() { freeaddrinfo(first); }
    Addresses(const Addresses&) = delete;
    addrinfo* first = nullptr;
};

}  // namespace

// The eventfd keeps a count, so a wake-up before the poll is not lost and several melt into one.
// Being non-blocking, it lets Clear return at once when there was none.
WakeSignal::WakeSignal() : descriptor_(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {
    if (descriptor_ < 0) Fail(errno);
}
WakeSignal::~WakeSignal() { close(descriptor_); }
void WakeSignal::Wake() const { eventfd_write(descriptor_, 1); }
void WakeSignal::Clear() const {
    eventfd_t count;
    eventfd_read(descriptor_, &count);
}

// Nobody waits for the thread of a connection, so the library must not take itself down when the process
// ends.
[[maybe_unused]] static const int tlsStays = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);
// It writes without MSG_NOSIGNAL; to a side that has hung up, that would end the whole process.
[[maybe_unused]] static const auto hangUpsAreErrors = std::signal(SIGPIPE, SIG_IGN);

static void ForgetErrors() {
    // SSL_get_error also looks at the thread's error queue, where leftovers would be taken for the
    // next call's failure. The cleared errno lets TlsResult recognise a failure without a system
    // error.
    ERR_clear_error();
    errno = 0;
}

// Owns the socket and what TLS needs on top. `tls` stays empty until a handshake has succeeded,
// which is what Secure, Read and Write go by.
struct TcpStream::Inner {
    explicit Inner(int socket) : descriptor(socket) {
        fcntl(descriptor, F_SETFL, fcntl(descriptor, F_GETFL) | O_NONBLOCK);
        SwitchOn(descriptor, IPPROTO_TCP, TCP_NODELAY);
    }
    ~Inner() {
        // Must come before close, as it still sends TLS's closing message over the descriptor. It
        // does not wait for the other side's.
        if (tls) SSL_shutdown(tls.get());
        close(descriptor);
    }

    SSL_CTX* NewContext();
    void ShakeHands(const std::string& serverName, const char* refusal, Limit limit,
                    const WakeSignal& cancel);

    /// 0 when TLS must wait for the socket; throws on anything worse than that or an orderly end.
    std::optional<std::size_t> TlsResult(int result) const {
        if (result > 0) return static_cast<std::size_t>(result);
        // Saved at once, before another library call can change it.
        int systemError = errno;
        switch (SSL_get_error(tls.get(), result)) {
            case SSL_ERROR_WANT_READ:
            case SSL_ERROR_WANT_WRITE:
                return 0;
            case SSL_ERROR_ZERO_RETURN:
                return std::nullopt;
            case SSL_ERROR_SYSCALL:
                // Counts as an end, as a reset does in the plain branch of Read.
                if (!systemError || systemError == ECONNRESET) return std::nullopt;
                Fail(systemError);
        }
        unsigned long error = ERR_get_error();
        // The other side closed the connection without TLS's closing message; that too is reported
        // as an end.
        if (ERR_GET_REASON(error) == SSL_R_UNEXPECTED_EOF_WHILE_READING) return std::nullopt;
        throw SocketError(ERR_error_string(error, nullptr));
    }

    int descriptor;
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context{nullptr, SSL_CTX_free};
    std::unique_ptr<SSL, decltype(&SSL_free)> tls{nullptr, SSL_free};
};

TcpStream::TcpStream(int descriptor) : inner_(std::make_unique<Inner>(descriptor)) {}
TcpStream::~TcpStream() = default;
TcpStream::TcpStream(TcpStream&&) noexcept = default;
TcpStream& TcpStream::operator=(TcpStream&&) noexcept = default;

TcpStream TcpStream::Connect(const std::string& host, int port, Limit limit, const WakeSignal& cancel) {
    // One deadline for everything, set before the lookup: if that takes 2 of 6 seconds, 4 remain
    // for all addresses together.
    auto deadline = SteadyClock::now() + limit;
    Addresses addresses(host, port);
    int error = 0;
    for (const addrinfo* address = addresses.first; address; address = address->ai_next) {
        int descriptor = socket(address->ai_family, SOCK_STREAM | SOCK_CLOEXEC, 0);
        if (descriptor < 0) {
            error = errno;
            continue;
        }
        // From here the stream owns the descriptor and closes it on every failure. It also makes
        // it non-blocking, which is why connect may answer EINPROGRESS.
        TcpStream stream(descriptor);
        if (connect(descriptor, address->ai_addr, address->ai_addrlen) == 0) return stream;
        error = errno;
        if (error != EINPROGRESS) continue;
        if (!WaitFor(descriptor, POLLOUT, deadline, cancel))
            throw ConnectTimeout("TCP connection timed out (" + host + ":" + std::to_string(port) + ")");
        socklen_t size = sizeof error;
        // Writable only means that the attempt is over; this tells whether it worked.
        getsockopt(descriptor, SOL_SOCKET, SO_ERROR, &error, &size);
        if (!error) return stream;
    }
    // Reports the error of the last address tried.
    Fail(error);
}

/// Decides about the server's certificate in place of OpenSSL's own checks.
static int IsPinned(X509_STORE_CTX* offered, void* fingerprint) {
    std::array<std::uint8_t, EVP_MAX_MD_SIZE> digest;
    unsigned size = 0;
    X509* certificate = X509_STORE_CTX_get0_cert(offered);
    if (!certificate || !X509_digest(certificate, EVP_sha256(), digest.data(), &size)) return 0;
    // The digest covers the whole certificate, so a renewed one needs a new fingerprint even if
    // its key stays. Upper-case digits in the setting would never match.
    return LowerHex(ByteSpan(digest).first(size)) == *static_cast<const std::string*>(fingerprint);
}

// The common ground of both ways to start TLS. Callers must add their certificate rules before
// ShakeHands, because a session takes over the context's settings when it is created.
SSL_CTX* TcpStream::Inner::NewContext() {
    context.reset(SSL_CTX_new(TLS_client_method()));
    SSL_CTX_set_min_proto_version(context.get(), TLS1_2_VERSION);
    SSL_CTX_set_options(context.get(), SSL_OP_NO_RENEGOTIATION);
    // Lets a write take part of the data, and lets a repeated one pass the same bytes from another
    // address.
    SSL_CTX_set_mode(context.get(), SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
    SSL_CTX_set_verify(context.get(), SSL_VERIFY_PEER, nullptr);
    return context.get();
}

void TcpStream::StartTls(const std::string& serverName, const std::string& fingerprint, Limit limit,
                         const WakeSignal& cancel) {
    // OpenSSL gets only a pointer to this copy, which therefore has to live until ShakeHands
    // returns.
    std::string pin = fingerprint;
    SSL_CTX* context = inner_->NewContext();
    SSL_CTX_set_max_proto_version(context, TLS1_2_VERSION);
    SSL_CTX_set_cert_verify_callback(context, IsPinned, &pin);
    inner_->ShakeHands(serverName, "the certificate is not the pinned one", limit, cancel);
}

void TcpStream::StartTrustedTls(const std::string& host, Limit limit, const WakeSignal& cancel) {
    SSL_CTX* context = inner_->NewContext();
    std::error_code unknown;
    // An empty path means the system's certificates, otherwise it is a directory or a file. With
    // the error code, is_directory answers false instead of throwing.
    if (const auto& store = Certificates::Store(); store.empty())
        SSL_CTX_set_default_verify_paths(context);
    else if (is_directory(store, unknown))
        SSL_CTX_load_verify_dir(context, store.c_str());
    else
        SSL_CTX_load_verify_file(context, store.c_str());
    X509_VERIFY_PARAM* wanted = SSL_CTX_get0_param(context);
    // The host is tried as an IP address first and as a name only if it is none. An empty one is
    // refused here, since OpenSSL would take it as no name check at all.
    if (host.empty() || (!X509_VERIFY_PARAM_set1_ip_asc(wanted, host.c_str()) &&
                         !X509_VERIFY_PARAM_set1_host(wanted, host.data(), host.size())))
        throw CertificateRefused("no certificate can have this name");
    inner_->ShakeHands(host, "the certificate is not trusted", limit, cancel);
}

void TcpStream::Inner::ShakeHands(const std::string& serverName, const char* refusal, Limit limit,
                                  const WakeSignal& cancel) {
    auto deadline = SteadyClock::now() + limit;
    ForgetErrors();
    // Kept local until the handshake is done, so a failure frees it and the destructor sends no
    // closing message for it.
    std::unique_ptr<SSL, decltype(&SSL_free)> fresh(SSL_new(context.get()), SSL_free);
    SSL_set_fd(fresh.get(), descriptor);
    SSL_set_tlsext_host_name(fresh.get(), serverName.c_str());
    int result;
    while ((result = SSL_connect(fresh.get())) != 1) {
        int wanted = SSL_get_error(fresh.get(), result);
        if (wanted != SSL_ERROR_WANT_READ && wanted != SSL_ERROR_WANT_WRITE) {
            unsigned long error = ERR_get_error();
            // Has a type of its own because Route::OpenRelay must not go on without TLS after it,
            // as it does after other failures.
            if (ERR_GET_REASON(error) == SSL_R_CERTIFICATE_VERIFY_FAILED) throw CertificateRefused(refusal);
            throw SocketError(error ? ERR_error_string(error, nullptr) : "no TLS answer");
        }
        if (!WaitFor(descriptor, wanted == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT, deadline, cancel))
            throw SocketError("no TLS answer in time");
    }
    tls = std::move(fresh);
}

bool TcpStream::Secure() const { return inner_->tls != nullptr; }
int TcpStream::Descriptor() const { return inner_->descriptor; }
void TcpStream::KeepAlive() { SwitchOn(inner_->descriptor, SOL_SOCKET, SO_KEEPALIVE); }

void TcpStream::GiveUpAfter(Limit silence) {
    const auto limit = static_cast<unsigned>(silence.count());
    // Limits how long sent data may stay unacknowledged; the option counts in milliseconds.
    setsockopt(inner_->descriptor, IPPROTO_TCP, TCP_USER_TIMEOUT, &limit, sizeof limit);
}

std::optional<std::size_t> TcpStream::Read(std::span<std::uint8_t> into) {
    if (inner_->tls) {
        ForgetErrors();
        return inner_->TlsResult(SSL_read(inner_->tls.get(), into.data(), int(into.size())));
    }
    ssize_t count = recv(inner_->descriptor, into.data(), into.size(), 0);
    if (count > 0) return static_cast<std::size_t>(count);
    // A 0 from recv is the end of the stream, unlike the 0 returned below, so `into` must not be
    // empty.
    if (count == 0 || errno == ECONNRESET) return std::nullopt;
    if (errno != EAGAIN && errno != EINTR) Fail(errno);
    return 0;
}

std::size_t TcpStream::Write(ByteSpan bytes) {
    if (bytes.empty()) return 0;
    if (inner_->tls) {
        ForgetErrors();
        auto taken = inner_->TlsResult(SSL_write(inner_->tls.get(), bytes.data(), int(bytes.size())));
        // For a writer the other side's end is an error, reported as a broken pipe.
        if (!taken) Fail(EPIPE);
        return *taken;
    }
    ssize_t count = send(inner_->descriptor, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    if (count >= 0) return static_cast<std::size_t>(count);
    if (errno != EAGAIN && errno != EINTR) Fail(errno);
    return 0;
}

static void Poll(int descriptor, short events, const WakeSignal& wake, int milliseconds) {
    pollfd waiting[] = {{wake.Descriptor(), POLLIN, 0}, {descriptor, events, 0}};
    // Without events the socket is left out entirely: poll reports hang-ups even when not asked,
    // and would then return at once every time.
    poll(waiting, events ? 2 : 1, milliseconds);
    // Clearing uses up the wake-up, so the caller has to look at its own state again after each
    // return.
    if (waiting[0].revents) wake.Clear();
}

void TcpStream::Wait(const WakeSignal& wake, bool toWrite) const {
    Poll(inner_->descriptor, toWrite ? POLLIN | POLLOUT : POLLIN, wake, -1);
}

void TcpStream::Rest(const WakeSignal& wake, bool toWrite) const {
    // Incoming data is not waited for, as unread bytes would end the rest immediately. After 20 ms
    // the caller gets to look again in any case.
    Poll(inner_->descriptor, toWrite ? POLLOUT : 0, wake, 20);
}

}  // namespace ZoMobile
