#pragma once

#include <chrono>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>

#include "base/bytes.h"

namespace ZoMobile {

struct SocketError : std::runtime_error {
    using std::runtime_error::runtime_error;
};
/// The host is there, but nobody listens at that port.
struct ConnectionRefused : SocketError {
    using SocketError::SocketError;
};
struct ConnectTimeout : std::runtime_error {
    using std::runtime_error::runtime_error;
};
/// The other side's certificate is not the pinned one, or not trusted.
struct CertificateRefused : SocketError {
    using SocketError::SocketError;
};
/// What was waited for is no longer wanted.
struct Cancelled : std::exception {};

/// Ends the waiting of another thread. A call before it waits counts.
class WakeSignal {
public:
    WakeSignal();
    ~WakeSignal();
    WakeSignal(const WakeSignal&) = delete;
    void Wake() const;
    void Clear() const;
    int Descriptor() const { return descriptor_; }

private:
    int descriptor_;
};

/// A TCP connection that never blocks but in Wait, with or without TLS on it.
class TcpStream {
public:
    using Limit = std::chrono::milliseconds;

    /// Throws SocketError, ConnectTimeout, or Cancelled once `cancel` is woken.
    static TcpStream Connect(const std::string& host, int port, Limit limit, const WakeSignal& cancel);
    /// Of an accepted or connected socket.
    explicit TcpStream(int descriptor);
    ~TcpStream();
    TcpStream(TcpStream&&) noexcept;
    TcpStream& operator=(TcpStream&&) noexcept;

    /// TLS 1.2 with a server that shows the certificate with this SHA-256 fingerprint (lower-case hexadecimal
    /// digits); nothing else about the certificate counts.
    void StartTls(const std::string& serverName, const std::string& fingerprint, Limit limit,
                  const WakeSignal& cancel);
    /// TLS 1.2 or newer with a server whose certificate the system trusts for this name or address.
    void StartTrustedTls(const std::string& host, Limit limit, const WakeSignal& cancel);
    bool Secure() const;
    int Descriptor() const;

    void KeepAlive();
    /// Fails once the other side has not confirmed what was written for that long.
    void GiveUpAfter(Limit silence);
    /// How many bytes came, 0 when none are there yet; nothing once the other side has closed.
    std::optional<std::size_t> Read(std::span<std::uint8_t> into);
    /// How many bytes it took; 0 when it is full.
    std::size_t Write(ByteSpan bytes);
    /// Until there is something to read, `wake` is woken, or (`toWrite`) there is room to write.
    void Wait(const WakeSignal& wake, bool toWrite) const;
    /// The same without reading, and not for long.
    void Rest(const WakeSignal& wake, bool toWrite) const;

private:
    struct Inner;
    std::unique_ptr<Inner> inner_;
};

}  // namespace ZoMobile
