#pragma once

#include <cstdint>
#include <string>

#include "net/packet.h"

namespace ZoMobile {

/// Takes what happens on a wire, on whatever thread that notices it.
class WireReports {
public:
    virtual ~WireReports() = default;
    /// False when the owner has given up meanwhile; the wire then ends.
    virtual bool Opened() = 0;
    virtual void Received(ZoPacket packet) = 0;
    virtual void ReceivedBytes(std::size_t count) = 0;
    /// Too much waits to be handled; the other side has to wait, too.
    virtual bool Full() const = 0;
    virtual void Garbled(std::string error) = 0;
    /// The other side has closed in order, or (`faulted`) something went wrong.
    virtual void Ended(std::string reason, bool faulted) = 0;
};

/// Carries the packets of one connection: a socket, or the script of a test.
class Wire {
public:
    virtual ~Wire() = default;
    virtual void Send(std::uint8_t opcode, ByteSpan payload) = 0;
    virtual void EnableCrypto(std::uint64_t serverKey) = 0;
    /// From any thread; what was sent before still goes out if the socket takes it at once.
    virtual void Close() = 0;
};

}  // namespace ZoMobile
