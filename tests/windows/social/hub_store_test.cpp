/*
 * Checks the parts of the social hub that need no window or server: the store of lines and
 * threads, the paged roster, and the drawing and time helpers. Limits are tested by going just
 * past them, so the numbers below follow from how many entries were put in and which had to give
 * way.
 */
#include <gmock/gmock.h>

#include "windows/social/hub/glyph.h"
#include "windows/social/hub/roster.h"
#include "windows/social/hub/skin.h"
#include "windows/social/hub/store.h"
#include "windows/social/local_time.h"

namespace ZoMobile {

static SocialHubLine Line(std::uint32_t seq, std::string name = "Marisk") {
    return {.Seq = seq, .Name = std::move(name), .Text = "selam"};
}

TEST(HubStore, LinesStayInOrderOnceEachAndGoWithTheirHistory) {
    SocialHubStore store("Selvora");
    store.SyncEpoch(1);
    for (std::uint32_t seq : {10, 13, 11, 11, 0}) store.AddGlobal(Line(seq), true);
    store.AddGlobal(Line(12, "SELVORA"), true);
    std::vector<std::uint32_t> order;
    for (const auto& line : store.Global) order.push_back(line.Seq);
    EXPECT_THAT(order, testing::ElementsAre(10, 11, 12, 13));
    EXPECT_EQ(store.GlobalUnread, 3);
    for (std::uint32_t seq = 14; seq <= 160; ++seq) store.AddGlobal(Line(seq), false);
    // 10 to 160 would be 151 lines. The store holds 150, so the oldest goes.
    EXPECT_EQ(store.Global.front().Seq, 11u);
    store.SyncEpoch(2);
    EXPECT_TRUE(store.Global.empty());
    EXPECT_EQ(store.LastSeq(), 0u);
}

TEST(HubStore, ListsDropLinesAndHaveAnEnd) {
    // The name of 21 letters and the empty entry at the end are both dropped.
    SocialHubStore store("Selvora", "Tavenn|" + std::string(21, 'x') + "|Orvelis|");
    EXPECT_EQ(store.BlockedList(), "Tavenn|Orvelis");
    store.AddGlobal(Line(1), false);
    EXPECT_TRUE(store.SetMuted("MARISK", true));
    EXPECT_FALSE(store.AddGlobal(Line(2), false));
    EXPECT_TRUE(store.Global.empty());
    // The muted line is not stored, but its number still counts as received.
    EXPECT_EQ(store.LastSeq(), 2u);
    // Already muted, the player's own name, blank, and a name with the character that separates
    // the list.
    for (const char* name : {"marisk", "selvora", " ", "a|b"})
        EXPECT_FALSE(store.SetMuted(name, true)) << name;
    for (int i = 0; i < 250; ++i) store.SetBlocked("Ad" + std::to_string(i), true);
    // Two names were there from the start, so 198 of the 250 find room.
    EXPECT_EQ(store.BlockedCount(), 200);
}

TEST(HubStore, TheOldestReadThreadMakesRoom) {
    SocialHubStore store("Selvora");
    // All threads but Ad2 are left unread. It therefore goes first although Ad0 is older; when
    // none is read, the oldest has to go.
    for (int i = 0; i < 20; ++i) store.AddPm("Ad" + std::to_string(i), "hey", false, i != 2, 0);
    store.AddPm("Yeni", "hey", false, true, 0);
    EXPECT_FALSE(store.FindThread("ad2"));
    EXPECT_TRUE(store.FindThread("ad0"));
    store.OpenThread("Daha yeni");
    EXPECT_FALSE(store.FindThread("ad0"));
    for (int i = 0; i < 80; ++i) store.AddPm("AD1", std::to_string(i), true, true, 0);
    EXPECT_EQ(store.Threads[0]->Lines.front().Text, "0");
    // Twenty were unread after Yeni, and Ad0 took one with it. The 80 lines to AD1 are the
    // player's own and add none, but push its first line out.
    EXPECT_EQ(store.PmUnread(), 19);
}

TEST(HubRoster, KeepsThePagesOfOneQuery) {
    SocialHubRoster roster;
    auto page = [](std::uint16_t total, std::uint16_t offset, std::size_t count) {
        return SocialHubPage{
            .Total = total, .Offset = offset, .Players = std::vector<SocialHubPlayer>(count)};
    };
    // Fifteen players from offset 30 fill rows 30 to 44. Stale rows stay visible while they are
    // asked for again.
    roster.Apply(0, page(45, 30, 15));
    EXPECT_TRUE(roster.TryGet(44) && !roster.TryGet(45) && !roster.TryGet(0) && !roster.Needs(1));
    roster.MarkStale();
    EXPECT_TRUE(roster.TryGet(44) && roster.Needs(1));
    roster.Apply(0, page(10, 0, 10));
    EXPECT_FALSE(roster.TryGet(30));
    EXPECT_FALSE(roster.SetQuery(" ", 0));
    EXPECT_TRUE(roster.SetQuery("a", 0));
    // The page carries the number of the earlier query, so it must not fill the new one.
    EXPECT_FALSE(roster.Apply(0, page(10, 0, 10)));
    EXPECT_EQ(roster.Total(), -1);
}

TEST(HubSkin, ShapesZonesAndTimes) {
    const auto round = SocialHubSkin::Round(12);
    EXPECT_EQ(round->Pixels().width, 56);
    EXPECT_EQ(round->Border().x, 26);
    EXPECT_EQ(round, SocialHubSkin::Round(12));
    const auto mail = SocialHubGlyph::Render(SocialGlyph::Mail);
    // The index is row times 64 plus column, as the picture is 64 wide.
    EXPECT_EQ(mail.pixels[20 * 64 + 32], 255);
    EXPECT_EQ(mail.pixels[28 * 64 + 32], 0) << "the flap";
    EXPECT_EQ(SocialHubSkin::Zone(22), SocialHubSkin::Zone(25));
    EXPECT_EQ(SocialHubSkin::Zone(0), "Bölge 0");
    // Times count in steps of 100 nanoseconds. 545 minutes are 9 hours and 5 minutes, and 725 are
    // 12 hours and 5.
    constexpr std::int64_t Minute = 600'000'000;
    EXPECT_EQ(LocalTime::OfDay(545 * Minute), "09:05");
    EXPECT_EQ(LocalTime::OfHalfDay(725 * Minute), "PM 12:05");
}

}  // namespace ZoMobile
