/*
 * Writes tab-separated tables for NPC looks, names and pictures, then checks what the lazily
 * filled catalogs answer. Most of the expectations concern fallbacks: which column or table
 * answers when the first choice is empty or absent. The fixture resets all lazy tables, so no rows
 * leak into the next test.
 */
#include "catalogs/npc_tables.h"

#include <gmock/gmock.h>

#include "base/files.h"
#include "catalogs/lazy_table.h"
#include "engine/assets/asset_store.h"

namespace ZoMobile {
namespace {

using testing::ElementsAre;

class NpcTables : public testing::Test {
protected:
    void Write(const std::string& name, std::string_view rows) {
        Files::Replace(folder.Path() / name, rows);
        AssetStore::Mount(folder.Path());
    }
    ~NpcTables() override {
        LazyTables::ResetAll();
        AssetStore::Reset();
    }
    Files::TemporaryFolder folder;
};

TEST_F(NpcTables, LooksNameTheModelAndItsSkins) {
    Write("ZoNpcLooks.txt",
          "# comment\n"
          "7\tWolf\tjoint\\a.n3j\tanim\tchr\\Mob_Wolf.N3CHR\tskin1\t150\r\n"
          "8\tShort\tjoint\\Bear.n3j\t\t\t90\n"
          "9\ttoo\tfew\n"
          "10\tAll\tj\ta\tc\t1\t2\t3\t4\t5\t6\t7\t8\t9\t10\tglow\t17\t18\t19\t0\n");
    const NpcLooks& wolf = *ZoNpcLooksCatalog::Find(7);
    // The stem is the file name without folder and extension, in lower case.
    EXPECT_EQ(wolf.ModelStem, "mob_wolf");
    EXPECT_THAT(wolf.Parts, ElementsAre("skin1"));
    EXPECT_EQ(wolf.ScaleHint, 150);
    // The model column is empty here, so the stem comes from the joint file.
    EXPECT_EQ(ZoNpcLooksCatalog::ModelStemFor(8), "bear");
    EXPECT_EQ(ZoNpcLooksCatalog::Find(8)->ScaleHint, 90);
    EXPECT_EQ(ZoNpcLooksCatalog::Find(9), nullptr);
    // Ten parts fit between the model and the effect; the last column is the scale, and its 0
    // becomes 100.
    EXPECT_EQ(ZoNpcLooksCatalog::Find(10)->Parts.size(), 10u);
    EXPECT_EQ(ZoNpcLooksCatalog::Find(10)->FxPlug, "glow");
    EXPECT_EQ(ZoNpcLooksCatalog::Find(10)->ScaleHint, 100);
}

TEST_F(NpcTables, MonstersHaveNamesAndPicturesOfTheirOwn) {
    Write("ZoNpcNames.txt", "5\tSmith\n6\tCook\n");
    Write("ZoMobNames.txt", "5\tWolf\n");
    Write("ZoMonsterSs.txt", "1234\t5678\n4\t0\n#9\t9\n");
    Write("ZoNpcLooks.txt", "700\tKnown\tj\ta\tc\n");
    EXPECT_EQ(*ZoNpcNameTable::Find(5), "Smith");
    EXPECT_EQ(*ZoNpcNameTable::Find(5, true), "Wolf");
    // Monsters look in their own names first; 6 is missing there, so the common table answers.
    EXPECT_EQ(*ZoNpcNameTable::Find(6, true), "Cook");
    EXPECT_EQ(ZoNpcNameTable::Find(7), nullptr);
    EXPECT_TRUE(ZoNpcNameTable::IsReadable("Işık"));
    EXPECT_FALSE(ZoNpcNameTable::IsReadable("狼") || ZoNpcNameTable::IsReadable(""));

    EXPECT_EQ(ZoMonsterSsCatalog::ResolvePictureId(0, 1234), 5678);
    // A picture of 0 counts as none, and the id asked for comes back.
    EXPECT_EQ(ZoMonsterSsCatalog::ResolvePictureId(0, 4), 4);
    // 700 has looks and stands for itself; 701 has none, so the picture of 1234 is used.
    EXPECT_EQ(ZoMonsterSsCatalog::ResolvePictureId(700, 1234), 700);
    EXPECT_EQ(ZoMonsterSsCatalog::ResolvePictureId(701, 1234), 5678);
}

}  // namespace
}  // namespace ZoMobile
