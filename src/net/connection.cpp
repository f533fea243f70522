/*
 * Carries what a wire reports to the handlers on the thread that calls Pump. Inner turns openings,
 * packets, errors and ends into Dispatch entries and queues them; Pump takes them out in order and
 * raises the matching events. Sending goes the other way, straight to the wire after checks of
 * status, suspension and phase. The status changes before the matching event is raised, so it can
 * be ahead of what the handlers have heard.
 */
#include "net/connection.h"

#include <fmt/core.h>

#include <atomic>

#include "base/clock.h"
#include "base/measuring/timing.h"
#include "net/inbox.h"
#include "net/opcodes.h"
#include "net/relay.h"
#include "net/scripted_wire.h"
#include "net/socket_wire.h"
#include "net/traffic_meter.h"

namespace ZoMobile {

namespace {

// What one frame gives to the network at most.
constexpr int MostDispatches = 256;
constexpr double LongestPump = 0.003;
/// What may wait for frames. An app that was paused collects minutes of packets, so it is a lot.
constexpr std::size_t MostMemory = 64 << 20;

enum class Happening : std::uint8_t { Connected, Packet, ProtocolError, Disconnected };

struct Dispatch {
    Happening what;
    ZoPacket packet{0, {}};
    std::string text;
    // Stamped when the entry is built, so Pump can tell the meter since when the oldest one has
    // waited.
    double queuedAt = Clock::RealSeconds();

    std::size_t Memory() const {
        // Must come out the same in Put and Take, or the total drifts.
        return 2 * sizeof(Dispatch) + std::size_t(packet.Payload.Size()) + text.size();
    }
};

std::function<void(ZoConnection&, std::shared_ptr<ZoConnection::Script>)> scripts;

}  // namespace

/// Shared with the wire's thread, which may end later than the connection.
struct ZoConnection::Inner final : WireReports {
    explicit Inner(ZoConnection* connection) : owner(connection) {}

    // Succeeds only from Connecting. Once Disconnect or the destructor has set Disconnected, the
    // exchange fails, no event is queued and the wire gets false.
    bool Opened() override {
        auto expected = ConnectionStatus::Connecting;
        if (!status.compare_exchange_strong(expected, ConnectionStatus::Connected)) return false;
        Put({Happening::Connected});
        return true;
    }
    void Received(ZoPacket packet) override {
        meter.CountPacket(packet.Opcode);
        Put({Happening::Packet, std::move(packet)});
    }
    bool Full() const override { return memory > MostMemory; }
    void ReceivedBytes(std::size_t count) override { meter.CountBytes(count); }
    void Garbled(std::string error) override { Say(Happening::ProtocolError, std::move(error)); }
    void Ended(std::string reason, bool faulted) override {
        auto end = faulted ? ConnectionStatus::Faulted : ConnectionStatus::Disconnected;
        auto before = status.load();
        // A failed exchange reloads the status, so the check runs again before each try.
        do {
            // The owner has ended it already, and has been told so.
            if (before != ConnectionStatus::Connecting && before != ConnectionStatus::Connected) return;
        } while (!status.compare_exchange_weak(before, end));
        Say(Happening::Disconnected, std::move(reason));
    }

    void Say(Happening what, std::string text) { Put({what, ZoPacket(0, {}), std::move(text)}); }
    void Put(Dispatch dispatch) {
        // Added before the entry can be taken: were Take to subtract first, the unsigned total
        // would wrap to a huge number and Full would say true.
        memory += dispatch.Memory();
        inbox.Put(std::move(dispatch));
    }
    Dispatch Take() {
        Dispatch dispatch = inbox.Take();
        memory -= dispatch.Memory();
        return dispatch;
    }

    // Needs an owner. The handler may destroy it, so nothing here touches it after the event.
    void Raise(Dispatch& dispatch) {
        switch (dispatch.what) {
            case Happening::Connected:
                return owner->OnConnected();
            case Happening::Packet:
                return owner->OnPacketReceived(dispatch.packet);
            case Happening::ProtocolError:
                return owner->OnProtocolError(dispatch.text);
            case Happening::Disconnected:
                return owner->OnDisconnected(dispatch.text);
        }
    }

