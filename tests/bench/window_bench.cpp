/*
 * Compares three ways to open a large window: for the very first time, from a newly made frame,
 * and again after it was only hidden. Each is timed from Show to the finished draw lists. The
 * medians of 51 rounds must show that opening a hidden window again is cheaper than opening a new
 * one.
 */
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "tests/ui/ui_rig.h"
#include "ui/window_frame.h"

namespace ZoMobile {

static double Milliseconds(const std::function<void()>& work) {
    auto start = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

// The node itself is not counted: one with two childless children gives 2.
static int NodesBelow(const ZoUif::Node& node) {
    int count = 0;
    for (const ZoUif::Node& child : node.children) count += 1 + NodesBelow(child);
    return count;
}

/// Up to the finished draw list: drawing in software would hide the rest.
TEST_F(UiTest, OpeningALargeWindowAgainCostsLessThanAFrame) {
    const char* layout = "UI/Test/ranking";
    auto draw = [&] {
        for (Canvas* part : Canvas::InOrder()) part->Drawing();
    };
    auto frame = std::make_unique<WindowFrame>(WindowLayout{.resource = layout});
    // ASSERT_TRUE leaves only this lambda, so after a failed Show the test has failed but its loop
    // goes on.
    auto open = [&] {
        ASSERT_TRUE(frame->Show());
        draw();
    };
    double first = Milliseconds(open);
    std::vector<double> shown, made;
    for (int round = 0; round < 51; ++round) {
        // Hiding, and the drawing without the window, are done before the clock starts.
        frame->Hide();
        draw();
        shown.push_back(Milliseconds(open));
        // Making the frame stays outside the time too, as does the frame in which the old one
        // goes.
        frame = std::make_unique<WindowFrame>(WindowLayout{.resource = layout});
        Frame();
        made.push_back(Milliseconds(open));
    }
    auto middle = [](std::vector<double>& times) {
        // Index 25 is the middle of 51 values, so both lists need exactly that many. The values
        // are reordered in place.
        std::nth_element(times.begin(), times.begin() + 25, times.end());
        return times[25];
    };
    std::printf("a window of %d nodes, first opened: %.2f ms; made anew: %.2f ms; shown again: %.2f ms\n",
                NodesBelow(ZoUif::Open(layout)), first, middle(made), middle(shown));
    EXPECT_LT(middle(shown), middle(made));
}

}  // namespace ZoMobile
