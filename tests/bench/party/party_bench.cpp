/*
 * Times the party, achievement and clan windows, and checks that changing life makes no new
 * objects and that long lists open about as fast as short ones. Both tests take the best of 30
 * rounds, which a disturbance by other processes hardly touches.
 */
#include <chrono>
#include <cstdio>

#include "tests/windows/party/party_rig.h"
#include "windows/character/achieve_window.h"
#include "windows/party/clan/clan_window.h"
#include "windows/party/party_window.h"

namespace ZoMobile {

/// The best of some rounds, in milliseconds, up to the finished draw list.
static double Best(const std::function<void()>& work) {
    double best = 1e9;
    for (int round = 0; round < 30; ++round) {
        const auto start = std::chrono::steady_clock::now();
        work();
        for (Canvas* part : Canvas::InOrder()) part->Drawing();
        best = std::min(
            best,
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

TEST_F(PartyWindowsTest, EightMembersWhoseLifeChangesEveryFrame) {
    Settings::SetInt("ZO.party.hptext", 1);
    Part<ZoPartyWindow>();
    for (u16 id = 1; id <= 8; ++id) Joins(id, "Uye" + std::to_string(id));
    // One frame beforehand and 30 rounds bring it down to 869, so it differs each time and never
    // reaches zero.
    u16 life = 900;
    auto frame = [&] {
        --life;
        for (u16 id = 1; id <= 8; ++id) rig.Receive(WizParty, u8(6), id, u16(900), life, u16(100), u16(100));
        Frames(1);
    };
    // Whatever is made only once is made here, before the count begins.
    frame();
    // Every object takes the next number.
    const auto before = SceneObject::Make("before").InstanceId();
    const double time = Best(frame);
    // With 500 before and 501 after, nothing was made between them; 502 would mean one object.
    const auto made = SceneObject::Make("after").InstanceId() - before - 1;
    std::printf("a frame in which the life of 8 members changes: %.3f ms, %d new objects\n", time, int(made));
    EXPECT_EQ(made, 0u);
}

TEST_F(PartyWindowsTest, LongListsOpenLikeShortOnes) {
    auto& achievements = Part<ZoAchieveWindow>();
    auto& clan = Part<ZoClanWindow>();
    achievements.Open();
    Click("btn_Section_0");
    auto list = [&](u16 rows) {
        Achievements(rows);
        return Best([&] { achievements.Close(), achievements.Open(); });
    };
    const double few = list(20), many = list(1000);
    // Closed, as Best draws all canvases and the list would count towards the roster.
    achievements.Close();
    auto roster = [&](u16 rows) {
        Roster(rows);
        return Best([&] { ZoCharacterStateWindow::Hide(), clan.Open(); });
    };
    const double small = roster(20), large = roster(100);
    std::printf("opening 20 achievements: %.3f ms, 1000: %.3f ms; a roster of 20: %.3f ms, of 100: %.3f ms\n",
                few, many, small, large);
    // Fifty times the rows may take less than twice the time, and below, five times the members
    // likewise.
    EXPECT_LT(many, 2 * few);
    EXPECT_LT(large, 2 * small);
}

}  // namespace ZoMobile
