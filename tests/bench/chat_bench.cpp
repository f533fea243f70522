/*
 * Times a frame that takes in 200 chat lines, one line or none, from hearing them to the finished
 * drawings of all canvases.
 */
#include <chrono>
#include <cstdio>

#include "tests/windows/chat/chat_rig.h"

namespace ZoMobile {

/// Up to the finished draw list: drawing in software would hide the rest.
TEST_F(ChatWindowTest, TwoHundredLinesInAFrame) {
    auto frame = [this](int lines) {
        const auto start = std::chrono::steady_clock::now();
        for (int i = 0; i < lines; ++i)
            Hear(i % 2 ? 1 : 14, "Marisk", "Satılık kılıç, " + std::to_string(i) + " altın", 7);
        Frames(1);
        for (Canvas* part : Canvas::InOrder()) part->Drawing();
        return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
    };
    // Not measured: it fills the chat first, so that later rounds don't pay for what is built
    // once.
    frame(200);
    double quiet = 1e9, one = 1e9, many = 1e9;
    for (int round = 0; round < 20; ++round) {
        // The shortest of twenty rounds is kept, as disturbances can only make a frame longer.
        many = std::min(many, frame(200));
        one = std::min(one, frame(1));
        quiet = std::min(quiet, frame(0));
    }
    std::printf("a frame with 200 chat lines: %.2f ms; with one: %.2f ms; without news: %.3f ms\n", many, one,
                quiet);
    EXPECT_LT(quiet, many);
}

}  // namespace ZoMobile
