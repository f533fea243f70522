#pragma once

#include <gmock/gmock.h>

#include <memory>
#include <string>
#include <vector>

#include "base/clock.h"
#include "base/files.h"
#include "net/connection.h"
#include "net/opcodes.h"
#include "session/session.h"

namespace ZoMobile {

/// A packet as a value, for comparisons: EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizHome)));
struct WirePacket {
    std::uint8_t opcode = 0;
    Bytes payload;
    friend bool operator==(const WirePacket&, const WirePacket&) = default;
    friend void PrintTo(const WirePacket& packet, std::ostream* out);
};

template <class... Fields>
WirePacket Packet(std::uint8_t opcode, const Fields&... fields) {
    auto payload = ZoByteBuffer::Of(fields...);
    return {opcode, Bytes(payload.View().begin(), payload.View().end())};
}

// Short names for the fields of packets: Packet(WizAttack, u8(1), u16(7)).
using u8 = std::uint8_t;
using u16 = std::uint16_t;
using u32 = std::uint32_t;
using u64 = std::uint64_t;
using i8 = std::int8_t;
using i16 = std::int16_t;
using i32 = std::int32_t;
using i64 = std::int64_t;

using testing::ElementsAre;
using testing::IsEmpty;

/// A session in the world, without a socket and without waiting: the test says what the server sends and what
/// time it is. The account is "deneme" with the password "liman", its character "Selvora" of nation 1, in
/// zone 21 at (100, 5, 200).
class SessionRig {
public:
    /// InWorld, or Idle for a session that has not even logged in.
    explicit SessionRig(SessionStage stage = SessionStage::InWorld);
    ~SessionRig();

    TarrowOnlineSession* operator->() const { return session_.Get(); }
    TarrowOnlineSession& operator*() const { return *session_; }

    /// Hands a packet of the game server to the dispatch. What a handler throws is logged, as in the game.
    template <class... Fields>
    void Receive(std::uint8_t opcode, const Fields&... fields) {
        Receive(Packet(opcode, fields...));
    }
    void Receive(const WirePacket& packet);

    /// The same by way of the newest connection, to a login or game server, and a Pump.
    template <class... Fields>
    void Say(std::uint8_t opcode, const Fields&... fields) {
        servers.back()->Receive(opcode, Packet(opcode, fields...).payload);
        Pump();
    }

    /// What the session has sent on its newest connection since the last call.
    std::vector<WirePacket> Sent();

    /// Lets time pass and pumps the session once.
    void Pump(double seconds = 0);

    /// The other end of the session's connections, oldest first. What they report is handled by the next
    /// Pump.
    std::vector<std::shared_ptr<ZoConnection::Script>> servers;
    Clock::Manual clock;
    Files::TemporaryFolder folder;

private:
    void LogIn();
    void EnterWorld();

    Files::TemporaryFolder kept_;  ///< what the session writes goes with the rig
    Ref<TarrowOnlineSession> session_;
};

}  // namespace ZoMobile
