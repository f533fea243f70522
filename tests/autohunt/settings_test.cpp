/*
 * Checks how hunt settings are stored for each character, how stored skills are judged on loading,
 * and how the list of up to three monsters is edited. Values set on a GenieSettings reach the
 * shared Settings store through SaveLocal and come back through LoadLocal, with the character's
 * name as part of each key. Monster rows are compared as short texts such as "12-/2", which ListOf
 * turns into a list and Rows turns back.
 */
#include "tests/autohunt/hunt_rig.h"

namespace ZoMobile {
namespace {

using HuntSettings = HuntTest;

TEST_F(HuntSettings, AreKeptForEachCharacterUnderTheirKeys) {
    GenieSettings settings;
    // The name given here decides the keys that SaveLocal writes later, so it has to come before
    // the save.
    settings.LoadLocal("Selvora");
    *settings.Slot(35) = Bolt;
    *settings.Slot(GenieSlot::MpPotion) = ManaPotion;
    settings.actionRange = 25;
    settings.Switch(GenieSwitch::AutoAttack);
    settings.Switch("btn_return_home_off");
    settings.monsters.targetFilters[1] = {7, "Wolf", true};
    settings.SaveLocal();
    EXPECT_EQ(Settings::GetInt("ZoGenie.Selvora.Attack17"), int(Bolt));
    EXPECT_EQ(Settings::GetInt("ZoGenie.Selvora.Potion2"), int(ManaPotion));
    EXPECT_EQ(Settings::GetInt("ZoGenie.Selvora.btn_assist_off"), 1);
    EXPECT_EQ(Settings::GetText("ZoGenie.Selvora.TName1"), "Wolf");

    // Captures by reference, so each call reads what the latest LoadLocal left in the same object.
    auto seen = [&] {
        return std::tuple(settings.attackSkills[17], settings.actionRange,
                          settings.Flag(GenieSwitch::AutoAttack), settings.Flag(GenieSwitch::ReturnHome),
                          settings.monsters.targetFilters[1].ProtoId);
    };
    // A character with nothing stored gets the defaults, not what the one before left in memory.
    // It also clears the fields, so the Selvora check after it can only pass with values read back
    // from the store.
    settings.LoadLocal("Marisk");
    EXPECT_EQ(seen(), std::tuple(0u, 60, false, true, u16(0)));
    settings.LoadLocal("Selvora");
    EXPECT_EQ(seen(), std::tuple(Bolt, 25, true, false, u16(7)));
}

TEST_F(HuntSettings, ASkillThatIsGoneOrOfAnotherKindLeavesItsSlotUnlessTheTableIsMissing) {
    // Slots 0 to 3 read Attack0 to Attack3, 12 and 13 read Assist0 and Assist1, 40 and 41 read
    // Party0 and Party1. Shield is no attack, 999 is in no table, Heal is no assist skill and
    // Shield no party skill, so those slots come out as 0.
    const std::pair<const char*, int> stored[] = {{"Attack0", Shield}, {"Attack1", 999},   {"Attack2", -5},
                                                  {"Attack3", Bolt},   {"Assist0", Guard}, {"Assist1", Heal},
                                                  {"Party0", Heal},    {"Party1", Shield}, {"TargetRows", 7}};
    for (const auto& [key, value] : stored) Settings::SetInt(std::string("ZoGenie.Selvora.") + key, value);
    GenieSettings settings;
    auto slots = [&] {
        settings.LoadLocal("Selvora");
        std::vector<u32> ids;
        for (int slot : {0, 1, 2, 3, 12, 13, 40, 41}) ids.push_back(settings.CurrentSkill(slot));
        return ids;
    };
    EXPECT_THAT(slots(), ElementsAre(0, 0, 0, Bolt, Guard, 0, Heal, 0));
    // The stored 7 is cut to the three rows a list has.
    EXPECT_EQ(settings.monsters.targetRows, 3);
    // With an empty catalog nothing can be judged, so 999 and the misplaced skills stay; only -5,
    // which is no id at all, still gives 0. That they come back shows that the first load left the
    // stored values alone.
    ZoSkillCatalog::Use({});
    EXPECT_THAT(slots(), ElementsAre(Shield, 999, 0, Bolt, Guard, Heal, Heal, Shield));
}

TEST_F(HuntSettings, ANewClassHuntsWithItsOwnSkills) {
    constexpr u32 OwnBolt = 105001;
    Learn({Make(Bolt, 7, 5), Make(OwnBolt, 7, 5), Make(Shield, 1, 0, 60)});
    GenieSettings settings;
    *settings.Slot(GenieSlot::Attack) = Bolt;
    *settings.Slot(GenieSlot::Assist) = Shield;
    EXPECT_TRUE(settings.TakeClass(105));
    // The class is already taken, so the second call reports no change.
    EXPECT_FALSE(settings.TakeClass(105));
    EXPECT_EQ(settings.CurrentSkill(GenieSlot::Attack), OwnBolt);
    EXPECT_EQ(settings.CurrentSkill(GenieSlot::Assist), Shield) << "the new class has no such skill";
}

/// Rows by the digits of their kinds, "-" for one that is off, and how many are shown.
std::string Rows(const GenieMonsterList& list) {
    // One character per row, so kinds must lie between 0 and 9.
    std::string rows;
    for (const auto& row : list.targetFilters) rows += row.On ? char('0' + row.ProtoId) : '-';
    return rows + "/" + std::to_string(list.targetRows);
}

// Needs exactly the form "abc/n": the characters at 0 to 2 and at 4 are read without a check of
// the length.
GenieMonsterList ListOf(std::string_view rows) {
    GenieMonsterList list;
    for (std::size_t i = 0; i < 3; ++i)
        if (rows[i] != '-') list.targetFilters[i] = {u16(rows[i] - '0'), "Monster", true};
    list.targetRows = rows[4] - '0';
    return list;
}

TEST_F(HuntSettings, TheQuickBarEditsTheMonsterRows) {
    const NetworkTarget& wolf = Wolf(10, 5, 0);
    // The targeted wolf is of kind 7. A row is filled or added only when the one before it is
    // filled, and the button of a filled row empties it only if no filled row follows. Return
    // takes a row out, moves the later ones up and shows one row less than its own number, but at
    // least one: "123/3" becomes "23-/1" or "13-/2".
    const std::array<const char*, 3> cases[] = {
        {"---/1", "btn_TargetOneOn", "7--/1"},     {"---/2", "btn_TargetTwoOn", "---/2"},
        {"12-/2", "btn_TargetOneOn", "12-/2"},     {"12-/2", "btn_TargetTwoOn", "1--/2"},
        {"---/1", "btn_TargetOneAdd", "---/1"},    {"1--/1", "btn_TargetOneAdd", "1--/2"},
        {"12-/2", "btn_TargetTwoAdd", "12-/3"},    {"123/3", "btn_TargetOneReturn", "23-/1"},
        {"123/3", "btn_TargetTwoReturn", "13-/2"}, {"123/3", "btn_TargetSamOn", "12-/3"}};
    for (const auto& [before, button, after] : cases) {
        GenieMonsterList list = ListOf(before);
        // True means that the button was recognised, even where the rows stay as they were.
        EXPECT_TRUE(list.HandleTargetClick(button, &wolf));
        EXPECT_EQ(Rows(list), after) << before << " " << button;
    }
}

TEST_F(HuntSettings, TheMainWindowAddsAndDeletesMonsters) {
    const NetworkTarget& wolf = Wolf(10, 5, 0);
    GenieMonsterList list = ListOf("1--/1");
    EXPECT_EQ(list.AddTargetFilter(nullptr).status, "Önce bir canavar seç, sonra + bas");
    EXPECT_EQ(list.AddTargetFilter(&wolf).status, "Wolf listeye eklendi");
    EXPECT_EQ(list.AddTargetFilter(&wolf).status, "Bu canavar zaten listede");
    EXPECT_EQ(Rows(list), "17-/2");
    EXPECT_EQ(ListOf("123/3").AddTargetFilter(&wolf).status, "Liste dolu (en fazla 3 canavar)");
    // Wolf moves up from the second row, and the number of shown rows falls with it: "17-/2"
    // becomes "7--/1".
    EXPECT_TRUE(list.DeleteFilter(0));
    EXPECT_EQ(Rows(list), "7--/1");
    // Deleting a row that is already empty succeeds; only an index outside the list is refused.
    EXPECT_TRUE(list.DeleteFilter(2));
    EXPECT_FALSE(list.DeleteFilter(-1));
}

}  // namespace
}  // namespace ZoMobile
