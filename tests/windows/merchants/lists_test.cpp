/*
 * Checks the lists and menus of the market: the clan's founding, the list of stalls, the offline
 * merchant, the premium bar, and shops built from altered layouts. Presses go to elements by name,
 * and the outcome is read from labels and from the packets of one opcode. Two tests change a
 * layout before the window is made, since the window is built from it.
 */
#include "base/settings.h"
#include "session/merchants/stalls.h"
#include "session/nearby/states.h"
#include "tests/hud/their_layouts.h"
#include "tests/windows/merchants/market_rig.h"
#include "tools/tables/shop_stock.h"
#include "ui/information/information_box.h"
#include "windows/merchants/premium/premium_bar.h"
#include "windows/merchants/shop/npc_menus.h"
#include "windows/merchants/shop/shop_window.h"
#include "windows/merchants/stalls/offline_merchant_window.h"
#include "windows/merchants/stalls/player_merchant_ui.h"
#include "windows/quests/npc_menu.h"

namespace ZoMobile {
namespace {

TEST_F(MarketTest, TheInnkeeperFoundsAClan) {
    auto& box = Add<ZoInformationBox>();
    Add<ZoQuestMenuWindow>();
    Add<ZoNpcMenus>();
    // A menu's entries are found by their caption. The frame before lets a menu that a packet or a
    // tap has just called for be built.
    auto choose = [&](std::string_view caption) {
        Frames(1);
        for (Label* label : canvas->Owner().AllBelow<Label>())
            if (label->Text() == caption) return Tap(label->Owner());
        FAIL() << caption;
    };
    rig->States().RequestNpcEvent(40);
    rig.Receive(WizWarehouse, u8(16));
    choose("Klan kur.");
    auto& name = *canvas->Owner().FindBelow("Box", Among::Active)->Get<InputField>();
    // Letters such as ı and Ş lose their marks while ö is kept, and the name is cut to 20
    // characters. The field itself shows this, so that the packet holds nothing the player has not
    // read.
    name.SetText("Işık Şöleni ve Dostları");
    EXPECT_EQ(name.Text(), "Isik Söleni ve Dostl") << "the player sees what will be founded";
    choose("Tamam");
    EXPECT_THAT(Sent(WizTarrowsProcess),
                ElementsAre(Packet(WizTarrowsProcess, u8(1), LatinText{"Isik Söleni ve Dostl"})));
    rig.Receive(WizTarrowsProcess, u8(1), u8(7));
    rig.Receive(WizTarrowsProcess, u8(1), u8(6));  // nobody asked
    EXPECT_EQ(box.Lines(InfoChannel::Notice).back().text, "Klan kurulamadı (7).");
}

TEST_F(MarketTest, TheMarketListPagesInGroupsOfEight) {
    Add<ZoPlayerMerchantUI>();
    auto list = ZoByteBuffer::Of(u8(0xBD), u32(85));
    // Packet serves only to lay out the bytes here, so its opcode of 0 is dropped with the rest of
    // it. Price 1 alone belongs to Selvora.
    for (u32 price = 1; price <= 85; ++price)
        list.Append(Packet(0, u16(9), u32(0), GameText{price == 1 ? "Selvora" : "Marisk"}, u8(0), Potion,
                           u16(1), price, u8(0), 0.f, 0.f, 0.f)
                        .payload);
    rig.Receive(Varlock, list.View());
    // At ten rows a page, 85 stalls make nine pages. btn_page7 leads to the eighth, the next to
    // the ninth, which opens a new group, and the second press has nowhere to go. Sorted from the
    // highest price, the last page holds 5 to 1, so row 04 is Selvora's and offers no way there,
    // and row 05 is empty.
    for (const char* name : {"btn_hight_sort", "btn_page7", "btn_next_page", "btn_next_page", "btn_move00"})
        Press(name);
    EXPECT_EQ(Text("btn_page0"), "9");
    EXPECT_EQ(Text("str_price_04"), "1");
    for (const char* hidden : {"btn_page1", "btn_move04", "btn_move05"})
        EXPECT_FALSE(Named(hidden).Active()) << hidden;
    EXPECT_THAT(Sent(Varlock), ElementsAre(Packet(Varlock, u8(0xBD), u8(1), GameText{"Marisk"})));
}

TEST_F(MarketTest, AWithdrawalNamesWhatStays) {
    Add<ZoSlaveMerchantWindow>();
    rig.Receive(Varlock, u8(0xF9), u8(1), u8(5), u32(1000), u8(2));
    Press("btn_coin2");
    // Nothing is sent for 0, for the whole 1000 or for more than there is. 4294967596 is 2^32 +
    // 300 and would pass as 300 if it were cut to 32 bits. Only the real 300 goes out, as the 700
    // that remain.
    for (const char* amount : {"0", "1000", "1001", "4294967596", "300"}) {
        Named("edit_price").Get<InputField>()->SetText(amount);
        Press("btn_ok");
    }
    EXPECT_THAT(Sent(Varlock), ElementsAre(Packet(Varlock, u8(0xE9), u8(2), u32(0), u32(700)),
                                           Packet(Varlock, u8(0xE9), u8(1))));
}

TEST_F(MarketTest, ADoubleTapUsesOneScroll) {
    Add<ZoSlaveMerchantWindow>();
    rig.Receive(Varlock, u8(0xF9), u8(1), u8(3), u32(0), u32(0));
    auto tap = [&] {
        Press("btn_useslavescroll");
        return Sent(Varlock).size();
    };
    EXPECT_EQ(tap(), 1u);
    // Time alone does not free the button while the first scroll is unanswered.
    Frames(1, 1);
    EXPECT_EQ(tap(), 0u);
    // The first answer comes after a second has passed, and one more scroll may be used. The
    // second comes with no frames run since that tap, so an answer alone is not enough either.
    for (int scroll = 0; scroll < 2; ++scroll) {
        rig.Receive(Varlock, u8(0xF9), u8(1), u8(7), u8(1));  // an hour more
        if (scroll == 0) EXPECT_EQ(tap(), 1u);
        EXPECT_EQ(tap(), 0u);
    }
}

TEST_F(MarketTest, TheNoteOfTheCapeFoldsThoseBelowIt) {
    // The folded state is kept in the settings, so one left there would hide the notes from the
    // start.
    Settings::Reset();
    Add<ZoPremiumBar>();
    EXPECT_FALSE(canvas->Owner().FindBelow("ZoPremiumBar"));
    // The packet holds two notes, each a title and its content. The cape's is the first, so
    // re_EventNotice1 is the one below it.
    rig.Receive(WizNotice, u8(4), u8(1), GameText{"Cape Bonus"}, GameText{"Pelerin"}, GameText{"Şenlik"},
                GameText{"İki kat tecrübe"});
    Press("re_EventNotice1");
    EXPECT_EQ(Text("co_EventContent"), "İki kat tecrübe");
    Press("btn_fold");
    EXPECT_FALSE(Named("re_EventNotice1").Active());
    EXPECT_FALSE(Named("co_EventContent").Active());
    EXPECT_EQ(Settings::GetInt("ZO.Titles.CapeFolded"), 1);
}

TEST_F(MarketTest, CountsLieOnTheItemsOfOthersLayouts) {
    // Siblings that come later are drawn on top. Reversing the children would put the counts
    // beneath the items unless the window orders them itself.
    const TheirLayouts theirs({"UI/FarholtZO/Merchant/ak_co_tradebuyinventory"},
                              [](ZoUif::Node& layout) { std::ranges::reverse(layout.children); });
    Add<ZoPlayerMerchantUI>();
    rig.Receive(StallAppears(9));
    rig->Stalls().RequestMerchantLook(9);
    rig.Receive(SellerList(9, Sword, 1, 100));
    // The counts are named from 200 on, so 227 belongs to slot a27.
    for (const auto& [text, slot] : {std::pair("200", "a0"), {"227", "a27"}, {"st0", "at0"}})
        EXPECT_GT(Named(text).SiblingIndex(), Named(slot).SiblingIndex()) << text;
}

TEST_F(MarketTest, AShopSellsWithoutThePlaceOfATextAndWithItsBasketBehindItsButton) {
    const TheirLayouts theirs({"UI/ZO/re_transaction"}, [](ZoUif::Node& layout) {
        std::erase_if(layout.children, [](const auto& node) { return node.id == "base_tab_itembuy"; });
        // Puts the basket's areas on one rectangle with the button. The button has to stay in
        // front to receive the press that buys.
        for (ZoUif::Node& node : layout.children)
            if (node.areaType == 20) node.rect = {200, 400, 200, 100};
    });
    auto& shop = Add<ZoMerchantWindow>();
    rig->States().RequestNpcEvent(40);
    rig.Receive(WizTradeNpc, Tools::SmithGroup);
    EXPECT_TRUE(shop.Visible());
    EXPECT_FALSE(Named("Gildra").Active());
    for (const char* name : {"Product_0", "Action"}) Press(name);
    EXPECT_EQ(Sent(WizItemTrade).size(), 1u);
}

}  // namespace
}  // namespace ZoMobile
