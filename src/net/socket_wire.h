#pragma once

#include <atomic>
#include <mutex>

#include "net/frames.h"
#include "net/relay.h"
#include "net/wire.h"

namespace ZoMobile {

/// A connection's socket with the thread that connects, writes and reads it.
class SocketWire final : public Wire {
public:
    static std::shared_ptr<Wire> Start(const std::string& host, int port,
                                       std::shared_ptr<WireReports> reports);

    void Send(std::uint8_t opcode, ByteSpan payload) override;
    void EnableCrypto(std::uint64_t serverKey) override;
    void Close() override;

private:
    void Run(const Route& route, WireReports& reports);
    void Serve(TcpStream& stream, WireReports& reports);
    /// Writes what the stream takes of it; a new batch is fetched when the last one is out.
    void WriteQueued(TcpStream& stream);
    bool AllWritten() const { return written_ == writing_.size(); }

    WakeSignal wake_;
    std::atomic<bool> closing_{false};
    /// Guards the frames' writer and reader and what waits to be written.
    std::mutex guard_;
    ZoPacketWriter writer_;
    ZoPacketFramer framer_;
    Bytes queued_;

    // Of the thread alone.
    Bytes writing_;
    std::size_t written_ = 0;
};

}  // namespace ZoMobile
