/*
 * Builds statue rankings byte by byte and checks that the code takes one whole or not at all.
 * Entry() makes one row and Ranking() puts the header and count before the rows, so a test can
 * spoil a single field. A bad packet raises the error event and leaves the last good ranking in
 * place.
 */
#include "session/party/statues.h"

#include "session/self/zones.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

namespace {

// The length counts bytes, and taking the payload drops the placeholder opcode so that rows can be
// joined.
Bytes Entry(u8 nation, u8 rank, const std::string& name, u32 loyalty = 0x0102) {
    return Packet(0, nation, rank, u16(name.size()), AsBytes(name), loyalty, u8(12), u16(201), u32(1), u32(2),
                  u32(3), u32(4), u32(5), u32(6), u32(7), u32(8))
        .payload;
}

// The tail puts surplus bytes behind the counted rows.
Bytes Ranking(const std::vector<Bytes>& entries, const Bytes& tail = {}) {
    Bytes bytes{0x90, 1, 1, u8(entries.size())};
    for (const Bytes& entry : entries) bytes.insert(bytes.end(), entry.begin(), entry.end());
    bytes.insert(bytes.end(), tail.begin(), tail.end());
    return bytes;
}

}  // namespace

TEST(Statues, AreAskedForInTheTownEveryTenSecondsAtMost) {
    SessionRig rig;
    rig.Sent();
    EXPECT_TRUE(rig->Statues().RequestHavelmereStatues());
    EXPECT_THAT(rig.Sent(), ElementsAre(WirePacket{0xE9, {0x90, 1}}));
    rig.clock.Pass(9.9);
    EXPECT_FALSE(rig->Statues().RequestHavelmereStatues());
    // Now 10.1 seconds after the request that went out. The refused one at 9.9 did not start the
    // wait again, and neither do those in zones 20 and 26, so zone 25 may ask.
    rig.clock.Pass(0.2);
    for (auto [zone, asks] : {std::pair(20, false), {26, false}, {25, true}}) {
        rig->Zones().PlaceAt(u8(zone), {1, 1, 1});
        EXPECT_EQ(rig->Statues().RequestHavelmereStatues(), asks) << zone;
    }
}

TEST(Statues, ARefusedRankingLeavesTheLastOne) {
    SessionRig rig;
    StatuesFamily& statues = rig->Statues();
    std::string error;
    statues.OnHavelmereStatuesError.Subscribe([&](const std::string& text) { error = text; });
    // Thirty bytes is the longest name accepted; 31 is among the bad ones below.
    rig.Receive({0xE9, Ranking({Entry(2, 3, std::string(30, 'a'))})});
    ASSERT_EQ(statues.HavelmereStatues().size(), 1u);
    const HavelmereStatueEntry& entry = statues.HavelmereStatues()[0];
    EXPECT_EQ(
        std::tuple(entry.Nation, entry.Rank, entry.Loyalty, entry.Race, entry.ClassId, entry.Equipment[7]),
        std::tuple(2, 3, 0x0102u, 12, 201, 8u));

    // In order: a place given twice, a name given twice in different case, a byte left over, a
    // nation, rank, name, length and loyalty out of range, a cut row and a cut refusal.
    for (const Bytes& bad :
         {Ranking({Entry(1, 2, "Ada"), Entry(1, 2, "Bey")}),
          Ranking({Entry(1, 1, "Ada"), Entry(2, 1, "aDA")}), Ranking({Entry(1, 1, "Ada")}, {0}),
          Ranking({Entry(3, 1, "Ada")}), Ranking({Entry(1, 4, "Ada")}), Ranking({Entry(1, 1, " ")}),
          Ranking({Entry(1, 1, std::string(31, 'a'))}), Ranking({Entry(1, 1, "Ada", 0)}),
          Bytes{0x90, 1, 1, 1, 1}, Bytes{0x90, 1, 0}}) {
        error.clear();
        rig.Receive({0xE9, bad});
        EXPECT_EQ(error, "Sıralama verisi uyumsuz");
    }
    // A complete refusal has its own text, unlike a packet that can't be read.
    rig.Receive({0xE9, {0x90, 1, 0, 0}});
    EXPECT_EQ(error, "Sıralama sorgusu başarısız");
    EXPECT_EQ(statues.HavelmereStatues().size(), 1u);

    // An empty ranking is valid and replaces the old one; the snapshot flag tells it from having
    // none.
    rig.Receive({0xE9, Ranking({})});
    EXPECT_TRUE(statues.HasHavelmereStatueSnapshot() && statues.HavelmereStatues().empty());
    rig->Disconnect();
    EXPECT_FALSE(statues.HasHavelmereStatueSnapshot());
}

}  // namespace ZoMobile
