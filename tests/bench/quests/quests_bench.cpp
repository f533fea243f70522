/*
 * Measures what three tracked quests and the score panel add to a frame. The same 600 frames are
 * timed before the two parts exist and after packets have filled them, and the difference is
 * printed.
 */
#include <chrono>
#include <cstdio>

#include "tests/hud/hud_rig.h"
#include "windows/events/border_score.h"
#include "windows/quests/quest_tracker.h"

namespace ZoMobile {

using QuestsBench = HudTest;

TEST_F(QuestsBench, TrackerAndScorePanel) {
    auto milliseconds = [this](int frames) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < frames; ++i) {
            Frames(1, 1.0 / 60);
            for (Canvas* part : Canvas::InOrder()) part->Drawing();
        }
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() /
               frames;
    };
    // A second of frames goes by unmeasured, so that work done only at the start doesn't inflate
    // the first figure.
    milliseconds(60);
    const double without = milliseconds(600);
    HudParts::Current<ZoQuestTipsBox>();
    HudParts::Current<ZoBorderScorePanel>();
    for (u16 quest = 1; quest <= 3; ++quest) rig.Receive(WizQuest, u8(2), quest, u8(1));
    rig.Receive(WizZoneChange, u8(3), u16(84), u16(100), u16(100), i16(0));
    rig.Receive(WizOstreval, u8(5), u16(600));
    milliseconds(3);
    std::printf("tracker and score panel: %.4f ms a frame (a fiftieth of one is 0.333)\n",
                milliseconds(600) - without);
    // Of the 600 seconds received, 603 frames of 1/60 s have used up 10.05, and the 589.95 left
    // show as 09:50.
    EXPECT_EQ(Text("str_endTime"), "09:50");
}

}  // namespace ZoMobile
