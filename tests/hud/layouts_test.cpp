/*
 * Builds the state bar and the target bar from rearranged layouts and checks that they still come
 * out right. The fixture changes the layout nodes before a bar is made from them, and the tests
 * then compare drawing order, fill widths and icon places. This guards code that finds its parts
 * by id against leaning on their order.
 */
#include "hud/state/state_bar.h"
#include "hud/target/target_bar.h"
#include "tests/hud/hud_rig.h"
#include "tests/hud/their_layouts.h"

namespace ZoMobile {

/// Another author's layouts: the same parts in another order, and buttons and pictures that nobody here
/// knows. One ailment has no colour there.
struct OthersLayouts : HudTest {
    /// In which order two parts of a panel are drawn.
    void ExpectOver(std::string_view front, std::string_view back) const {
        // Sibling indices can be compared only under one parent; the higher one is drawn later and
        // so lies in front.
        EXPECT_EQ(Named(front).Parent(), Named(back).Parent());
        EXPECT_GT(Named(front).SiblingIndex(), Named(back).SiblingIndex()) << front;
    }
    TheirLayouts theirs{
        {"UI/ZO/re_hpbar", "UI/ZO/re_target_framebar"}, [](ZoUif::Node& layout) {
            // Turns the drawing order around: what was drawn last now comes first.
            std::ranges::reverse(layout.children);
            std::erase_if(layout.children,
                          [](const ZoUif::Node& node) { return node.id == "progress_HP_slow"; });
            ZoUif::Node icons{.id = "group_icons", .rect = {180, 30, 97, 40}};
            // The predicate copies each icon into the new group before its node is erased, so the
            // icons move one level down instead of being lost.
            std::erase_if(layout.children, [&](const ZoUif::Node& node) {
                const bool icon = node.id == "img_Reporter" || node.id.starts_with("img_mail");
                if (icon) icons.children.push_back(node);
                return icon;
            });
            layout.children.push_back(icons);
            for (ZoUif::Node& node : layout.children)
                if (node.type == ZoUif::NodeType::Progress) {
                    // Gives each progress node a second picture, a copy of its first child marked
                    // with `reserved` 2, and then puts that copy in front. The node must have at
                    // least one child.
                    node.children.push_back(node.children.front());
                    node.children.back().reserved = 2;
                    std::ranges::reverse(node.children);
                }
            // The unknown button covers the whole panel. Tests expect that no element is made from
            // it.
            const ZoUif::Area place = layout.rect;
            layout.children.push_back({.type = ZoUif::NodeType::Button, .id = "btn_else", .rect = place});
        }};
};

TEST_F(OthersLayouts, TheTargetsNameAndNumbersLieOverItsFrame) {
    HudParts::Current<ZoTargetBar>();
    for (const char* text : {"name", "Text_Health", "Btn_Drops"})
        for (const char* below : {"frame_0", "frame_11", "base_mon_hp_level", "base_player_hp_state"})
            ExpectOver(text, below);
    EXPECT_FALSE(canvas->Owner().FindBelow("btn_else"));
}

TEST_F(OthersLayouts, AnAilmentColoursLifeBelowItsNumbers) {
    HudParts::Current<ZoStateBar>();
    const int life = Named("progress_HP").SiblingIndex();
    stats->SetServerVitals(400, 1000, 500, 500);
    Frames(60);
    const auto bar = Named("progress_HP").AllBelow<Image>();
    // Stops the test here if the count is wrong, as the lines below read both ends of the list.
    // The track comes first and the filling, narrower at 400 of 1000, comes last.
    ASSERT_EQ(bar.size(), 2u) << "nothing hides how full it is";
    EXPECT_LT(bar.back()->Rectangle().Width(), bar.front()->Rectangle().Width()) << "over its track";
    // Both colours must come after life, at most four places on, so that they cover it and stay
    // below the numbers.
    for (const char* ailment : {"progress_HP_lasting", "progress_HP_undead"})
        EXPECT_THAT(Named(ailment).SiblingIndex(), testing::AllOf(testing::Gt(life), testing::Le(life + 4)));
    // The node for this ailment was erased by the fixture, so life's own filling has to stay
    // visible.
    rig.Receive(WizZoneability, u8(2), u8(3), u8(1));
    Frames(1);
    EXPECT_TRUE(Named("progress_HP").AllBelow<Image>().back()->Enabled()) << "it slows, and has no colour";
    EXPECT_FALSE(canvas->Owner().FindBelow("btn_else"));
}

TEST_F(OthersLayouts, TheIconsStandInTheirRow) {
    HudParts::Current<ZoStateBar>();
    const UiRect& panel = *UiRect::Of(Named("ZoStateBar"));
    // Both icons now hang in a group, yet their upper edges must lie 56.1 below that of the panel.
    for (const char* icon : {"img_Reporter", "img_mail_normal"})
        EXPECT_NEAR(panel.Area().Max().y - panel.AreaOf(*UiRect::Of(Named(icon))).Max().y, 56.1f, 0.1f)
            << icon;
}

}  // namespace ZoMobile
