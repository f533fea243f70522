/*
 * Feeds the premium client catalogs, balances and perk lists, some of them cut short or with false
 * counts, and checks what is kept and what may be requested. A message that does not hold together
 * leaves the earlier state standing, and later steps of a test rely on that state.
 */
#include "session/merchants/premium.h"
#include "session/self/self.h"
#include "session/social/chat.h"

#include "session/self/perks.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

namespace {

struct PremiumTest : CharacterTest {
    // Two offers are sent whatever the count says, so any count but 2 is a false one.
    void Offers(u32 count) {
        auto offer = [](u32 id, u32 price) {
            return ZoByteBuffer::Of(id, u32(389010000), price, u8(1), u32(1), u8(0), u32(0));
        };
        rig.Receive(Varlock, u8(0xA8), count, offer(1, 100).View(), offer(2, 200000000).View());
    }
    static ZoByteBuffer Perk(u32 index) {
        return ZoByteBuffer::Of(index, u8(1), u16(2), u16(10), LatinText{"Saldýrý"}, u8(0));
    }
};

}  // namespace

TEST_F(PremiumTest, BuysWhatTheCatalogOffers) {
    PremiumFamily& premium = rig->Premium();
    Offers(2);
    Offers(3);
    // An offer takes 22 bytes, and 195225787 * 22 is 18 more than 2 to the power of 32. In 32 bits
    // the list would seem to need 18 bytes, fewer than the 44 there are.
    Offers(195225787);  // 22 times this fits into 32 bits by overflow
    EXPECT_EQ(premium.PusItems().size(), 2u);
    // A purchase takes 1 to 28 pieces. The second offer fails at 28 because 28 * 200,000,000 is
    // 5,600,000,000, more than 32 bits hold.
    EXPECT_FALSE(premium.PurchasePusItem(1, 0));
    EXPECT_FALSE(premium.PurchasePusItem(1, 29));
    EXPECT_FALSE(premium.PurchasePusItem(2, 28));
    EXPECT_FALSE(premium.PurchasePusItem(3, 1));
    EXPECT_TRUE(premium.PurchasePusItem(1, 28));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xA8), u8(1), u32(1), u8(28))));
}

TEST_F(PremiumTest, SeveralMessagesCarryTheBalances) {
    // Seven bytes of balances where eight are needed, so none is taken.
    rig.Receive(Varlock, u8(0xB1), u32(10), u16(0), u8(0));
    EXPECT_FALSE(rig->Premium().HasBalances());
    rig.Receive(Varlock, u8(0xB1), u32(10), u32(20));
    EXPECT_EQ(rig->Premium().TarrowCash(), 10u);
    rig.Receive(Varlock, u8(0xA9), u32(11), u32(20), u32(6000));
    EXPECT_EQ(rig->Premium().TarrowCash(), 11u);
    EXPECT_EQ(rig->Self().SelfInfo().Loyalty, 6000u);
}

TEST_F(PremiumTest, PerksAreRaisedWithFreePoints) {
    PerksFamily& perks = rig->Perks();
    EXPECT_FALSE(perks.RequestPerkPoint(3));
    // Levels are listed by perk number: the fourth entry gives perk 3 its 4 points. With the 18
    // bytes added there are 13 entries, so perk 20 has none and counts as 0.
    auto levels = ZoByteBuffer::Of(u16(0), u16(0), u16(0), u16(4));
    levels.Append(Bytes(18));
    auto list = ZoByteBuffer::Of(u8(0xE3), u8(0), u16(5), u32(100), u16(2), Perk(3).View(), Perk(20).View(),
                                 levels.View());
    rig.Receive(Varlock, list.View());
    ASSERT_EQ(perks.Perks().size(), 2u);
    EXPECT_EQ(perks.Perks()[0].Allocated, 4);
    // The byte that is ý in Latin text is ı in the Turkish code page.
    EXPECT_EQ(perks.Perks()[0].Description, "Saldırı");
    EXPECT_EQ(perks.Perks()[1].Allocated, 0);
    // Without its last byte the list is rejected, and the request below still finds the perks and
    // points of the full one.
    rig.Receive(Varlock, list.View().first(list.View().size() - 1));
    EXPECT_TRUE(perks.RequestPerkPoint(3));

    Heard said(rig->Chat().OnInfoMessage);
    rig.Receive(Varlock, u8(0xE3), u8(1), u8(3), u32(3), u16(5), u16(4));
    EXPECT_EQ(perks.Perks()[0].Allocated, 5);
    EXPECT_EQ(perks.RemainingPerkPoints(), 4);
    // The refusal when no points are left, followed by a reset that takes all points back from the
    // perks.
    rig.Receive(Varlock, u8(0xE3), u8(1), u8(0));
    rig.Receive(Varlock, u8(0xE3), u8(2), u16(9));
    EXPECT_EQ(perks.Perks()[0].Allocated, 0);
    EXPECT_THAT(said.Take(),
                ElementsAre("Perk puanı verildi. 4379115 0", "Kullanılacak perk puanın yok. 4379115 0",
                            "Perk puanları sıfırlandı. 4379115 0"));
}

}  // namespace ZoMobile
