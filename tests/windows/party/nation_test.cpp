/*
 * Feeds server packets to the rank window and the vote window, then checks what is on the screen
 * and what was sent back. For the ranking, Travel brings the player into a zone, a click on the
 * tab asks for the list, and Ranking plays the answer. rig.Sent() hands over the packets and
 * empties the store, so an expectation covers just the steps since the last call.
 */
#include "tests/windows/party/party_rig.h"
#include "windows/party/nation/king_window.h"
#include "windows/party/nation/pk_rank_window.h"

namespace ZoMobile {

struct PkRankTest : PartyWindowsTest {
    void Travel(u16 zone) {
        rig.Receive(WizZoneChange, u8(3), zone, u16(100), u16(100), i16(0));
        rig->SetStage(SessionStage::InWorld);
        rig.Sent();
        Frames(2);
    }
    /// "Selvora" is the twelfth of her nation; the other one has nobody.
    void Ranking() {
        auto out = ZoByteBuffer::Of(u8(1), u16(12));
        for (int i = 1; i <= 12; ++i)
            out.Append(ZoByteBuffer::Of(GameText{i == 12 ? "Selvora" : "Savas" + std::to_string(i)}, u8(1),
                                        u16(0), u16(0), GameText{""}, u32(9000 - i), u16(i == 1 ? 25 : 0),
                                        u8(0))
                           .View());
        // The other nation's count of 0 comes first, then her own place and points: 9000 - 12 =
        // 8988, as in her row above.
        out.Append(ZoByteBuffer::Of(u16(0), u16(12), u32(8988), u16(0)).View());
        rig.Receive(WizRank, out.View());
        Frames(1);
    }
    bool Shows(std::string_view name) const { return canvas->Owner().FindBelow(name, Among::Active); }
};

TEST_F(PkRankTest, IsAskedForInWarZonesWhenItIsOld) {
    const auto request = ElementsAre(Packet(WizRank, u8(1)));
    Part<ZoPkRankWindow>();
    EXPECT_FALSE(Shows("ZoPkRankTab"));
    Travel(71);
    Click("ZoPkRankTab");
    EXPECT_THAT(rig.Sent(), request);
    EXPECT_FALSE(Shows("DORVAK_id_0"));
    Ranking();
    EXPECT_TRUE(Shows("DORVAK_id_9"));
    EXPECT_FALSE(Shows("AURENTH_id_0") || Shows("AURENTH_id_10"));
    // Rows 0 to 9 hold the first ten, so the twelfth would be missing without row 10, which is
    // kept for her own place.
    EXPECT_EQ(Text("DORVAK_num_10") + Text("DORVAK_id_10"), "12Selvora");
    EXPECT_EQ(Text("DORVAK_ladder_0"), "8999 <color=#ff6a6a>(+25)</color>");

    // Closes the list and opens it again. The answer is still fresh, so nothing is asked until 21
    // more have passed on the clock.
    for (int i = 0; i < 2; ++i) Click("ZoPkRankTab");
    EXPECT_TRUE(Shows("DORVAK_id_0"));
    EXPECT_THAT(rig.Sent(), IsEmpty());
    rig.clock.Pass(21);
    Frames(2);
    EXPECT_THAT(rig.Sent(), request);
    Travel(21);
    EXPECT_FALSE(Shows("DORVAK_id_0") || Shows("ZoPkRankTab"));
}

TEST_F(PartyWindowsTest, AVoteIsConfirmedForWhomItWasGiven) {
    Part<ZoKingWindow>();
    rig.Receive(WizKing, u8(1), u8(4), u8(1), i16(1), u8(2), u8(1), ShortGameText{"Marisk"},
                ShortGameText{""}, u8(2), ShortGameText{"Tavenn"}, ShortGameText{""});
    // Both votes go out before an answer comes. The single answer then belongs to the older one,
    // so the message names Marisk and not Tavenn, who was clicked last.
    for (const char* slate : {"grp_slate_0", "grp_slate_1"}) {
        Named(slate).FindBelow("btn_vote")->Get<Button>()->Click();
        Click("btn_yes");
    }
    EXPECT_EQ(rig.Sent().size(), 2u);
    rig.Receive(WizKing, u8(1), u8(4), u8(2), i16(1));
    EXPECT_TRUE(Says("Oyun Marisk adayına kaydedildi."));
}

TEST_F(PkRankTest, TheTabStandsBesideTheNotch) {
    Part<ZoPkRankWindow>();
    Travel(71);
    EXPECT_EQ(UiRect::Of(Named("ZoPkRankTab"))->ScreenArea().Max().x, 1280);
    device.safeArea = {0, 0, 1200, 720};
    Frames(1);
    EXPECT_EQ(UiRect::Of(Named("ZoPkRankTab"))->ScreenArea().Max().x, 1200);
}

}  // namespace ZoMobile