    ZoConnection* owner;
    std::atomic<ConnectionStatus> status{ConnectionStatus::Disconnected};
    std::atomic<bool> suspended{false}, allowRecoveryZoneAck{false};
    GameServerConnectionState state;
    std::shared_ptr<Wire> wire;
    Inbox<Dispatch> inbox;
    std::atomic<std::size_t> memory{0};  ///< of what is in it
    Inbox<double> pings;                 ///< when those were sent that have no answer, also the lost ones
    TrafficMeter meter{Clock::RealSeconds()};
};

ZoConnection::ZoConnection() : inner_(std::make_shared<Inner>(this)) {}

ZoConnection::~ZoConnection() {
    // A Pump further up the stack sees the null and stops; the status below keeps a late Ended
    // from queuing anything.
    inner_->owner = nullptr;
    inner_->status = ConnectionStatus::Disconnected;
    if (inner_->wire) inner_->wire->Close();
}

void ZoConnection::UseScripts(std::function<void(ZoConnection&, std::shared_ptr<Script>)> made) {
    scripts = std::move(made);
}

bool ZoConnection::PreferBridge() { return Route::PrefersRelay(); }

void ZoConnection::Connect(const std::string& host, int port) {
    // The wire is never cleared, so a second Connect does nothing, even after the first has ended.
    if (inner_->wire) return;
    // Set before a wire exists, because Opened accepts only this status.
    inner_->status = ConnectionStatus::Connecting;
    if (!scripts) {
        inner_->wire = SocketWire::Start(host, port, inner_);
        return;
    }
    auto script = std::make_shared<ScriptedWire>(host, port, inner_);
    inner_->wire = script;
    // The connected event waits in the inbox, so the receiver of the script can still attach
    // handlers before Pump raises it.
    inner_->Opened();
    scripts(*this, script);
}

void ZoConnection::Disconnect(const std::string& reason) {
    // Set before Close, so an Ended that comes later finds the connection over and adds no event
    // of its own.
    inner_->status = ConnectionStatus::Disconnected;
    if (inner_->wire) inner_->wire->Close();
    inner_->Say(Happening::Disconnected, reason);
}

void ZoConnection::SendRaw(std::uint8_t opcode, const ZoByteBuffer& payload) {
    if (!Connected()) return;
    // While suspended, just the zone change passes, and that only with the acknowledgement
    // allowed.
    if (inner_->suspended && !(opcode == WizZoneChange && inner_->allowRecoveryZoneAck)) return;
    if (opcode == WizPing) inner_->pings.Put(Clock::RealSeconds());
    inner_->wire->Send(opcode, payload.View());
}

bool ZoConnection::Send(std::uint8_t opcode, const ZoByteBuffer& payload) {
    if (!Connected() || inner_->suspended) return false;
    if (inner_->state.IsAllowed(opcode)) {
        SendRaw(opcode, payload);
        return true;
    }
    // A refusal by phase also becomes a protocol error event, whereas a missing connection or a
    // suspension is told by false alone.
    inner_->Garbled(
        fmt::format("Opcode 0x{:02X} mevcut asamada ({}) gonderilemez - durum makinesi engelledi.", opcode,
                    NameOf(inner_->state.Phase())));
    return false;
}

void ZoConnection::SendReconnectAuthentication(const ZoByteBuffer& payload) {
    if (Connected()) inner_->wire->Send(Varlock, payload.View());
}

std::optional<double> ZoConnection::TakePing() {
    if (!inner_->pings.Oldest()) return {};
    return inner_->pings.Take();
}

void ZoConnection::EnableCrypto(std::uint64_t serverKey) {
    if (inner_->wire) inner_->wire->EnableCrypto(serverKey);
}

void ZoConnection::Pump() {
    auto measured = ZoRuntimeTiming::Measure(WorkKind::Network);
    auto inner = inner_;  // a handler may destroy this object
    double start = Clock::RealSeconds(), now = start;
    for (int done = 0; done < MostDispatches && inner->inbox.Oldest(); ++done) {
        Dispatch dispatch = inner->Take();
        inner->Raise(dispatch);
        // The handler has destroyed the connection, so only the local inner may still be used.
        if (!inner->owner) return;
        // One clock reading ends this entry's time and starts the next one's.
        double before = std::exchange(now, Clock::RealSeconds());
        if (dispatch.what == Happening::Packet) inner->meter.Handled(dispatch.packet.Opcode, now - before);
        // Checked after an entry, so one is handled however slow it is. With handlers of 2 ms
        // each, 2 is below the limit and 4 is not, so two run.
        if (now - start >= LongestPump) break;
    }
    now = Clock::RealSeconds();
    const Dispatch* oldest = inner->inbox.Oldest();
    inner->meter.Pumped(start, now, oldest ? oldest->queuedAt : now);
}

int ZoConnection::PendingDispatches() const { return static_cast<int>(inner_->inbox.Size()); }
ZoConnection::ConnectionStatus ZoConnection::Status() const { return inner_->status; }
bool ZoConnection::GameplaySuspended() const { return inner_->suspended; }
void ZoConnection::SetGameplaySuspended(bool suspended) { inner_->suspended = suspended; }
void ZoConnection::SetAllowRecoveryZoneAck(bool allow) { inner_->allowRecoveryZoneAck = allow; }
GameServerConnectionState& ZoConnection::State() { return inner_->state; }
const ZoConnection::Statistics& ZoConnection::Metrics() const { return inner_->meter.Results(); }

}  // namespace ZoMobile
