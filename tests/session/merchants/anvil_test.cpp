/*
 * Checks the anvil's requests and answers against a bag with one sword and two kinds of scroll. A
 * request names bag places, the item first and its materials after it. The bag stays as it is
 * until an answer arrives, which changes or removes the item, uses up the materials and reports a
 * result.
 */
#include "session/merchants/anvil.h"

#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

constexpr u32 Sword = 110000001, Scroll = 379159000, BetterScroll = 379159500;

/// A sword with two scrolls of another kind of upgrade in the bag.
struct AnvilTest : CharacterTest {
    AnvilTest() {
        // The bag starts after 14 other places in the list, so this is bag place 4.
        self.Items[14 + 4] = {.Id = Sword, .Count = 1};
        self.Items[14 + 7] = {.Id = Scroll, .Count = 1};
        self.Items[14 + 9] = {.Id = BetterScroll, .Count = 3};
        Enter();
    }
    static AnvilFamily::Positions Places(std::initializer_list<u8> used) {
        AnvilFamily::Positions places;
        places.fill(AnvilFamily::EmptyPlace);
        std::copy(used.begin(), used.end(), places.begin());
        return places;
    }
};

}  // namespace

TEST_F(AnvilTest, TakesAnItemAndDifferentMaterials) {
    AnvilFamily& anvil = rig->Anvil();
    // In turn: no material, no item, the same place twice, an empty place, and a place past the
    // last one, 27.
    for (auto wrong : {Places({4}), Places({255, 7, 9}), Places({4, 7, 7}), Places({4, 5}), Places({4, 28})})
        EXPECT_FALSE(anvil.CanUseAnvil(1, wrong));
    EXPECT_TRUE(anvil.RequestAnvilUpgrade(1, Places({4, 7, 9})));
    // The scrolls were given as places 7 and 9 but go out as 9 and 7. Seven empty entries fill the
    // packet up to ten.
    auto expected = ZoByteBuffer::Of(u8(3), u8(1), u16(1), Sword, u8(4), BetterScroll, u8(9), Scroll, u8(7));
    for (int i = 0; i < 7; ++i) expected.Append(ZoByteBuffer::Of(u32(0), u8(255)).View());
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizItemUpgrade, expected.View())));
}

TEST_F(AnvilTest, ALateAnswerMeetsNoOtherRequest) {
    AnvilFamily& anvil = rig->Anvil();
    EXPECT_TRUE(anvil.RequestAnvilUpgrade(1, Places({4, 7})));
    rig.clock.Pass(9);
    // This choice would be valid by itself; it is refused because the first request is still
    // unanswered, however long ago it was made.
    EXPECT_FALSE(anvil.RequestAnvilUpgrade(1, Places({4, 9})));
}

TEST_F(AnvilTest, AnAnswerUsesUpTheMaterials) {
    Heard results(rig->Anvil().OnAnvilUpgradeResult);
    rig->Anvil().RequestAnvilUpgrade(1, Places({4, 9}));
    rig.Receive(WizItemUpgrade, u8(2), u8(1), u8(0), u8(1), Sword + 1, u8(0));  // failed, but protected
    EXPECT_EQ(Bag(4).Id, Sword + 1);
    EXPECT_EQ(Bag(9).Count, 2);
    rig->Anvil().RequestAnvilUpgrade(1, Places({4, 9}));
    rig.Receive(WizItemUpgrade, u8(3), u8(1), u8(0), u8(1));  // no protection in this kind
    EXPECT_TRUE(Bag(4).IsEmpty());
    // No request precedes this answer, and its result is reported all the same.
    rig.Receive(WizItemUpgrade, u8(2), u8(1), u8(5));
    EXPECT_THAT(results.Take(), ElementsAre("0", "0", "5"));
}

}  // namespace ZoMobile
