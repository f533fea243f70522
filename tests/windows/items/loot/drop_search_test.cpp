/*
 * Checks the drop list of a monster and the block list edited from it. The fixture stores a block
 * list and then creates the window, and that list goes out without the window being opened. Tests
 * open the window for a target, play the server's answer through List and compare labels, packets
 * and settings.
 */
#include "windows/items/loot/drop_search.h"

#include "base/files.h"
#include "loot_rig.h"
#include "tests/hud/their_layouts.h"
#include "ui/layout/uif.h"

namespace ZoMobile {

struct DropSearchTest : LootRig {
    DropSearchTest() {
        // Only 12 and 5 survive reading: the word, the zero and the repeated 12 are dropped, so
        // the packet carries a count of 2. This has to follow the base constructor, which resets
        // the settings.
        Settings::SetText("ZO.DropBlock.Selvora", "12,abc,0,12,5");
        rig.Sent();
        window = HudParts::Current<ZoDropSearchWindow>();
        Frames(2);
    }
    // Entry 0 is gold with chance 0; entry i after it is Sword + i with chance 5 * i in hundredths
    // of a percent, so entry 1 reads 0.05%.
    void List(u16 prototype, u32 count) {
        auto payload = ZoByteBuffer::Of(u8(0xAE), u8(1), prototype, count);
        for (u32 i = 0; i < count; ++i) {
            payload.Write(i == 0 ? GoldItemId : Sword + i);
            payload.Write(u16(5 * i));
        }
        rig.Receive(Varlock, Bytes(payload.View().begin(), payload.View().end()), u8(1));
    }
    Ref<ZoDropSearchWindow> window;
};

TEST_F(DropSearchTest, OnlyTheListThatWasAskedForIsShownInPages) {
    rig.Sent();
    window->OpenForTarget(200, "Kurt");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xAE), u8(3), u16(200))));
    // The window asked for 200, so a list for 100 is ignored and it goes on loading.
    List(100, 3);
    EXPECT_EQ(Text("Status"), "Drop listesi yükleniyor...");
    List(200, 26);
    EXPECT_EQ(Text("percent_1") + " " + Text("percent_2"), "100.00% 0.05%");
    // A page holds 25 entries, so 26 make two pages and the second tap on btn_next stays on the
    // last. Entry 25 has chance 125, shown as 1.25%, and the place after it is empty.
    for (int i = 0; i < 2; ++i) Tap(Named("btn_next"));
    EXPECT_EQ(Text("text_page") + " " + Text("percent_1") + Text("percent_2"), "2/2 1.25%");
    List(200, 0);
    EXPECT_EQ(Text("Status"), "Drop bulunamadı.");
}

TEST_F(DropSearchTest, TheStoredListIsSentUnopenedThenEditedSavedAndReset) {
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xE5), u8(0), u16(2), u32(12), u32(5))));
    window->OpenForTarget(200, "Kurt");
    List(200, 3);
    rig.Sent();
    // The stored list is 12, 5. Tapping gold adds nothing, Sword + 1 is added once despite two
    // taps, and base1 removes 12. The second save sends nothing because nothing has changed.
    for (const char* name : {"bArea1", "bArea2", "bArea2", "base1", "btn_save", "btn_save", "btn_reset"})
        Tap(Named(name));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xE5), u8(0), u16(2), u32(5), Sword + 1),
                                        Packet(Varlock, u8(0xE5), u8(1))));
    // The reset has only been requested, so the saved list remains until the server's answer
    // below.
    EXPECT_EQ(Settings::GetText("ZO.DropBlock.Selvora"), "5,121101001");
    rig.Receive(Varlock, u8(0xE5), u8(1));
    EXPECT_EQ(Settings::GetText("ZO.DropBlock.Selvora", "none"), "");
    EXPECT_EQ(Text("Status"), "Blok listesi temizlendi.");
}

TEST_F(DropSearchTest, GroupsOfTheLayoutAddNoPicturesAndNoButtonsWithoutATask) {
    using enum ZoUif::NodeType;
    const Files::TemporaryFolder content;
    ZoUif::Node group{.id = "base_other", .rect = {0, 0, 400, 300}};
    // All three children fill the same area as their group, but only btn_save may be created.
    for (auto [type, id] : {std::pair(Image, "img_cover"), {Button, "btn_other"}, {Button, "btn_save"}})
        group.children.push_back({.type = type, .id = id, .rect = {0, 0, 400, 300}});
    Files::Replace(content.Path() / "UI/ZO/re_search_monster_drop.bytes",
                   AsText(ZoUif::Write({.rect = {0, 0, 400, 300}, .children = {group}})));
    AssetStore::Mount(content.Path());
    window->OpenForTarget(200, "Kurt");
    EXPECT_TRUE(Seen("btn_save"));
    EXPECT_FALSE(Seen("img_cover") || Seen("btn_other"));
}

TEST_F(DropSearchTest, ItemsLieOnPicturesAndChancesOnItemsInWhateverOrderTheLayoutHasThem) {
    // Reversing the children shows that the stacking does not come from the file: a lower sibling
    // index lies beneath a higher one.
    const TheirLayouts theirs({"UI/ZO/re_search_monster_drop"},
                              [](ZoUif::Node& layout) { std::ranges::reverse(layout.children); });
    window->OpenForTarget(200, "Kurt");
    EXPECT_LT(Named("Image").SiblingIndex(), Named("bArea1").SiblingIndex());
    EXPECT_LT(Named("bArea1").SiblingIndex(), Named("percent_1").SiblingIndex());
}

TEST_F(DropSearchTest, RewardsOfARaceHaveNoChancesAndBlockNothing) {
    window->OpenCollectionRewards({{Potion, 70}});
    rig.Sent();
    for (const char* name : {"bArea1", "btn_save", "btn_reset"}) Tap(Named(name));
    // The chance is a dash, and the tap on bArea1 merely writes the item's name into the status.
    EXPECT_EQ(Text("percent_1") + Text("Status"), "—Can İksiri");
    EXPECT_THAT(rig.Sent(), IsEmpty());
}

}  // namespace ZoMobile
