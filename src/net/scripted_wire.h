/*
 * Replaces the network end of a connection with memory. What the client sends is kept until
 * TakeSent fetches it, while Receive and Drop pass packets and endings straight to the reports, on
 * the calling thread. Nothing is enciphered, and Close has no effect.
 */
#pragma once

#include <mutex>

#include "net/connection.h"
#include "net/wire.h"

namespace ZoMobile {

/// Stands in for a socket: a test says what the server says.
class ScriptedWire final : public Wire, public ZoConnection::Script {
public:
    ScriptedWire(std::string host, int port, std::weak_ptr<WireReports> reports)
        : host_(std::move(host)), port_(port), reports_(std::move(reports)) {}

    void Send(std::uint8_t opcode, ByteSpan payload) override {
        std::lock_guard lock(guard_);
        sent_.emplace_back(opcode, payload);
    }
    void EnableCrypto(std::uint64_t) override {}
    void Close() override {}

    void Receive(std::uint8_t opcode, ByteSpan payload) override {
        // The lock keeps the reports alive during the call; once they are gone, the packet is
        // dropped silently.
        if (auto reports = reports_.lock()) reports->Received(ZoPacket(opcode, payload));
    }
    void Drop(const std::string& reason) override {
        if (auto reports = reports_.lock()) reports->Ended(reason, true);
    }
    std::vector<ZoPacket> TakeSent() override {
        std::lock_guard lock(guard_);
        // Empties the list in the same step, so each packet is handed out once.
        return std::exchange(sent_, {});
    }
    std::string Host() const override { return host_; }
    int Port() const override { return port_; }

private:
    std::string host_;
    int port_;
    std::weak_ptr<WireReports> reports_;
    std::mutex guard_;
    std::vector<ZoPacket> sent_;
};

}  // namespace ZoMobile
