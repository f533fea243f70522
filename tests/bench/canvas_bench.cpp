/*
 * Measures what a canvas of 3,000 elements costs to draw after changes of different size, and how
 * long a very long text takes to fit. Drawing applies a change, asks the canvas for its drawing
 * and returns the median time, so that single slow rounds don't count. The limits are mostly
 * ratios between such medians, which hold on slow and fast machines alike.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <cstdio>

#include "engine/canvas/elements.h"
#include "engine/draw/overlay.h"
#include "engine/scene/frame_loop.h"
#include "tests/bench/allocations.h"

namespace ZoMobile {

namespace {

/// Microseconds of the middle one of many rounds.
template <class Change>
double Drawing(Canvas& canvas, Change change) {
    constexpr int Rounds = 101;
    std::vector<double> times;
    for (int round = 0; round < Rounds; ++round) {
        auto start = std::chrono::steady_clock::now();
        change(round);
        canvas.Drawing();
        times.push_back(
            std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count());
    }
    std::nth_element(times.begin(), times.begin() + Rounds / 2, times.end());
    return times[Rounds / 2];
}

}  // namespace

TEST(CanvasBench, ThreeThousandElementsCostOnlyWhatChanges) {
    FrameLoop::Reset();
    Canvas& canvas = Canvas::Make("Canvas", 0);
    std::vector<Label*> labels;
    for (int row = 0; row < 1000; ++row) {
        // Forty slots to a row: row 41 lands at x 32, y 28.
        Place place = Place::At(Corner::BottomLeft, {row % 40 * 32, row / 40 * 28}, {30, 26});
        Image& slot = AddImage(canvas, "Slot", place, {.color = Rgb(0x203040), .touch = true});
        AddImage(slot, "Icon", Place::Fill(2), {.color = Rgb(0x806020)});
        labels.push_back(&AddLabel(slot, "Count", Place::Fill(), std::to_string(row), {.size = 11}));
    }

    double everything = Drawing(canvas, [&](int) {
        // Switching between 11 and 12 makes sure that each round really changes every label.
        for (Label* label : labels) label->SetFontSize(label->Style().size == 11 ? 12 : 11);
        Canvas::RedrawAll();
    });
    double redrawn = Drawing(canvas, [](int) { Canvas::RedrawAll(); });
    double moved = Drawing(canvas, [&](int round) { labels[500]->Rectangle().SetPosition({round % 2, 0}); });
    // Gives 100 to 200, a new text of three digits in each round.
    double oneText = Drawing(canvas, [&](int round) { labels[500]->SetText(std::to_string(100 + round)); });
    double added = Drawing(canvas, [&](int) { labels[0]->Owner().SetActive(!labels[0]->Owner().Active()); });
    // Read right before and after the idle rounds, so that only they are counted.
    std::size_t allocations = Allocations();
    double nothing = Drawing(canvas, [](int) {});
    allocations = Allocations() - allocations;

    std::printf(
        "3,000 elements, everything new: %.0f us; all drawn again: %.0f us (%.2f); one more or less: "
        "%.0f us (%.3f); one moved: %.1f us (%.3f); one text: %.1f us (%.3f); nothing: %.2f us (%.4f)\n",
        everything, redrawn, redrawn / everything, added, added / everything, moved, moved / everything,
        oneText, oneText / everything, nothing, nothing / everything);
    EXPECT_LT(nothing, redrawn / 20);
    EXPECT_LT(oneText, redrawn / 4);
    // Collecting 101 times in a vector that doubles takes eight allocations by itself (room for 1,
    // 2, 4 and so on to 128), which leaves the idle canvas next to none.
    EXPECT_LE(allocations, 10u);
    FrameLoop::Reset();
}

TEST(CanvasBench, ATextWithoutEndIsSoonFitted) {
    std::string text;
    while (text.size() < 32'000) text += "abc 1 ";
    const auto start = std::chrono::steady_clock::now();
    const TextLayout layout = LayOutText(text, {.size = 14, .fits = true}, {200, 40});
    std::printf("a text of 32,000 letters: %.0f ms\n",
                std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    EXPECT_LT(layout.glyphs.size(), text.size());
}

}  // namespace ZoMobile
