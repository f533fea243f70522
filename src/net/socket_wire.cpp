/*
 * Runs one connection on a thread of its own. Run opens the route and reports how it ends, and
 * Serve alternates between writing and reading until Close, an error or the server's end. Send
 * encodes into queued_ under guard_, Close sets a flag, and both wake the thread.
 */
#include "net/socket_wire.h"

#include <array>

#include "base/async/threads.h"
#include "base/log.h"

namespace ZoMobile {

std::shared_ptr<Wire> SocketWire::Start(const std::string& host, int port,
                                        std::shared_ptr<WireReports> reports) {
    // The thread's copy of this pointer keeps the object alive until Run returns. Route::To is
    // evaluated in the capture, thus still on the caller's thread.
    auto wire = std::make_shared<SocketWire>();
    // The thread ends by itself after Close; looking up a name may keep it until then, and nobody waits for
    // it.
    StartThread("ZoConnection", [wire, reports = std::move(reports), route = Route::To(host, port)] {
        wire->Run(route, *reports);
    }).detach();
    return wire;
}

void SocketWire::Send(std::uint8_t opcode, ByteSpan payload) {
    {
        std::lock_guard lock(guard_);
        if (!writer_.Encode(opcode, payload, queued_)) {
            Log::Warn("ZOMOBILE_NET: packet 0x{:02X} of {} bytes is too long to send", opcode,
                      payload.size());
            return;
        }
    }
    wake_.Wake();
}

void SocketWire::EnableCrypto(std::uint64_t serverKey) {
    // Both directions switch under one lock. Packets already in queued_ stay as they were encoded.
    TqCryption cipher(CipherSettings::Read(), serverKey);
    std::lock_guard lock(guard_);
    writer_.EnableCrypto(cipher);
    framer_.EnableCrypto([cipher](ByteSpan body) { return cipher.DecodeIncomingEncryptedBody(body); });
}

void SocketWire::Close() {
    // The flag comes before the wake-up, else the thread could look too early and go back to
    // waiting.
    closing_ = true;
    wake_.Wake();
}

void SocketWire::Run(const Route& route, WireReports& reports) {
    try {
        TcpStream stream = route.Open(wake_);
        // Else a line that has died without a word holds the player in a frozen world for a quarter of an
        // hour.
        if (!stream.Secure()) stream.GiveUpAfter(std::chrono::seconds(30));
        if (!reports.Opened()) return;
        framer_.PacketParsed = [&](ZoPacket packet) { reports.Received(std::move(packet)); };
        framer_.ProtocolError = [&](std::string error) { reports.Garbled(std::move(error)); };
        try {
            Serve(stream, reports);
        } catch (const SocketError& error) {
            reports.Ended(std::string("io_timeout_or_closed: ") + error.what(), true);
        }
    } catch (const Cancelled&) {
    } catch (const SocketError& error) {
        reports.Ended(std::string("socket_error: ") + error.what(), true);
    } catch (const ConnectTimeout& error) {
        reports.Ended(std::string("connect_timeout: ") + error.what(), true);
    } catch (const std::exception& error) {
        reports.Ended(std::string("unexpected_error: ") + error.what(), true);
    }
}

void SocketWire::Serve(TcpStream& stream, WireReports& reports) {
    std::array<std::uint8_t, 8192> received;
    while (true) {
        // Read before writing, so that packets queued ahead of Close still get one attempt to go
        // out.
        bool last = closing_;
        try {
            WriteQueued(stream);
        } catch (const SocketError& error) {
            if (!stream.Secure()) throw;
            return reports.Ended(std::string("bridge_write_error: ") + error.what(), false);
        }
        if (last) return;
        // While the receiver is full nothing is read; the data stays in the socket, and TCP slows
        // the server down.
        if (reports.Full()) {
            stream.Rest(wake_, !AllWritten());
            continue;
        }
        auto count = stream.Read(received);
        if (!count) return reports.Ended("connection_closed_by_server", false);
        // Only an empty read leads to Wait, because TLS may hold deciphered bytes that polling the
        // socket does not show.
        if (*count == 0) {
            stream.Wait(wake_, !AllWritten());
            continue;
        }
        reports.ReceivedBytes(*count);
        // Callbacks made by Feed run with guard_ held, so they must not call Send or EnableCrypto
        // on this object: the mutex is not recursive.
        std::lock_guard lock(guard_);
        framer_.Feed(ByteSpan(received).first(*count));
    }
}

void SocketWire::WriteQueued(TcpStream& stream) {
    // What was queued meanwhile has had its wake-up already, so it follows at once.
    do {
        if (AllWritten()) {
            writing_.clear();
            written_ = 0;
            std::lock_guard lock(guard_);
            writing_.swap(queued_);
        }
        if (writing_.empty()) return;
        // If 3000 of 5000 bytes are taken, the loop ends and the next call goes on at 3000.
        // writing_ stays unchanged until then, as TLS expects the same bytes again after a write
        // that had to wait.
        written_ += stream.Write(ByteSpan(writing_).subspan(written_));
    } while (AllWritten());
}

}  // namespace ZoMobile
