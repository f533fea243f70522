#include "session/entry/heartbeat.h"
#include "session/items/loot.h"

#include <gtest/gtest.h>

#include "tests/session/session_rig.h"

namespace ZoMobile {

TEST(Heartbeat, PingsEveryThreeSecondsUntilTheAnswerIsLost) {
    SessionRig rig;
    rig.Pump(2.9);
    EXPECT_THAT(rig.Sent(), IsEmpty());
    rig.clock.Pass(0.05);
    rig.Receive(WizPing);
    EXPECT_EQ(rig->Heartbeat().PingMs(), 2950);
    rig.Pump(0.1);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizPing)));
    rig.Pump(9);  // waits for the answer, the clock report goes on
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizSpeedCheck, false, 112.05f)));
    EXPECT_EQ(rig->Heartbeat().PingMs(), 2950);
    rig.Pump(3);
    EXPECT_EQ(rig->Heartbeat().PingMs(), -1);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizPing)));
}

TEST(Heartbeat, WithoutPingsAnAnswerCountsAsLostAfterTenSeconds) {
    SessionRig rig;
    rig.Pump(100);
    for (const double later : {0.1, 9.0, 2.0}) {
        rig->Loot().RequestLootItem(7, 389010000, 0);
        rig.Pump(later);
    }
    rig->Loot().RequestLootItem(7, 389010000, 0);
    const auto sent = rig.Sent();
    EXPECT_EQ(std::ranges::count(sent, WizItemGet, &WirePacket::opcode), 2);
}

TEST(Heartbeat, AnswersToWhatKeptARestingAppAliveSayNothingOfLaterRequests) {
    constexpr int pings = 20;
    SessionRig rig;
    auto take = [&] {
        rig->Loot().RequestLootItem(7, 389010000, 0);
        return std::ranges::count(rig.Sent(), WizItemGet, &WirePacket::opcode);
    };
    rig.Receive(WizPing);
    for (int ping = 0; ping < pings; ++ping) {
        rig.clock.Pass(15);
        const_cast<ZoConnection*>(rig->GameConnection())->SendRaw(WizPing);
    }
    EXPECT_EQ(take(), 1);
    for (int answer = 0; answer < pings; ++answer) {
        rig.Pump(0.5);
        rig.Receive(WizPing);
        EXPECT_EQ(take(), 0) << "its answer still waits behind " << answer << " others";
    }
    rig.Receive(WizPing);  // asked by the client itself, later than for the item
    EXPECT_EQ(take(), 1);
}

}  // namespace ZoMobile
