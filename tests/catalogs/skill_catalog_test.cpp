/*
 * Checks the skill catalog, the combat rules derived from its rows and the link from consumable
 * items to skills. Tests either write tables as text, which the catalog reads at the first lookup,
 * or hand it finished skills through Use. The last test builds the full tables from their source
 * and runs the same lookups over them. Since the catalogs are static, the fixture empties them
 * before and after each test.
 */
#include "catalogs/skill_catalog.h"

#include <gmock/gmock.h>

#include "catalogs/combat_skill_rules.h"
#include "catalogs/items/consumable_catalog.h"
#include "content_for_tests.h"
#include "tests/folders.h"
#include "tools/tables/skill_source.h"

namespace ZoMobile {
namespace {

using namespace ZoCombatSkillRules;
using testing::ElementsAre;
using testing::IsEmpty;

class SkillCatalog : public testing::Test {
protected:
    // The content member is built before this body runs and destroyed after the destructor's, so
    // the catalogs are emptied while the test's content is in place.
    SkillCatalog() { Forget(); }
    ~SkillCatalog() override { Forget(); }
    static void Forget() {
        ZoSkillCatalog::Reset();
        ZoConsumableCatalog::Reset();
    }
    /// A row of the main table: some columns, 0 in all others.
    static std::string Row(std::uint32_t id, std::map<int, std::string> columns, int count = 37) {
        // The id is column 0, and count includes it: 37 gives the id and 36 more columns. The map
        // is taken by value because its operator[] is not const.
        std::string row = std::to_string(id);
        for (int i = 1; i < count; ++i) row += "\t" + (columns.contains(i) ? columns[i] : "0");
        return row + "\r\n";
    }
    void Write(const std::string& table, const std::string& rows) {
        content.Write("UI/ZO/" + table + ".txt", rows);
    }
    ContentForTests content;
};

TEST_F(SkillCatalog, RowsOfTheWrongShapeAreLeftOut) {
    // Asking for a loaded name does not load the table; if it did, the rows written next would
    // come too late.
    EXPECT_EQ(ZoSkillCatalog::LoadedName(101001), "");
    // Of two rows with one id the later wins. A wrong column count or an unreadable column 16
    // drops the row, while "much" in column 17 merely leaves 0 mana.
    Write("skill_main_current", Row(101001, {{2, "Old"}}) +
                                    Row(101001, {{2, "New"}, {16, "15"}, {17, "much"}}) +
                                    Row(101002, {}, 36) + Row(101003, {}, 38) + Row(101004, {{16, "x"}}) +
                                    Row(101005, {{3, ""}, {21, "-5"}}));
    const Skill* skill = ZoSkillCatalog::TryGet(101001);
    ASSERT_TRUE(skill);
    EXPECT_EQ(skill->Name, "New");
    // Column 16 holds 15 and comes out as category 5.
    EXPECT_EQ(skill->Category, 5);
    EXPECT_EQ(skill->Mana, 0);
    for (std::uint32_t id : {101002, 101003, 101004}) EXPECT_FALSE(ZoSkillCatalog::TryGet(id)) << id;
    // The row survives its empty column and its -5; the item is unsigned, so the negative number
    // must end as 0 and not wrap to a huge id.
    EXPECT_EQ(ZoSkillCatalog::TryGet(101005)->UseItem, 0u);
    EXPECT_EQ(ZoSkillCatalog::LoadedName(101001), "New");
}

TEST_F(SkillCatalog, KindsOfEffectAddTheirOwn) {
    Write("skill_main_current", Row(1, {{12, "8"}}) + Row(2, {}) + Row(3, {}));
    Write("skill_type1_current",
          "1\t300\t0\t42\t0\t0\n2\t300\t5\t12\t0\t200\n3\t300\t1\t42\t0\n9\t1\t1\t1\t1\t1\n");
    Write("skill_type2_current", "1\t0\t4\n");
    Write("skill_type3_current", "1\t-3\t1\t50\t0\t4\n2\t0\t1\t0\t0\t4\n");
    Write("skill_type4_current", "1\t60\t2\t2\n2\t60\t2\t6\n");
    Write("skill_source_fx_overrides", "1\t77\n2\t78\t1\n");
    // Both references are held across further lookups, so a lookup must not move skills that are
    // already loaded.
    const Skill &first = *ZoSkillCatalog::TryGet(1), &second = *ZoSkillCatalog::TryGet(2);
    EXPECT_EQ(first.ActionDelay, 300);
    EXPECT_THAT(first.ComboAnimations, ElementsAre(42));
    // Of 12, 0 and 200 just 12 is left as an animation.
    EXPECT_THAT(second.ComboAnimations, ElementsAre(12));
    // This skill's type1 row is one column short, so the skill stays but gets nothing from it.
    EXPECT_THAT(ZoSkillCatalog::TryGet(3)->ComboAnimations, IsEmpty());
    EXPECT_EQ(first.ProjectileCount, 1);
    EXPECT_EQ(first.Type3Duration, 0);
    // The larger radius wins: 4 from type3 against 2 from type4 here, and 6 from type4 against 4
    // from type3 for the second skill.
    EXPECT_EQ(first.AreaRadius, 4);
    EXPECT_EQ(second.AreaRadius, 6);
    EXPECT_EQ(first.TargetFx, 77);
    // An override with a third column is not taken.
    EXPECT_EQ(second.TargetFx, 0);
}

TEST_F(SkillCatalog, LevelsAndPointsUnlock) {
    ZoSkillCatalog::Use({{.Id = 101705, .Category = 7, .Required = 10},
                         {.Id = 101001, .Required = 5},
                         {.Id = 101300, .Category = 3},
                         {.Id = 102001}});
    // Points are indexed by category, so category 7 has 9, one short of the 10 that 101705
    // requires. Skill 101001 has no category and is measured against the level, where 5 meets 5.
    const std::uint8_t points[] = {0, 0, 0, 0, 0, 0, 0, 9};
    auto skills = ZoSkillCatalog::For(101, 5, points);
    ASSERT_EQ(skills.size(), 2u);
    // The result has an order of its own: 101001 comes first although it was given second.
    EXPECT_EQ(skills[0].Id, 101001u);
    EXPECT_TRUE(skills[0].Unlocked);
    EXPECT_FALSE(skills[1].Unlocked);
    // Unlocked is set on the returned copies. The stored skill serves every caller and must not
    // keep one character's state.
    EXPECT_FALSE(ZoSkillCatalog::TryGet(101001)->Unlocked);
}

TEST_F(SkillCatalog, PicturesAreLookedForFromTheNearestPlaceOn) {
    Write("skill_icon_sources", "101505\tskillicon_own\n102505\tskillicon_../secret\n102505\tother\n");
    ZoSkillCatalog::Use(
        {{.Id = 101505, .Name = "Cut"}, {.Id = 102505, .Name = "cut"}, {.Id = 102605, .Name = "Stab"}});
    // The order is the row in the sources table, the skill's own picture, the one of its class's
    // basic skills, that of a skill with the same name in any case, and the placeholder. For
    // 101505 the own picture is 05_1015: the last two digits, then the first four.
    EXPECT_THAT(ZoSkillCatalog::IconPaths(*ZoSkillCatalog::TryGet(101505)),
                ElementsAre("ZoSkillIcons/skillicon_own", "ZoSkillIcons/skillicon_05_1015",
                            "ZoSkillIcons/skillicon_05_1010", "ZoSkillIcons/skillicon_05_1025",
                            "ZoSkillIcons/skillicon_noimage"));
    // Neither source row is used for this skill, one for the path in its name and one for the
    // missing prefix, so its own picture leads.
    EXPECT_EQ(ZoSkillCatalog::IconPaths(*ZoSkillCatalog::TryGet(102505))[0],
              "ZoSkillIcons/skillicon_05_1025");
    // No source row and no namesake leave the own picture, the basic one and the placeholder.
    EXPECT_EQ(ZoSkillCatalog::IconPaths(*ZoSkillCatalog::TryGet(102605)).size(), 3u);
}

TEST_F(SkillCatalog, RulesFollowFromRows) {
    const Skill stomp{.PrimaryType = 1, .Moral = 10}, storm{.PrimaryType = 3, .Moral = 10, .AreaRadius = 5};
    const Vec3 caster(1, 0, 0), aimedAt(9, 0, 0);
    // Both skills have moral 10; the radius makes the difference. Without one the area lies around
    // the caster, with one it lies where the caster aims.
    EXPECT_EQ(AreaCenter(stomp, caster, aimedAt), caster);
    EXPECT_EQ(AreaCenter(storm, caster, aimedAt), aimedAt);
    EXPECT_FALSE(ZoSkillCatalog::UsesGroundPoint(stomp));
    EXPECT_TRUE(ZoSkillCatalog::UsesGroundPoint(storm));
    EXPECT_FALSE(IsSupport({.PrimaryType = 4, .Moral = 1}));
    EXPECT_TRUE(IsSupport({.SecondaryType = 3, .Moral = 4, .Type3Duration = 30}));
    // A type3 duration does not count for a skill whose type is 4.
    EXPECT_EQ(Duration({.PrimaryType = 4, .Type3Duration = 30}), 0);

    const Skill arrow{.Id = 102003, .UseItem = ArrowItem, .CastTime = 15, .PrimaryType = 2};
    Skill volley = arrow;
    volley.Id = 207515;
    // Cast times are tenths of a second, so 15 is 1.5 s. The arrow skill keeps that with the flag
    // set and takes 0.34 s without it; volley differs just in its id and stays at 0.34 s either
    // way.
    EXPECT_FLOAT_EQ(CastSeconds(arrow, false), 0.34f);
    EXPECT_FLOAT_EQ(CastSeconds(arrow, true), 1.5f);
    EXPECT_FLOAT_EQ(CastSeconds(volley, true), 0.34f);
    EXPECT_FLOAT_EQ(CastSeconds({.CastTime = 15, .PrimaryType = 3}, false), 1.5f);

    struct Case {
        std::uint32_t id;
        int castTime, ownClass;
        float seconds;
    };
    // The 7 passed in is what comes back when no shorter time applies. A cast of 3 s gives 0.6, a
    // fifth; a fifth of 1.1 s would be 0.22, yet 0.5 is the result. A cast of 0.9 s or a skill of
    // another class leaves the 7.
    for (const Case& c : {Case{109505, 30, 109, 0.6f}, Case{109505, 11, 109, 0.5f}, Case{109505, 9, 109, 7},
                          Case{109505, 30, 110, 7}, Case{209533, 30, 209, 7}, Case{212545, 30, 212, 7}})
        EXPECT_FLOAT_EQ(GenieCastSeconds({.Id = c.id, .CastTime = c.castTime}, 7, c.ownClass), c.seconds)
            << c.id << " " << c.castTime;
    EXPECT_EQ(RequiredBuff(206782), 206781u);
    EXPECT_TRUE(IsServerStaffSkill(210772));
    EXPECT_EQ(SecondsLabel(-5), "0 sn");
}

/// The tables that the client ships.
TEST_F(SkillCatalog, EveryClassHasItsSkillsAndPotionsWork) {
    // The tables go through the same tool that writes them from the source, so a change in its
    // output format shows up here too.
    auto source = Files::ReadText(Tests::SourceFolder() / "assets/UI/ZO/skill_main_current.skills.json");
    for (const auto& [path, table] : Tools::WriteSkillTables(ReadJson<Tools::SkillSources>(source.value())))
        content.Write(path, table);
    for (int nation : {100, 200})
        for (int code = 1; code <= 15; ++code) {
            // No points are given, so the first two skills of each class must be open through
            // level 60 alone.
            auto skills = ZoSkillCatalog::For(nation + code, 60, {});
            EXPECT_GE(skills.size(), 6u) << nation + code;
            EXPECT_TRUE(!skills.empty() && skills[0].Unlocked && skills[1].Unlocked) << nation + code;
        }
    EXPECT_TRUE(IsBowSkill(*ZoSkillCatalog::TryGet(102003)));
    EXPECT_TRUE(IsFlyingMagic(*ZoSkillCatalog::TryGet(203505)));
    EXPECT_TRUE(ZoSkillCatalog::UsesGroundPoint(*ZoSkillCatalog::TryGet(103605)));
    EXPECT_EQ(ZoSkillCatalog::TryGet(104515)->Moral, OnFallenFriend);
    EXPECT_EQ(ZoSkillCatalog::TryGet(101705)->AreaRadius, 5);

    // True when the first skill exists and the second does not, which shows that it is not a copy
    // shared between two classes.
    const auto onlyOf = [](std::uint32_t id, std::uint32_t notOf) {
        return ZoSkillCatalog::TryGet(id) && !ZoSkillCatalog::TryGet(notOf);
    };
    EXPECT_TRUE(onlyOf(112815, 111815) && onlyOf(206782, 205782) && onlyOf(RequiredBuff(106782), 101781));
    for (const std::uint32_t id : {107705, 108705, 207705, 208705}) {
        const Skill* minor = ZoSkillCatalog::TryGet(id);
        ASSERT_TRUE(minor);
        EXPECT_TRUE(ZoSkillCatalog::IsRecovery(*minor, false) && minor->Moral == OnSelf) << id;
        EXPECT_EQ(minor->CastTime + minor->Cooldown, 0) << "it is sent ten times a second";
        EXPECT_THAT(minor->Name, testing::HasSubstr("Minor"));
    }

    const Skill* drink = ZoSkillCatalog::TryGetConsumable(389010000, false);
    ASSERT_TRUE(drink);
    EXPECT_TRUE(ZoSkillCatalog::IsRecoveryPotion(*drink));
    // The way back from the skill must lead to the same item, since using the skill has to know
    // what to consume.
    EXPECT_THAT(ZoConsumableCatalog::ItemsFor(drink->Id), ElementsAre(389010000));
    EXPECT_FALSE(ZoSkillCatalog::TryGetConsumable(389010000, true));
    EXPECT_FALSE(ZoSkillCatalog::TryGetConsumable(391010000, false));
}

}  // namespace
}  // namespace ZoMobile
