#include <random>

#include "base/log.h"
#include "session/self/self.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

/// Servers differ, and some packets come from nobody's good will: whatever arrives, the session goes on.
TEST_F(CharacterTest, SurvivesAnyPacket) {
    Log::SetLowestLevel(static_cast<LogLevel>(99));
    std::mt19937 random(1);
    auto below = [&](unsigned limit) { return static_cast<unsigned>(random() % limit); };
    for (int i = 0; i < 40000; ++i) {
        Bytes payload(below(i % 8 ? 40 : 400));
        // Small values get further than evenly spread ones: most are kinds, flags and counts.
        for (auto& byte : payload) byte = static_cast<std::uint8_t>(below(3) ? below(5) : below(256));
        u8 opcode = static_cast<u8>(below(4) ? below(256) : Varlock);
        if (opcode == Varlock && !payload.empty()) payload[0] = static_cast<u8>(0x90 + below(0x70));
        rig.Receive(opcode, ByteSpan(payload));
    }
    Log::SetLowestLevel(LogLevel::Info);
    Enter();
    EXPECT_EQ(rig->Self().SelfInfo().Name, "Selvora");
}

}  // namespace ZoMobile
