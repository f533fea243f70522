/*
 * Writes small item and weapon tables into a temporary folder, mounts it and asks the static
 * catalogs what they made of the rows. Good rows stand beside rows that do not fit, to pin that a
 * bad row costs its own entry and no other. The catalogs outlive a test, so the fixture resets
 * them and the asset store while the folder still exists.
 */
#include <gmock/gmock.h>

#include "base/files.h"
#include "base/log.h"
#include "catalogs/items/item_visuals.h"
#include "catalogs/items/weapon_types.h"
#include "engine/assets/asset_store.h"

namespace ZoMobile {
namespace {

class ItemTables : public testing::Test {
protected:
    void Write(const std::string& name, std::string_view rows) {
        Files::Replace(folder.Path() / name, rows);
        AssetStore::Mount(folder.Path());
    }
    ~ItemTables() override {
        ZoItemVisualDatabase::Reset();
        ZoWeaponTypeCatalog::Reset();
        AssetStore::Reset();
    }
    Files::TemporaryFolder folder;
};

// An empty string stands for an item without a visual, so one comparison checks presence, resource
// and fire.
std::string Shown(std::uint32_t item) {
    auto visual = ZoItemVisualDatabase::TryGet(item);
    return visual ? visual->ResourceStem() + " fire " + std::to_string(visual->Fire) : "";
}

TEST_F(ItemTables, ItemsShowTheirBaseOrTheirExtension) {
    // The capture starts before the table is written, so it sees the rejected row whether rows are
    // read on mounting or at the first lookup.
    Log::Capture log;
    Write("ZoItemVisualMap.csv",
          "# comment\r\n"
          "B, 100001000, 7, 16930200, 1\r\n"
          "E,7,3,26930200,9,0,0,0\n"
          "E,7,4,0,300,0,0,0\n"  // does not fit
          "B,100002000,7,0,1\n"
          "B,100003000,7,1,1,1\n"  // a field too many
          "B,508001000,8,3001100,5\n"
          "E,8,21,0,2,0,0,0,1,5\n");
    // 100001003 is base 100001000 with extension 3 of group 7. That extension brings its own
    // 26930200, which reads as 2_6930_20_0. The row for extension 4 is rejected, so 100001004
    // shows the base's 16930200 with fire 0.
    EXPECT_EQ(Shown(100001003), "2_6930_20_0 fire 9");
    EXPECT_EQ(Shown(100001004), "1_6930_20_0 fire 0");
    // This row is well formed, but its resource is 0, which counts as nothing to show.
    EXPECT_EQ(Shown(100002000), "");
    EXPECT_EQ(Shown(100003000), "");
    EXPECT_EQ(Shown(0), "");
    // Costumes without a row of their own look like the items that lie lower.
    EXPECT_EQ(Shown(808011021), "0_3001_10_0 fire 2");
    // Extension 21 of group 8 has resource 0 and keeps the base's 3001100, while fire and rarity
    // come from the extension's row.
    EXPECT_EQ(ZoItemVisualDatabase::TryGet(808011021)->Rarity, 1);
    EXPECT_FALSE(ZoItemVisualDatabase::TryGet(808011021)->IsWeapon());
    EXPECT_EQ(Shown(808016000), "");
    EXPECT_TRUE(log.Has("invalid catalog row: E,7,4,0,300,0,0,0"));
}

TEST_F(ItemTables, HandsDecideHowACharacterStands) {
    Write("ZoWeaponTypes.txt",
          "1000,sword\n2000,axe,,0,49\n3000,axe,,31,50\n4000,shield\n5000,bow\n6000,type140,,140\n"
          "7000,sword,,21,50\n8000,staff\n9000,javelin\n10000,polearm\nx,sword\n");
    // The last three digits do not matter: 1999 finds the row of 1000.
    EXPECT_EQ(ZoWeaponTypeCatalog::KindOf(1999), SwordKind);
    EXPECT_EQ(ZoWeaponTypeCatalog::TypeOf(6000), "dagger");
    EXPECT_TRUE(ZoWeaponTypeCatalog::IsJamadar(6000));
    EXPECT_EQ(ZoWeaponTypeCatalog::TypeOf(77000), "");

    struct Case {
        std::uint32_t right, left;
        std::string_view idle;
    };
    for (const Case& hands : std::initializer_list<Case>{{2000, 1000, "breath_dual0"},
                                                         {7000, 2000, "breath_dual1"},
                                                         {7000, 0, "breath_sword1"},
                                                         {6000, 0, "breath_Dagger"},
                                                         {0, 4000, "breath_Bash0"},
                                                         {0, 5000, "breath_Bow0"},
                                                         {8000, 4000, "breath"},
                                                         {0, 9000, "breath"},
                                                         {0, 3000, "breath_Axe1"},
                                                         {0, 10000, "breath_Polearm0"},
                                                         {0, 0, "breath"}}) {
        // Places 6 and 7 are the right and left hand.
        const std::uint32_t worn[8] = {0, 0, 0, 0, 0, 0, hands.right, hands.left};
        EXPECT_EQ(ZoWeaponTypeCatalog::IdleFor(worn, false), hands.idle) << hands.right << " " << hands.left;
    }
    const std::uint32_t heavy[8] = {0, 0, 0, 0, 0, 0, 7000, 2000};
    // The flag turns the ending 1 that these hands had above into 0.
    EXPECT_EQ(ZoWeaponTypeCatalog::IdleFor(heavy, true), "breath_dual0");
    // A list without the left hand's place gives the plain stance, although the right hand holds a
    // sword.
    EXPECT_EQ(ZoWeaponTypeCatalog::IdleFor(std::span(heavy, 7), false), "breath");
}

}  // namespace
}  // namespace ZoMobile
