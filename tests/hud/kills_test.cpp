/*
 * Sends kill notices and streak reports through the session and checks what the feed, the streak
 * banner and the assist banner make of them. `Kill` plays a whole chat packet, `Rows` reads the
 * feed back as text and `Shown` lists the visible pictures of a banner. A count of chat lines
 * tells whether a kill stayed in the chat or moved to the feed.
 */
#include "base/settings.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/items/item_upgrades.h"
#include "hud/kills/kill_banners.h"
#include "hud/kills/kill_feed.h"
#include "hud/kills/kill_feed_settings.h"
#include "hud/kills/kill_feed_window.h"
#include "hud_rig.h"
#include "session/social/chat.h"
#include "their_layouts.h"

namespace ZoMobile {

using testing::UnorderedElementsAre;

struct KillsTest : HudTest {
    // Tests add the grade to this number: `Sword + 8` is shown as "+8".
    static constexpr u32 Sword = 121'101'000;

    // Settings and catalogs are global, so they start afresh before the parts are made.
    KillsTest() {
        Settings::Reset();
        ZoItemTooltipCatalog::Reset();
        ZoItemUpgradeCatalog::Reset();
        HudParts::Current<ZoKillFeed>();
        HudParts::Current<ZoKillStreakBanner>();
        HudParts::Current<ZoAssistCountBanner>();
        lines = rig->Chat().OnChatReceived.Subscribe([this](auto&&...) { ++chatLines; });
        Frames(1);
    }
    // The defaults make a kill that the feed takes, so a test changes one argument to see it
    // refused. The killer is "K" with id 7, and the victim's name follows from its id: 1 is "B", 2
    // is "C".
    void Kill(u16 victim, u32 weapon = Sword + 8, u8 kind = 21, u8 tag = '1') {
        rig.Receive(WizChat, u8(26), u8(2), u8(1), u16(7), Bytes{1, 'K'}, victim, Bytes{1, u8('A' + victim)},
                    u16(0), u16(0), Bytes{'M', 'K', 'F', tag, 1}, weapon, kind, u8(1));
        Frames(1);
    }
    // Joins the labels of each row without a gap: killer "K", victim "B" and "+9" give "KB+9".
    std::vector<std::string> Rows() {
        std::vector<std::string> rows;
        for (const SceneObject* row : Named("WeaponKillFeed").Children()) {
            rows.emplace_back();
            for (const Label* text : row->AllBelow<Label>()) rows.back() += text->Text();
        }
        return rows;
    }
    /// The pictures that are seen, as "group/id".
    std::vector<std::string> Shown(const SceneObject& banner) {
        std::vector<std::string> shown;
        for (const Image* image : banner.AllBelow<Image>())
            if (image->Running() && image->Owner().Name().starts_with("img_"))
                shown.push_back(image->Owner().Parent()->Name() + "/" + image->Owner().Name());
        return shown;
    }
    /// As another author may lay it out: the frames' container comes twice, and the second holds all else.
    TheirLayouts theirs{
        {"UI/ZO/re_killcount"}, [](ZoUif::Node& layout) {
            auto& parts = layout.children;
            // The list on the right copies the nodes before the assignment replaces them. As a
            // member, this layout is in place before the constructor's body creates the banners.
            parts = {parts[0], {.id = "Base_kill", .children = {parts.begin() + 1, parts.end()}}};
        }};
    Subscription lines;
    int chatLines = 0;
};

TEST_F(KillsTest, OnlyGreatWeaponsLeaveTheChatForTheFeed) {
    // Each of these four misses by one thing: the grade is 7, the kind is 12, the victim has the
    // killer's own id, the tag is '2'. All four stay in the chat.
    Kill(1, Sword + 7);
    Kill(1, Sword + 8, 12);
    Kill(7);
    Kill(1, Sword + 8, 21, '2');
    EXPECT_EQ(chatLines, 4);
    EXPECT_THAT(Rows(), IsEmpty());
    Kill(1, Sword + 9);
    EXPECT_EQ(chatLines, 4);
    EXPECT_THAT(Rows(), ElementsAre("KB+9"));
}

TEST_F(KillsTest, TheFeedDropsRepeatsKeepsTwoRowsAndLetsThemGo) {
    Kill(1);
    Kill(1);
    EXPECT_THAT(Rows(), ElementsAre("KB+8"));
    // A row keeps the duration that was set when it came. "C" gets 1 and "D" gets 6, so four steps
    // of 1 take away "C" alone, while "B" had already made room as the third row.
    ZoKillFeedSettings::SetDuration(1);
    Kill(2);
    ZoKillFeedSettings::SetDuration(6);
    Kill(3);
    EXPECT_THAT(Rows(), ElementsAre("KC+8", "KD+8"));
    Frames(4, 1);
    EXPECT_THAT(Rows(), ElementsAre("KD+8"));
    // An offset far beyond the canvas is held back, so that the feed stops 8 short of its edges.
    ZoKillFeedSettings::SetOffset({4000, -4000});
    Frames(1);
    const Rect area = canvas->Rectangle().AreaOf(*UiRect::Of(Named("WeaponKillFeed")));
    EXPECT_NEAR(area.Max().x, canvas->Rectangle().Area().Max().x - 8, 0.1);
    EXPECT_NEAR(area.y, canvas->Rectangle().Area().y + 8, 0.1);
    // Switching the feed off also removes the rows that were still showing.
    ZoKillFeedSettings::SetEnabled(false);
    Kill(4);
    EXPECT_THAT(Rows(), IsEmpty());
}

TEST_F(KillsTest, PlacingShowsSamplesAndEndsWithItsWindow) {
    // A stored 25 is read back as 10.
    Settings::SetFloat("ZO.KillFeed.Duration", 25);
    EXPECT_EQ(ZoKillFeedSettings::Duration(), 10);
    ZoKillFeedSettingsWindow::Open();
    // The sign in this name is a true minus and not a hyphen; with a hyphen `Named` would throw.
    for (int i = 0; i < 5; ++i) Tap(Named("Button_−"));
    EXPECT_FLOAT_EQ(ZoKillFeedSettings::Scale(), 0.6f);
    Tap(Named("Button_Konumu sürükleyerek ayarla"));
    // While the feed is being placed, a real kill adds no row, and the samples outlast 20 steps of
    // 1, twice the duration of 10.
    Kill(1);
    Frames(20, 1);
    EXPECT_THAT(Rows(), ElementsAre("ÖRNEK · KesenKesilen+8", "İkinci bildirimÖrnek oyuncu+8"));
    HudParts::Current<ZoKillFeedSettingsWindow>()->Destroy();
    Frames(1);
    EXPECT_FALSE(ZoKillFeedSettings::Editing());
    EXPECT_THAT(Rows(), IsEmpty());
}

TEST_F(KillsTest, AStreakShowsThePicturesOfItsCount) {
    // Digits stand in groups by how many there are: one digit uses `base_num_010` alone, two use
    // `base_num_10` and `base_num_01`, three use 100, 010 and 001. A count of 5000 is shown as
    // 999.
    const struct {
        u32 count;
        std::vector<std::string> pictures;
    } cases[] = {{1, {"Base_kill/img_0", "Base_Icon/img_0", "Base_Msg/img_first_kill", "base_num_010/img_1"}},
                 {10,
                  {"Base_kill/img_4", "Base_Icon/img_9", "Base_Msg/img_legend_kill", "base_num_10/img_1",
                   "base_num_01/img_0"}},
                 {20,
                  {"Base_kill/img_6", "Base_Icon/img_12", "Base_Msg/img_aurenth_hero", "base_num_10/img_2",
                   "base_num_01/img_0"}},
                 {5000,
                  {"Base_kill/img_5", "Base_Icon/img_12", "Base_Msg/img_unstoppable", "base_num_100/img_9",
                   "base_num_010/img_9", "base_num_001/img_9"}}};
    for (const auto& [count, pictures] : cases) {
        rig->Chat().OnKillStreak(1, count, "Selvora", 2);
        // Only the case of 1 gets this second report, since the other counts divide by 10.
        // Marisk's 30 must not replace the pictures of Selvora's own streak.
        if (count % 10) rig->Chat().OnKillStreak(1, 30, "Marisk", 1);
        EXPECT_THAT(Shown(Named("ZoKillCount_re_killcount")), testing::UnorderedElementsAreArray(pictures));
        EXPECT_EQ(Named("str_Id").Active(), count == 10 || count == 20);
        // The banner has to be gone before the next case, or its pictures would mix with the new
        // ones.
        Frames(4, 1);
        EXPECT_FALSE(Named("ZoKillCount_re_killcount").Active());
    }
}

TEST_F(KillsTest, AnAssistTakesTheStreaksPlace) {
    rig->Chat().OnKillStreak(1, 3, "", 0);
    rig->Chat().OnKillStreak(2, 45, "", 1);
    // Looks through the whole canvas, so any picture left over from the streak of 3 would show up
    // here. The 45 is split into 4 and 5.
    EXPECT_THAT(Shown(canvas->Owner()),
                UnorderedElementsAre(testing::EndsWith("/img_back"), "base_grade/img_grage_3",
                                     "base_num_10/img_4", "base_num_01/img_5"));
    // A count of 0 clears the assist at once, without a frame in between.
    rig->Chat().OnKillStreak(2, 0, "", 0);
    EXPECT_THAT(Shown(canvas->Owner()), IsEmpty());
}

}  // namespace ZoMobile
