/*
 * Feeds raw frames of opcode 0x57 into a session and collects in one list what three events tell,
 * so content and order are checked together and a short frame leaves no entry.
 */
#include "session/events/tournament.h"

#include <fmt/core.h>

#include "tests/session/session_rig.h"

namespace ZoMobile {

TEST(Tournament, ScoresAndVictoryAreToldAndShortFramesAreNot) {
    SessionRig rig;
    std::vector<std::string> told;
    auto& family = rig->Tournament();
    family.OnTournamentScore.Subscribe([&](u16 red, u16 blue, u32 seconds, u8 holder) {
        told.push_back(fmt::format("{}:{} {} {}", red, blue, seconds, holder));
    });
    family.OnTournamentScoreClosed.Subscribe([&] { told.push_back("closed"); });
    family.OnTournamentVictory.Subscribe([&](u8 kind) { told.push_back(fmt::format("victory {}", kind)); });
    // Numbers are little endian: 1, 1 is 257 and 44, 1, 0, 0 is 300.
    for (const Bytes& frame :
         {Bytes{18, 2, 1, 1, 7, 0, 44, 1, 0, 0, 2}, Bytes{18, 2, 1, 1, 7, 0, 44, 1, 0, 0}, Bytes{18},
          Bytes{18, 3}, Bytes{19, 1}, Bytes{19, 2, 1}, Bytes{19, 1, 4}})
        rig.Receive({0x57, frame});
    EXPECT_THAT(told, ElementsAre("257:7 300 2", "closed", "victory 4"));
}

}  // namespace ZoMobile
