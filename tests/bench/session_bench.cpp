/*
 * Weighs the handling of movement packets in a session against merely copying their bytes from a
 * connection. Deliver sends the same packets through either one and pumps as it goes, and the test
 * takes the better of five rounds for both. A second test makes sure that pumping a session to
 * which nothing was sent allocates nothing.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "realm/world/wire_records.h"
#include "session/nearby/nearby.h"
#include "tests/bench/allocations.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

namespace {

// Packets has to be a multiple of PacketsAPump: 100,000 / 250 makes 400 pumps. With a remainder,
// the last packets would still be queued when the time is taken, and the totals checked below
// would not add up.
constexpr int Packets = 100'000, PacketsAPump = 250;
constexpr std::uint16_t Players = 200;

/// Seconds for 100,000 movement packets to go through a connection's queue to whoever handles them.
template <class Pump>
double Deliver(ZoConnection::Script& server, Pump pump) {
    auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < Packets; ++i) {
        // The ids run from 1 to 200, the players whom the test has let in before.
        auto player = static_cast<std::uint16_t>(i % Players + 1);
        auto move = ZoByteBuffer::Of(player, u16(i), u16(20), u16(3), i16(45), u8(3));
        server.Receive(WizMove, move.View());
        if (i % PacketsAPump == PacketsAPump - 1) pump();
    }
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

}  // namespace

TEST(SessionBench, MovementPacketsCostLittleMoreThanTheirCopies) {
    SessionRig rig;
    PlayerSpawnInfo player;
    player.Name = "Marisk";
    player.Nation = 1, player.Level = 1, player.Race = 1, player.ClassId = 101;
    auto record = Realm::PlayerRecord(player);
    for (std::uint16_t id = 1; id <= Players; ++id)
        rig.Receive(WizUserInout, u8(1), u8(0), id, record.View());
    int moves = 0;
    rig->Nearby().OnPlayerMoved.Subscribe([&](const PlayerMoveInfo&) { ++moves; });

    // Kept before the second connection is made, because from then on servers.back() is the far
    // end of that one.
    auto game = rig.servers.back();
    ZoConnection plain;
    plain.Connect("127.0.0.1", 1);
    std::size_t copied = 0;
    plain.OnPacketReceived.Subscribe([&](ZoPacket& packet) {
        copied += Bytes(packet.Payload.View().begin(), packet.Payload.View().end()).size();
    });

    double copying = 1e9, handling = 1e9;
    for (int round = 0; round < 5; ++round) {
        copying = std::min(copying, Deliver(*rig.servers.back(), [&] { plain.Pump(); }));
        handling = std::min(handling, Deliver(*game, [&] { rig->Pump(); }));
    }
    // A payload has 11 bytes: five fields of two bytes and one of a single byte.
    EXPECT_EQ(copied, std::size_t{5} * Packets * 11);
    EXPECT_EQ(moves, 5 * Packets);
    std::printf("movement packets: %.1f ns copied, %.1f ns handled, ratio %.2f\n", copying / Packets * 1e9,
                handling / Packets * 1e9, handling / copying);
    EXPECT_LT(handling, copying * 10);
}

TEST(SessionBench, AFrameWithoutNewsAllocatesNothing) {
    SessionRig rig;
    // This pump takes up what setting up the session has left, so that the count covers idle
    // frames alone.
    rig.Pump();
    std::size_t before = Allocations();
    for (int frame = 0; frame < 60; ++frame) rig.Pump(0.01);
    EXPECT_EQ(Allocations(), before);
}

}  // namespace ZoMobile
