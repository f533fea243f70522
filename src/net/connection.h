#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "net/game_phase.h"
#include "net/packet.h"

namespace ZoMobile {

/// One TCP conversation with a login server, a game server or a kick-out host. A thread of its own connects,
/// writes and reads; everything that happens waits in order until the owner calls Pump, and all events are
/// raised there. An object serves one connection attempt; handlers may destroy it.
class ZoConnection {
public:
    enum class ConnectionStatus : std::uint8_t { Disconnected, Connecting, Connected, Faulted };

    /// What the last full second of traffic was like.
    struct Statistics {
        double DispatchMilliseconds = 0, OldestDispatchMilliseconds = 0;
        double PacketsPerSecond = 0, ReceiveKilobytesPerSecond = 0;
        double PeakDispatchMilliseconds = 0, PeakHandlerMilliseconds = 0;
        std::uint8_t SlowestOpcode = 0, BusiestOpcode = 0;
        double BusiestOpcodePerSecond = 0;
    };

    ZoConnection();
    ~ZoConnection();
    ZoConnection(const ZoConnection&) = delete;

    void Connect(const std::string& host, int port);
    /// From any thread; one disconnected event with that reason follows.
    void Disconnect(const std::string& reason);
    /// Dropped without a word while not connected or suspended. From any thread.
    void SendRaw(std::uint8_t opcode, const ZoByteBuffer& payload = ZoByteBuffer());
    /// The same as a request that reports a refusal, also one by the game server's phase.
    bool Send(std::uint8_t opcode, const ZoByteBuffer& payload);
    /// Passes also while gameplay is suspended.
    void SendReconnectAuthentication(const ZoByteBuffer& payload);
    /// When the ping was sent whose answer comes now: the oldest that has none yet, whoever sent it.
    std::optional<double> TakePing();
    void EnableCrypto(std::uint64_t serverKey);
    /// Connections go by the relay at present.
    static bool PreferBridge();

    /// Main thread, once a frame: raises what has happened, at most 256 entries or 3 ms of it.
    void Pump();
    int PendingDispatches() const;

    ConnectionStatus Status() const;
    bool Connected() const { return Status() == ConnectionStatus::Connected; }
    bool GameplaySuspended() const;
    void SetGameplaySuspended(bool suspended);
    void SetAllowRecoveryZoneAck(bool allow);
    GameServerConnectionState& State();
    const Statistics& Metrics() const;

    Event<> OnConnected;
    Event<const std::string&> OnDisconnected;
    Event<ZoPacket&> OnPacketReceived;
    Event<const std::string&> OnProtocolError;

    /// The other side of a connection without a socket, for tests: Connect succeeds at once, the script keeps
    /// what is sent and hands in what a server would say. Each needs a Pump to be seen.
    class Script {
    public:
        virtual ~Script() = default;
        virtual void Receive(std::uint8_t opcode, ByteSpan payload) = 0;
        virtual void Drop(const std::string& reason) = 0;
        virtual std::vector<ZoPacket> TakeSent() = 0;
        virtual std::string Host() const = 0;
        virtual int Port() const = 0;
    };
    /// While `made` is set, Connect announces a script to it instead of opening a socket.
    static void UseScripts(std::function<void(ZoConnection&, std::shared_ptr<Script>)> made);

private:
    struct Inner;
    std::shared_ptr<Inner> inner_;
};

}  // namespace ZoMobile
