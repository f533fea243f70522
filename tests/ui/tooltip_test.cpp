/*
 * Checks what an item's tooltip says and where its window stands. ItemTooltipModel::Build turns an
 * item, and optionally an inventory and a player's record, into coloured lines, which most tests
 * read without a window. The last test puts the window beside a slot and follows it through
 * opening, closing and reopening.
 */
#include "session/items/inventory.h"
#include "session/self/self_record.h"
#include "ui/items/item_description.h"
#include "ui/items/item_tooltip.h"
#include "ui/items/tooltip_model.h"
#include "ui_rig.h"

namespace ZoMobile {

namespace {

using testing::Contains;
using testing::IsSupersetOf;
// The last digits carry the upgrade, so Sword + 7 is the same sword at +7.
constexpr std::uint32_t Sword = 121101000, Staff = 189901000, Helmet = 216003000, Boots = 216005000;

// Flattens the sections in their order; without a colour each line is kept.
std::vector<std::string> Lines(const ItemTooltipModel& model, std::optional<Color> color = {}) {
    std::vector<std::string> texts;
    for (const auto& section : model.Sections)
        for (const auto& line : section)
            if (!color || line.Color == *color) texts.push_back(line.Text);
    return texts;
}

using TooltipTest = UiTest;

}  // namespace

TEST(ItemDescription, KeepsColoursAndClosesWhatIsOpen) {
    // In the first case "|" breaks the line and the open bold tag is closed at the end. In the
    // second, closing the font closes the italics inside it first, and the late </i> is dropped.
    // In the third, an unknown colour and the size tag vanish, <selfname> becomes the second
    // argument without its brackets, and the break at the end is cut off.
    for (auto [raw, shown] :
         {std::pair("a|b<font color=red>c</font><b>d", "a\nb<color=#FF3333>c</color><b>d</b>"),
          {"<FONT COLOR = '#aabbcc'><i>x</font>y</i>", "<color=#aabbcc><i>x</i></color>y"},
          {"<font color=pink>x</font><size=90>&nbsp;<> <selfname><br>", "x <> b"}})
        EXPECT_EQ(FormatItemDescription(raw, "<b>"), shown);
}

TEST_F(TooltipTest, WhatTheCharacterLacksIsRed) {
    SelfPlayerInfo self;
    // Level 55 is short of 70 and magic power 60 of 120, so both turn red with the own value in
    // brackets. Intelligence is exactly the 90 needed, which is enough.
    self.ClassId = 113, self.Level = 55, self.Intelligence = 90, self.MagicAttack = 60;
    const auto staff = ItemTooltipModel::Build({.Id = Staff}, nullptr, false, &self);
    EXPECT_TRUE(staff.UnableToEquip);
    EXPECT_THAT(Lines(staff, ItemTooltipModel::Red),
                IsSupersetOf({"Required Level : 70 (55)", "Required Magic Power : 120 (60)"}));
    EXPECT_THAT(Lines(staff),
                IsSupersetOf({"Required Intelligence : 90", "Attack Speed : Normal", "Glacier Damage : 34"}));
    // Neither item is given a durability: with false as the third argument it reads as full, with
    // true it stays 0.
    EXPECT_EQ(staff.Durability, staff.MaxDurability);
    // This class wears what warriors wear.
    const auto sword = ItemTooltipModel::Build({.Id = Sword + 7}, nullptr, true, &self);
    EXPECT_FALSE(sword.UnableToEquip);
    EXPECT_EQ(sword.Name, "Kıyı Kılıcı (+7)");
    EXPECT_EQ(sword.Durability, 0);
    // An id that the table lacks still gives a line naming it, and a missing player is allowed.
    EXPECT_THAT(Lines(ItemTooltipModel::Build({.Id = 5}, nullptr, false, nullptr)),
                Contains("Eşya no : 5 (tabloda yok)"));
}

TEST_F(TooltipTest, APieceOfASetCountsInPlaceOfTheWornOne) {
    ZoInventory inventory;
    inventory.Slot(1).Id = Helmet;
    inventory.Slot(13).Id = Boots;
    // The helmet is already worn, so looking at another one still counts two pieces. The piece
    // asked for next is not worn and makes three.
    EXPECT_THAT(Lines(ItemTooltipModel::Build({.Id = Helmet}, &inventory, false, nullptr)),
                IsSupersetOf({"Set Bonus (2 pcs)", "HP Bonus : 25"}));
    EXPECT_THAT(Lines(ItemTooltipModel::Build({.Id = 216001000}, &inventory, false, nullptr)),
                Contains("Set Bonus (3 pcs)"));
}

TEST_F(TooltipTest, StaysOnTheScreenAndClosedWhereItWasDismissed) {
    UiRect& slot = AddElement(canvas, "Slot", Place::At(Corner::BottomRight, {0, 0}, {45, 45}));
    ZoItemTooltipWindow tooltip;
    tooltip.Show({.Id = Staff}, {.slot = &slot,
                                 .action = {"", [] {}},
                                 .action2 = {"Yine", [&] { tooltip.Show({.Id = Sword}, {.slot = &slot}); }}});
    SceneObject& panel = *canvas.Owner().Child("ZoItemTooltip");
    const Rect area = UiRect::Of(panel)->ScreenArea();
    // The slot fills the last 45 units of 1280, so the tooltip goes to its left with a gap of 10.
    // It keeps 8 above the lower edge.
    EXPECT_NEAR(area.Max().x, 1280 - 45 - 10, 0.01f);
    EXPECT_NEAR(area.y, 8, 0.01f);
    // An action with an empty label gets no button.
    EXPECT_FALSE(panel.FindBelow("btn_equip")->Active());
    Tap(*UiRect::Of(*panel.FindBelow("btn_lock")));
    tooltip.Hide(false);
    ASSERT_TRUE(tooltip.Visible());
    Tap(*UiRect::Of(*panel.FindBelow("btn_close")));
    // Closing by hand is remembered for this slot: a Show with pin false stays closed, while the
    // next one, with pin at its default, opens.
    tooltip.Show({.Id = Sword}, {.slot = &slot, .pin = false});
    EXPECT_FALSE(tooltip.Visible());
    tooltip.Show({.Id = Sword}, {.slot = &slot});
    EXPECT_TRUE(tooltip.Visible());
}

}  // namespace ZoMobile
