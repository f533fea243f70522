/*
 * Checks what the item catalogues answer about names, levels, wearing and prices. Most tests build
 * a few rows in memory, have them written as a binary table and mount it, so the real reader is
 * part of what is tested. The catalogues are static and load their table when first asked, which
 * is why the fixture makes them forget everything around each test. The last test runs on the full
 * item source instead of made-up rows. Messages of the catalogues are captured in the log and
 * compared as well.
 */
#include <gmock/gmock.h>

#include "base/log.h"
#include "catalogs/items/equipment_names.h"
#include "catalogs/items/equipment_slots.h"
#include "catalogs/items/item_prices.h"
#include "catalogs/items/item_tooltip_catalog.h"
#include "catalogs/items/item_upgrades.h"
#include "catalogs/new_character_set.h"
#include "content_for_tests.h"
#include "tests/folders.h"
#include "tools/tables/item_source.h"

namespace ZoMobile {
namespace {

using Catalog = ZoItemTooltipCatalog;

class ItemCatalog : public testing::Test {
protected:
    ItemCatalog() { Forget(); }
    ~ItemCatalog() override { Forget(); }
    // The catalogues outlive a test, so whatever one test loaded, including the callback for the
    // player's name, would otherwise answer in the next.
    static void Forget() {
        Catalog::Reset();
        Catalog::SetSelfName(nullptr);
        EquipmentNameCatalog::Reset();
        ZoItemUpgradeCatalog::Reset();
        ZoItemPriceCatalog::Reset();
    }
    void Use(const Tools::ItemRows& rows) { Use(Tools::WriteItemTable(rows)); }
    void Use(const Bytes& table) { content.Write("ZoItemTooltipData.bytes", table); }
    ContentForTests content;
    Log::Capture log;
};

// The table number ties a base to its variants: a row made by Variant with the same number can
// apply to it.
ItemBasic Sword(std::uint32_t id, int table) {
    ItemBasic row;
    row.Id = id;
    row.ExtTable = static_cast<std::uint8_t>(table);
    row.Kind = 21;
    row.Slot = 1;
    row.Name = "Sword";
    return row;
}
// The id is matched with what an item id adds to its base, so 5007 finds variant 7 of base 5000.
// From 1000 on, a variant belongs to the one base it names, and 1023 is then found as 5023.
ItemExtension Variant(int table, int id, std::uint32_t base, const char* header, int attribute = 0) {
    ItemExtension row;
    row.Table = static_cast<std::uint8_t>(table);
    row.Id = static_cast<std::uint16_t>(id);
    row.Base = base;
    row.Header = header;
    row.Attribute = static_cast<std::uint8_t>(attribute);
    return row;
}

TEST_F(ItemCatalog, VariantsOfOneBaseWinOverThoseOfItsTable) {
    // Item 5023 could be variant 1023 or 23, and the one of its own base wins. Item 20023 may not
    // use 1023, which names base 5000, and takes 23 although that row names 5000 too. Item 5999
    // finds its base but no variant, as 1999 names base 0.
    Use({.basics = {Sword(5000, 7), Sword(20000, 7)},
         .extensions = {Variant(7, 1023, 5000, "Own"), Variant(7, 23, 5000, "Shared"),
                        Variant(7, 24, 5000, "First"), Variant(7, 1999, 0, "Nobody's")}});
    auto header = [](std::uint32_t item) {
        auto found = Catalog::Find(item);
        return found.extension ? found.extension->Header : found ? "none" : "unknown";
    };
    EXPECT_EQ(header(5023), "Own");
    EXPECT_EQ(header(5024), "First");
    EXPECT_EQ(header(20023), "Shared");
    EXPECT_EQ(header(27023), "Shared");  // a base for ten thousand ids
    EXPECT_EQ(header(5999), "none");
    // Base 5000 does not reach this far, unlike base 20000, which still answers for 27023.
    EXPECT_EQ(header(6023), "unknown");
    EXPECT_EQ(Catalog::DisplayName(5023), "Own");
    // The header of this variant is not shown: the name comes from the base and the level from the
    // id.
    EXPECT_EQ(Catalog::DisplayName(20023), "Sword (+3)");
    EXPECT_TRUE(log.Has("ZO item tooltip: 2 temel, 2 eklenti, 0 set"));
}

TEST_F(ItemCatalog, ABrokenTableIsNoTable) {
    const Bytes good =
        Tools::WriteItemTable({.basics = {Sword(5000, 7)}, .sets = {{.Id = 1, .Name = "Set"}}});
    auto changed = [&](std::size_t at, std::uint8_t value) {
        Bytes bytes = good;
        bytes[at] = value;
        return bytes;
    };
    Bytes longer = good, cutInName = good, cutInValue = good;
    longer.push_back(0);
    cutInName.pop_back();
    // The name of the set ends the table, so losing six bytes cuts into the values before it,
    // while losing one byte only shortens the name.
    cutInValue.resize(good.size() - 6);
    struct Case {
        Bytes table;
        const char* message;
    };
    for (const Case& broken :
         {Case{changed(0, 'X'), "ZO tooltip veri sürümü"}, Case{changed(4, 4), "ZO tooltip veri sürümü"},
          Case{changed(9, 0xFF), "ZO tooltip veri sayısı"}, Case{changed(6, 200), "does not fit"},
          Case{longer, "ZO tooltip veri sonu"}, Case{cutInValue, "left"}}) {
        ContentForTests own;
        own.Write("ZoItemTooltipData.bytes", broken.table);
        // Without this the catalogue would keep its answer from the previous case and not read the
        // new table.
        Forget();
        EXPECT_FALSE(Catalog::Find(5000)) << broken.message;
        EXPECT_TRUE(log.Has(broken.message)) << broken.message;
    }
    Forget();
    // The store was reset when the last case's folder went, so this also mounts the fixture's own
    // folder.
    Use(cutInName);
    EXPECT_EQ(Catalog::FindSet(1)->Name, "Se");
}

TEST_F(ItemCatalog, WhatTheTableLacksHasAnAnswer) {
    std::string reason;
    // Id 0 means no item and gets a dash, while an id that is merely unknown is shown with its
    // number.
    EXPECT_EQ(Catalog::DisplayName(0), "-");
    EXPECT_EQ(Catalog::DisplayName(77), "#77");
    EXPECT_EQ(Catalog::ItemTypeOf(77), 0);
    EXPECT_FALSE(Catalog::CanEquip(77, 6, {}, reason));
    EXPECT_EQ(reason, "Eşyanın ekipman verisi bulunamadı");
    EXPECT_FALSE(Catalog::TryGetAttackTiming(77));
    EXPECT_EQ(Catalog::Diag(77), "77 Item_Org YOK (temel 0)");
    EXPECT_TRUE(log.Has("ZO item tooltip: tablo kaynağı yok"));
}

TEST_F(ItemCatalog, NamesKnowTheirLevelAndTheirOwner) {
    ItemBasic medal = Sword(8000, 0);
    medal.Kind = 95;
    medal.Name = "<selfname>'s medal";
    // Each variant covers one way to a name: an empty header leaves the base's name, attribute 4
    // puts the header in its place before the level is added, and a header that already ends in a
    // level is shown as it is.
    Use({.basics = {Sword(5000, 7), medal},
         .extensions = {Variant(7, 7, 0, ""), Variant(7, 1008, 5000, "칼"), Variant(7, 9, 0, "King", 4),
                        Variant(7, 10, 0, "", 5), Variant(7, 1011, 5000, "Old (+9)")}});
    Catalog::SetSelfName([] { return "Selvora"; });
    EXPECT_EQ(Catalog::DisplayName(8000), "Selvora's medal");
    EXPECT_EQ(Catalog::DisplayName(5007), "Sword (+7)");
    EXPECT_EQ(Catalog::DisplayName(5008), "Sword");  // never translated, and known to have no level
    EXPECT_EQ(Catalog::DisplayName(5009), "King (+9)");
    EXPECT_EQ(Catalog::DisplayName(5010), "Sword (+10)");
    EXPECT_EQ(Catalog::DisplayName(5011), "Old (+9)");

    struct Case {
        // with3 is the name expected from AddPlus for item 5007, so the level it carries is 7.
        const char *name, *with3;
        int plus;
    };
    // A level at the end is replaced by the item's, even 31, which is too high to be read as one.
    // A level inside the name is read but the name stays as it is, and an empty name gets no
    // level.
    for (const Case& c : {Case{"Axe", "Axe (+7)", 0}, Case{"Axe (+3)", "Axe (+7)", 3},
                          Case{"Axe +5", "Axe (+7)", 5}, Case{"Axe (+31)", "Axe (+7)", 0},
                          Case{"Axe (+7) of fire", "Axe (+7) of fire", 7}, Case{"", "", 0}}) {
        EXPECT_EQ(ZoItemUpgradeCatalog::PlusFromName(c.name), c.plus) << c.name;
        EXPECT_EQ(ZoItemUpgradeCatalog::AddPlus(c.name, 5007), c.with3) << c.name;
    }
    // Item 77 is in no table, so the level already in the name is kept and only its spelling
    // changes.
    EXPECT_EQ(ZoItemUpgradeCatalog::AddPlus("Axe +3", 77), "Axe (+3)");
}

TEST_F(ItemCatalog, WearingAsksForPlaceClassLevelAndStats) {
    ItemBasic armor = Sword(5000, 7);
    armor.Slot = 5;
    armor.RequiredClass = 1;
    armor.RequiredLevel = 20;
    armor.HighestLevel = 60;
    armor.RequiredStats = {70};
    // A variant adds to what its base asks for: level 20 + 10 = 30 and strength 70 + 5 = 75.
    ItemExtension heavier = Variant(7, 1, 0, "");
    heavier.Need[0] = 10;
    heavier.Need[3] = 5;
    Use({.basics = {armor}, .extensions = {heavier}});
    const ItemWearer warrior{.ClassId = 205, .Level = 25, .Strength = 72};
    auto refusal = [](std::uint32_t item, int slot, ItemWearer wearer) {
        std::string reason;
        return Catalog::CanEquip(item, slot, wearer, reason) ? "" : reason;
    };
    EXPECT_EQ(refusal(5000, 4, warrior), "");
    EXPECT_EQ(refusal(5000, 6, warrior), "Bu eşya bu yuvaya takılamaz");
    EXPECT_EQ(refusal(5000, 4, {.ClassId = 202, .Level = 25, .Strength = 72}), "Eşya sınıfına uygun değil");
    // The warrior lacks both level 30 and strength 75, and the level is reported because it is
    // checked first.
    EXPECT_EQ(refusal(5001, 4, warrior), "Eşyanın seviye şartı sağlanmıyor");
    EXPECT_EQ(refusal(5000, 4, {.ClassId = 101, .Level = 61, .Strength = 72}),
              "Eşyanın seviye şartı sağlanmıyor");
    // Level 30 is just enough here, which leaves strength 72 against 75 as the reason.
    EXPECT_EQ(refusal(5001, 4, {.ClassId = 101, .Level = 30, .Strength = 72}),
              "Eşyanın stat şartı sağlanmıyor");
}

TEST_F(ItemCatalog, ClassesWearWhatTheyCameFrom) {
    struct Case {
        int requirement, classId;
        bool matches, fits;
    };
    // The two checks are separate and may disagree: class 214 meets requirement 1 only in the
    // first, class 1 meets requirement 20 only in the second. The relation runs one way, as class
    // 5 meets requirement 1 but class 1 does not meet 5.
    for (const Case& c : {Case{1, 5, true, true}, Case{5, 1, false, false}, Case{1, 214, true, false},
                          Case{13, 1, false, false}, Case{8, 108, true, true}, Case{20, 1, false, true},
                          Case{0, 3, true, true}}) {
        EXPECT_EQ(EquipmentSlotResolver::MatchesRequiredClass(c.requirement, c.classId), c.matches)
            << c.requirement << " " << c.classId;
        EXPECT_EQ(Catalog::ClassFits(c.requirement, Catalog::ClassGroupOf(c.classId)), c.fits)
            << c.requirement << " " << c.classId;
    }
}

TEST_F(ItemCatalog, PricesFollowVariants) {
    content.Write("UI/ZO/item_price.bytes", ByteWriter()
                                                .Append(AsBytes("ZOIP"))
                                                .Put(std::uint16_t{1})
                                                .Put(4)
                                                .Put(8000)
                                                .Put(2'000'000'000)
                                                .Put(std::uint16_t{0x0700})
                                                .Put(5000)
                                                .Put(600)
                                                .Put(std::uint16_t{0x0700})
                                                .Put(5002)
                                                .Put(5)
                                                .Put(std::uint16_t{0})
                                                .Put(6000)
                                                .Put(0)
                                                .Put(std::uint16_t{1})
                                                .Put(2)
                                                .Put(7001)
                                                .Put(std::uint8_t{3})
                                                .Put(7003)
                                                .Put(std::uint8_t{0})
                                                .Data());
    // The 3 stored with 7001 multiplies the base price: 600 * 3 = 1800. The 0 stored with 7003
    // leaves the price of 5003 at 600.
    EXPECT_EQ(ZoItemPriceCatalog::TryBuyPrice(5001), 1800u);
    EXPECT_EQ(ZoItemPriceCatalog::TryBuyPrice(5003), 600u);
    // Selling brings a sixth of the price, or a quarter with the flag set: 600 / 6 = 100 and 600 /
    // 4 = 150.
    EXPECT_EQ(ZoItemPriceCatalog::TrySellPrice(5000, false), 100u);
    EXPECT_EQ(ZoItemPriceCatalog::TrySellPrice(5000, true), 150u);
    // 5 / 6 rounds down to 0, but a sale brings at least 1.
    EXPECT_EQ(ZoItemPriceCatalog::TrySellPrice(5002, false), 1u);
    EXPECT_EQ(ZoItemPriceCatalog::TryBuyPrice(6000), std::nullopt);
    EXPECT_EQ(ZoItemPriceCatalog::TrySellPrice(6000, false), 1u);
    // 2,000,000,000 * 3 does not fit 32 bits, so the buying price stops at the largest value.
    EXPECT_EQ(ZoItemPriceCatalog::TryBuyPrice(8001), UINT32_MAX);
    // The sixth is taken from the full 6,000,000,000, before any limit; from the limited price it
    // would be about 716 million.
    EXPECT_EQ(ZoItemPriceCatalog::TrySellPrice(8001, false), 1'000'000'000u);
    EXPECT_EQ(ZoItemPriceCatalog::TryBuyPrice(7000), std::nullopt);
}

/// The table that the client ships.
TEST_F(ItemCatalog, EverybodyCanWearWhatTheyStartWith) {
    auto source = Files::ReadText(Tests::SourceFolder() / "assets/ZoItemTooltipData.items.json");
    auto items = Tools::ReadItemSources(source.value());
    Use(Tools::RowsOf(items));
    for (const auto& [path, table] : Tools::WriteItemSideTables(items)) content.Write(path, table);

    // Goes by index with the equipment of a new character: worn[i] has to fit slots[i], and 0 in
    // worn means that nothing is worn there.
    constexpr int slots[] = {1, 4, 5, 10, 12, 13, 6, 8};
    for (std::uint16_t classId : {101, 202, 103, 204}) {
        const ItemWearer wearer{classId, 1, 50, 50, 50, 50, 50};
        const auto worn = ZoNewCharSet::EquipmentFor(classId).value();
        for (std::size_t i = 0; i < worn.size(); ++i) {
            if (!worn[i]) continue;
            std::string reason;
            EXPECT_TRUE(Catalog::CanEquip(worn[i], slots[i], wearer, reason)) << worn[i] << reason;
            EXPECT_GT(ZoItemUpgradeCatalog::PlusOf(worn[i]), 0) << worn[i];
        }
        // The piece at index 6 must also have an attack timing, with a range above 10.
        EXPECT_GT(Catalog::TryGetAttackTiming(worn[6])->Range, 10);
    }
    EXPECT_EQ(Catalog::DisplayName(149111071), "Doruk Palası (+1)");
    // The same count of 1 is shown for one item and left out for the other, so the label depends
    // on the item too.
    EXPECT_EQ(Catalog::CountLabel(389010000, 1), "1");
    EXPECT_EQ(Catalog::CountLabel(149111071, 1), "");
}

}  // namespace
}  // namespace ZoMobile
