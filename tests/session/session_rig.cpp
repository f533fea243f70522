/*
 * Builds a session whose connections end in scripts instead of sockets and leads it through login
 * and character choice into the world. Packets reach it either straight through the dispatch or
 * through the newest script, and the second way takes effect with a pump. Time moves only when the
 * clock is told to.
 */
#include "tests/session/session_rig.h"
#include "session/entry/account.h"
#include "session/entry/entry.h"

#include "base/deployment.h"
#include "base/log.h"
#include "base/numbers.h"
#include "session/dispatch.h"
#include "tests/session/plain_passwords.h"

namespace ZoMobile {

void PrintTo(const WirePacket& packet, std::ostream* out) {
    *out << Hex(packet.opcode) << ":";
    for (auto byte : packet.payload) *out << ' ' << Hex(byte);
}

SessionRig::SessionRig(SessionStage stage) {
    Files::SetPersistentFolder(kept_.Path());
    // Has to be in place before the login opens a connection. A reconnect appends another script,
    // so the last one is the newest.
    ZoConnection::UseScripts([this](ZoConnection&, auto script) { servers.push_back(std::move(script)); });
    Deployment::Use(PlainPasswords);
    Files::SetPersistentFolder(folder.Path());
    session_ = MakeAsset<TarrowOnlineSession>();
    if (stage == SessionStage::Idle) return;
    LogIn();
    EnterWorld();
}

// The hook holds a pointer to this rig and must not outlive it.
SessionRig::~SessionRig() { ZoConnection::UseScripts(nullptr); }

void SessionRig::LogIn() {
    constexpr std::uint8_t version = 0x01, key = 0xF2, login = 0xF3, list = 0xF5;
    LatinText none{""};
    session_->Account().Login("192.0.2.1", 15100, "deneme", "liman");
    Pump();
    Say(version, i16(1));
    Say(key, u64(1));
    Say(login, u16(0), u8(1));
    Say(list, u16(0), u8(1), none, LatinText{"192.0.2.2"}, LatinText{"Tarrow"}, i16(5), i16(1), i16(1),
        i16(900), u32(0), none, none, none, none);
}

void SessionRig::EnterWorld() {
    Pump();
    Receive(WizVersionCheck, u8(0), u16(1));
    Receive(WizLogin, i8(1), u8(0));
    session_->Entry().SelectCharacter("Selvora");
    // Positions are in tenths: 1000, 2000 and 50 put the character at (100, 5, 200).
    Receive(WizSelChar, u8(1), u8(21), u16(1000), u16(2000), i16(50), u8(1));
    Receive(WizGamestart);
    Pump();  // the first reports in the world
    // Thrown away, so a test finds only what it caused itself.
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
    // An idle session may have no connection yet, and back() needs one.
    if (!servers.empty())
        for (const ZoPacket& packet : servers.back()->TakeSent())
            sent.push_back(
                {packet.Opcode, Bytes(packet.Payload.View().begin(), packet.Payload.View().end())});
    return sent;
}

void SessionRig::Pump(double seconds) {
    // The clock goes first, so that the session already sees the new time.
    clock.Frame(seconds);
    session_->Pump();
}

}  // namespace ZoMobile
