/*
 * Compares the frame cost of an open store with a short and a long offer. FrameCost averages whole
 * frames with their draw lists.
 */
#include <chrono>
#include <cstdio>

#include "tests/windows/merchants/market_rig.h"
#include "windows/merchants/premium/store_window.h"

namespace ZoMobile {

/// Milliseconds of a frame, up to the finished lists of the canvases.
static double FrameCost(MarketTest& test) {
    constexpr int Count = 200;
    // Ten frames pass untimed, so that building the rows of a new offer does not count.
    test.Frames(10);
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < Count; ++i) {
        test.Frames(1);
        for (Canvas* canvas : Canvas::InOrder()) canvas->Drawing();
    }
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() /
           Count;
}

TEST_F(MarketTest, AnOpenStore) {
    Add<ZoPowerUpStore>().Open();
    Offer(std::vector<u32>(20, 5));
    const double small = FrameCost(*this);
    // A hundred times the entries: a ratio near 1 means that the cost does not grow with the list.
    Offer(std::vector<u32>(2000, 5));
    const double large = FrameCost(*this);
    std::printf("store: 20 entries %.4f ms, 2000 entries %.4f ms (%.2f times)\n", small, large,
                large / small);
}

}  // namespace ZoMobile
