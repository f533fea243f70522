#include "session/events/gm_panel.h"

#include "tests/session/session_rig.h"

namespace ZoMobile {
namespace {

TEST(GmPanel, IsOffUntilTheServerListsEvents) {
    SessionRig rig;
    EXPECT_FALSE(rig->GmPanel().QueryGmPanel(2, "k", "", 1, 6));
    rig.Receive(Varlock, Bytes{0x91, 1, 1, 4, 1}, u16(5), u16(6), u16(7), GameText{"Av"});
    rig.Receive(Varlock, Bytes{0x91, 1, 1, 9});
    EXPECT_THAT(rig->GmPanel().GmPanelEvents().at(0).P, ElementsAre(5, 6, 7));
    rig->GmPanel().SendGmPanelRowAction(2, "k", "r", 3, "", 77);
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(Varlock, Bytes{0x91, 5, 2, 1, 0, 'k', 1, 0, 'r', 3, 0, 0}, u32(77))));
}

TEST(GmPanel, ReadsPagesAndKeepsTheWholeCategoriesOfACutMenu) {
    SessionRig rig;
    rig.Receive(Varlock, Bytes{0x91, 3, 1, 2, 1}, GameText{"A"}, u8(0), u8(2), GameText{"B"});
    EXPECT_EQ(rig->GmPanel().GmPanelCategories().size(), 1u);
    EXPECT_FALSE(rig->GmPanel().GmPanelMenuLoaded());

    GmPanelRow row;
    rig->GmPanel().OnGmPanelPage.Subscribe([&](auto& page) { row = page.Rows.at(0); });
    GameText none{""};
    rig.Receive(Varlock, Bytes{0x91, 4, 2}, none, none, u16(1), u16(1), u8(1), none, u32(1), u8(2), none,
                none, u32(3), none, u8(4), none, u8(5), u8(6), none, GameText{"x"}, u8(1));
    EXPECT_EQ(std::tuple(row.Action, row.Open, row.Input, row.Default, row.Danger),
              std::tuple(4, 5, 6, "x", true));
}

}  // namespace
}  // namespace ZoMobile
