#include "tests/session/session_rig.h"

#include "base/log.h"
#include "base/numbers.h"
#include "session/dispatch.h"

namespace ZoMobile {

void PrintTo(const WirePacket& packet, std::ostream* out) {
    *out << Hex(packet.opcode) << ":";
    for (auto byte : packet.payload) *out << ' ' << Hex(byte);
}

SessionRig::SessionRig(SessionStage stage) {
    ZoConnection::UseScripts([this](ZoConnection&, auto script) { servers.push_back(std::move(script)); });
    session_ = MakeAsset<TarrowOnlineSession>();
    if (stage == SessionStage::InWorld) EnterWorld();
}

SessionRig::~SessionRig() { ZoConnection::UseScripts(nullptr); }

void SessionRig::EnterWorld() {
    session_->Entry().ConnectToGameServer({.Name = "Tarrow", .Ip = "127.0.0.1"});
    Pump();
    Receive(WizVersionCheck, u8(0), u16(1));
    Receive(WizLogin, i8(1), u8(0));
    session_->Entry().SelectCharacter("Selvora");
    Receive(WizSelChar, u8(1), u8(21), u16(1000), u16(2000), i16(50), u8(1));
    Receive(WizGamestart);
    Pump();  // the first reports in the world
    Sent();
}

void SessionRig::Receive(const WirePacket& packet) {
    ZoPacket received(packet.opcode, packet.payload);
    try {
        DispatchGamePacket(*session_, received);
    } catch (const std::exception& error) {
        Log::Exception("ZOMOBILE_NET", error);
    }
}

std::vector<WirePacket> SessionRig::Sent() {
    std::vector<WirePacket> sent;
    if (!servers.empty())
        for (const ZoPacket& packet : servers.back()->TakeSent())
            sent.push_back(
                {packet.Opcode, Bytes(packet.Payload.View().begin(), packet.Payload.View().end())});
    return sent;
}

void SessionRig::Pump(double seconds) {
    clock.Frame(seconds);
    session_->Pump();
}

}  // namespace ZoMobile
