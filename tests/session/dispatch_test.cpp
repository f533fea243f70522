/*
 * Checks how the session unwraps and routes what a server sends, judged by the state the handlers
 * leave behind. Packets go in through the rig, some inside a compressed envelope, and HP, blocked
 * NPCs and balances are read afterwards. A refused packet shows only as a value that stays put, so
 * a known value is set before it.
 */
#include "session/merchants/premium.h"
#include "session/self/genie.h"
#include "session/self/rebirth.h"
#include "session/self/self.h"

#include <gtest/gtest.h>

#include "net/crc32.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

/// Packs a packet the simple way: as literal runs of at most 32 bytes.
WirePacket Compressed(const WirePacket& packet) {
    // The opcode is packed along with the payload, so size and checksum cover both. hp(700) makes
    // 5 plain bytes and 6 packed ones, with the run byte 4 in front.
    Bytes plain{packet.opcode};
    plain.insert(plain.end(), packet.payload.begin(), packet.payload.end());
    Bytes packed;
    for (std::size_t at = 0; at < plain.size(); at += 32) {
        auto run = ByteSpan(plain).subspan(at, std::min<std::size_t>(32, plain.size() - at));
        packed.push_back(static_cast<u8>(run.size() - 1));
        packed.insert(packed.end(), run.begin(), run.end());
    }
    return Packet(WizCompressPacket, static_cast<u32>(packed.size()), static_cast<u32>(plain.size()),
                  Crc32::Compute(plain, 0), ByteSpan(packed));
}

using DispatchTest = CharacterTest;

}  // namespace

TEST_F(DispatchTest, CompressedPacketsCountAsWhatTheyHold) {
    auto hp = [](u16 value) { return Packet(WizHpChange, u16(1000), value); };
    rig.Receive(Compressed(hp(700)));
    EXPECT_EQ(rig->Self().SelfInfo().HP, 700);
    rig.Receive(Compressed(Compressed(hp(600))));
    EXPECT_EQ(rig->Self().SelfInfo().HP, 600);

    auto damaged = Compressed(hp(500));
    // Turns the high byte of 500 from 1 to 0. The sizes still fit and it would unpack to 244, so
    // only the checksum can tell.
    damaged.payload.back() ^= 1;
    rig.Receive(damaged);
    auto huge = Compressed(hp(500));
    huge.payload[6] = 0xFF;  // says 16 MB
    rig.Receive(huge);
    auto nested = hp(500);
    // Two layers were opened above, six must be refused: nesting has a limit.
    for (int depth = 0; depth < 6; ++depth) nested = Compressed(nested);
    rig.Receive(nested);
    EXPECT_EQ(rig->Self().SelfInfo().HP, 600);
}

TEST_F(DispatchTest, AFailingHandlerLeavesTheNextPacketAlone) {
    rig.servers.back()->Receive(WizVersionCheck, {});  // too short: throws
    // Queued before the one Pump, so it is already waiting when the packet ahead of it throws.
    rig.servers.back()->Receive(WizHpChange, Packet(0, u16(1000), u16(700)).payload);
    rig.Pump();
    EXPECT_EQ(rig->Self().SelfInfo().HP, 700);
}

TEST_F(DispatchTest, TheExtensionChannelGoesByFirstByteAndLength) {
    auto blocked = [&](u16 npc) { return rig->Genie().IsGenieBlockedNpc(npc); };
    rig.Receive(Varlock);
    rig.Receive(Varlock, u8(0xD0), u8(1), u16(2), u16(7), u16(0));
    EXPECT_TRUE(blocked(7));
    EXPECT_FALSE(blocked(0));
    // A count of 3 with two ids drops the whole packet: 8 is not taken, and the list with 7 stays.
    rig.Receive(Varlock, u8(0xD0), u8(1), u16(3), u16(8), u16(9));  // one is missing
    rig.Receive(Varlock, u8(0xD0), u8(2), u16(1), u16(8));
    EXPECT_TRUE(blocked(7));
    EXPECT_FALSE(blocked(8));

    // The balances carry the price of a stat reset, and are balances all the same.
    ZoByteBuffer info = ZoByteBuffer::Of(u8(0xA7), u32(11), u32(22));
    while (info.Size() < 23) info.Write(u8(0));
    // Lands at byte 23, after the kind and two balances (9 bytes) and 14 bytes of filling.
    info.Write(u32(5000));
    rig.Receive(Varlock, info.View());
    EXPECT_EQ(rig->Rebirth().StatResetCoins, 5000u);
    EXPECT_EQ(rig->Premium().TarrowCash(), 11u);
}

}  // namespace ZoMobile
