/*
 * Measures the hub window: scrolling through short and long lists of players and chat lines, and
 * receiving lines while it is closed. Frame runs some work before each step of the frame loop and
 * includes the building of the draw lists in the time. The scrolling tests fill the list first and
 * then compare the time and the number of rows, which must stay small however long the list is.
 */
#include <chrono>
#include <cstdio>

#include "tests/windows/social/social_rig.h"

namespace ZoMobile {

struct HubBench : SocialTest {
    void OpenTab(int tab) {
        ZoSocialWindow::OpenFromHud();
        Wait(0.3);
        Press("Tab" + std::to_string(tab));
    }
    /// Milliseconds up to the finished draw list, the best of several rounds.
    double Frame(const std::function<void(int)>& work) {
        constexpr int Count = 60;
        double best = 1e9;
        for (int round = 0; round < 8; ++round) {
            const auto start = std::chrono::steady_clock::now();
            for (int i = 0; i < Count; ++i) {
                work(i);
                // Steps this short let only 6 ms of game time pass in a round, so timed changes in
                // the window hardly take part.
                Frames(1, 0.0001);
                for (Canvas* part : Canvas::InOrder()) part->Drawing();
            }
            best = std::min(
                best,
                std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        }
        return best / Count;
    }
    /// Through the last rows of the list.
    double Scrolling() {
        // The list gets two frames to take in its new contents before its end is asked for.
        Frames(2);
        ScrollView& list = *Seen("List").Get<ScrollView>();
        // A round starts at the end and goes back 40 units a frame, 2360 by the last one.
        return Frame([&](int i) { list.SetOffset(list.MostOffset() - 40.0f * static_cast<float>(i)); });
    }
    std::size_t Rows() const { return Seen("List").Get<ScrollView>()->Content()->Owner().Children().size(); }
};

TEST_F(HubBench, ScrollingPlayers) {
    JoinHub();
    OpenTab(1);
    auto scrolling = [this](int total) {
        // Pages go straight into the roster, without a server. They carry its current generation,
        // so that they belong to the list it is collecting.
        auto& roster = const_cast<SocialHubRoster&>(*hub->Roster());
        for (int offset = 0; offset < total; offset += 30) {
            SocialHubPage page{.Total = u16(total), .Offset = u16(offset)};
            for (int i = offset; i < offset + 30; ++i)
                page.Players.push_back(
                    {.Name = fmt::format("Oyuncu{:04}", i), .Nation = 1, .Zone = 21, .ClassId = 101});
            roster.Apply(roster.Generation(), page);
        }
        HubState(true);
        return Scrolling();
    };
    const double few = scrolling(50), many = scrolling(5000);
    std::printf("scrolling 50 players: %.3f ms a frame; 5000: %.3f ms (%.2f times), in %zu rows\n", few, many,
                many / few, Rows());
    // With 5000 players the list may still have only eight row objects, so rows are used again for
    // other players.
    EXPECT_LE(Rows(), 8u);
}

TEST_F(HubBench, ScrollingTheHistory) {
    JoinHub();
    OpenTab(0);
    u32 seq = 0;
    auto scrolling = [&](u32 lines) {
        while (seq < lines) HubLine(++seq, "Marisk", "Satılık kılıç, yanında kalkanı da var");
        return Scrolling();
    };
    const double few = scrolling(50), many = scrolling(150);
    std::printf("scrolling 50 lines: %.3f ms a frame; 150: %.3f ms (%.2f times), in %zu rows\n", few, many,
                many / few, Rows());
    EXPECT_LE(Rows(), 10u);
}

TEST_F(HubBench, LinesWhileItIsClosed) {
    JoinHub();
    u32 seq = 0;
    const double quiet = Frame([](int) {});
    const double busy = Frame([&](int) {
        for (int i = 0; i < 2; ++i) HubLine(++seq, "Marisk", "Satılık kılıç");
    });
    std::printf("closed hub: %.3f ms a frame; with 120 lines a second: %.3f ms\n", quiet, busy);
    // After 960 lines the closed hub must not have built a single object.
    EXPECT_TRUE(hub->Owner().Children().empty());
}

}  // namespace ZoMobile
