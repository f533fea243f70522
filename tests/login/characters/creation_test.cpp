/*
 * Tests the creation of a character twice: first the state that holds nation, race, class and
 * stats, then the screen that drives it through its buttons. A choice flows from nation to race to
 * class, and a choice on a higher level brings a fitting default on the lower ones. Starting stats
 * come from a table among the assets, so some tests replace or remove that table. The screen
 * reports through two callbacks, one for leaving and one for the finished character.
 */
#include "catalogs/new_character_set.h"
#include "login/characters/character_create_view.h"
#include "login/characters/creation_state.h"
#include "tests/folders.h"
#include "tests/login/selection_rig.h"

namespace ZoMobile {

using testing::ElementsAre;

class Creation : public SelectionTest {
protected:
    ZoCharacterCreationState state;
};

// A refused choice leaves the last valid one standing. Race 3 brings class 103, so the wish for
// 104 fails and 103 stays. Race 11 does not belong to account 1, so the class is still 101 from
// Open.
TEST_F(Creation, FollowsNationRaceAndClass) {
    struct Case {
        std::uint8_t account, race;
        std::uint16_t wanted;
        bool allowed;
        std::uint16_t classId;
    };
    const Case cases[] = {
        {1, 1, 102, false, 101},  {1, 2, 104, true, 104},   {1, 3, 104, false, 103}, {1, 4, 103, true, 103},
        {1, 11, 201, false, 101}, {2, 11, 202, false, 201}, {2, 13, 203, true, 203}, {2, 12, 101, false, 201},
    };
    for (const Case& c : cases) {
        state.Open(c.account);
        state.SelectRace(c.race);
        EXPECT_EQ(state.SelectClass(c.wanted), c.allowed) << int(c.race) << "/" << c.wanted;
        EXPECT_EQ(state.ClassId(), c.classId) << int(c.race) << "/" << c.wanted;
    }
}

// Before the lock SetNation may choose freely. LockNation(2) moves the state from class 101 to
// race 12 of the other nation, and from then on SetNation(1) is refused.
TEST_F(Creation, AnAccountKeepsItsNation) {
    state.Open(7);  // none yet
    EXPECT_EQ(state.Race(), 12);
    EXPECT_TRUE(state.SetNation(1));
    EXPECT_EQ(state.ClassId(), 101);
    state.LockNation(2);
    EXPECT_EQ(state.Race(), 12);
    EXPECT_FALSE(state.SetNation(1));
    EXPECT_EQ(state.Nation(), 2);
}

TEST_F(Creation, PointsAreSpentOneByOneAndCanBeTakenBack) {
    state.Open(2);
    const auto start = state.Stats();
    // Three refusals: going below the starting value, a step larger than one, and an index past
    // the five stats 0 to 4.
    EXPECT_FALSE(state.Adjust(0, -1));
    EXPECT_FALSE(state.Adjust(0, 2));
    EXPECT_FALSE(state.Adjust(5, 1));
    for (int i = 0; i < 10; ++i) EXPECT_TRUE(state.Adjust(1, 1));
    EXPECT_FALSE(state.Adjust(1, 1));
    EXPECT_TRUE(state.Complete());
    EXPECT_TRUE(state.Adjust(1, -1));
    EXPECT_FALSE(state.Complete());
    // Choosing a class, even the current one, drops the points spent so far and restores its
    // starting stats.
    state.SelectClass(201);
    EXPECT_EQ(state.Stats(), start);
}

TEST_F(Creation, EveryPairHasStartingStatsThatTheServerTakes) {
    for (int race = 0; race < 20; ++race)
        for (std::uint16_t classId = 100; classId < 210; ++classId) {
            if (!ZoCharacterCreationState::IsValidPair(std::uint8_t(race), classId)) continue;
            // The account must match the race, or SelectRace would refuse it and the loop would
            // test another pair under this one's name.
            state.Open(race < 10 ? 1 : 2);
            state.SelectRace(std::uint8_t(race));
            state.SelectClass(classId);
            // The loop ends when Adjust refuses, which is when the bonus is used up.
            while (state.Adjust(0, 1)) {
            }
            EXPECT_TRUE(state.Complete()) << race << "/" << classId;
            EXPECT_TRUE(ZoNewCharSet::EquipmentFor(classId)) << classId;
        }
}

// The ID is race * 10000 + class, so 120202 answers TryGet(12, 202). A row with too few fields or
// a value of 300 is skipped, while quotes, spaces and an extra field do no harm. Of the two rows
// for 120204 the later one counts, which gives STA 60.
TEST_F(Creation, BrokenRowsOfTheTableAreSkipped) {
    PutFile("ZoChrSelect/NewChrValue.csv",
            "\"1 - heading\",1,2,3,4,5,6,7\r\n"
            "ID,Name,STR,STA,DEX,INT,MAP,BONUS\r\n"
            "120201,short,1,2,3,4,5\r\n"
            " \"120202\" ,Rogue, 60,60,70,50,50,10,more\r\n"
            "120203,Mage,300,60,60,70,50,10\r\n"
            "120204,Priest,1,1,1,1,1,1\r\n"
            "120204,Priest,50,60,60,70,50,10\r\n");
    EXPECT_FALSE(ZoNewChrValue::TryGet(12, 201));
    EXPECT_FALSE(ZoNewChrValue::TryGet(12, 203));
    EXPECT_EQ(ZoNewChrValue::TryGet(12, 202)->Dex, 70);
    EXPECT_EQ(ZoNewChrValue::TryGet(12, 204)->Sta, 60);
}

// A failed load must not be remembered: the same state object throws without assets and works once
// they are mounted.
TEST_F(Creation, ATableThatComesLaterIsFound) {
    AssetStore::Reset();
    EXPECT_THROW(state.Open(1), DataError);
    AssetStore::Mount(Tests::Assets());
    state.Open(1);
    EXPECT_EQ(state.Remaining(), 10);
}

// ---- The screen

class CreationScreen : public SelectionTest {
protected:
    CreationScreen()
        : view([this] { ++left; }, [this](const NewCharacter& character) { sent = character; }) {}

    // Ten clicks spend the whole bonus of 10, so the form is complete afterwards.
    void Fill(const std::string& name) {
        Named("edit_name").Get<InputField>()->SetText(name);
        for (int i = 0; i < 10; ++i) Click("btn_dex_right");
    }

    // These stand before the view because its callbacks write to them: they are built before it
    // and destroyed after it.
    int left = 0;
    std::optional<NewCharacter> sent;
    ZoCharacterCreateView view;
};

TEST_F(CreationScreen, AnAccountWithoutNationChoosesOneFirst) {
    view.Show(0);
    EXPECT_TRUE(Seen("nation_aurenth"));
    Click("btn_aurenth_next");
    EXPECT_TRUE(Seen("nation_dorvak"));
    Click("btn_dorvak_selection");
    EXPECT_TRUE(Seen("btn_race_dorvak_at"));
    EXPECT_FALSE(Seen("btn_race_aurenth_rm"));
    Click("btn_race_dorvak_tu");
    EXPECT_TRUE(Seen("btn_class_rogue") && Seen("btn_class_priest"));
    EXPECT_FALSE(Seen("btn_class_warrior") || Seen("btn_class_mage"));

    // Cancel goes back one level first, so the callback for leaving has not run yet. It runs when
    // the nation page is closed.
    Click("btn_cancel");  // back to the nations
    EXPECT_TRUE(Seen("nation_dorvak"));
    EXPECT_EQ(left, 0);
    Click("btn_dorvak_close");
    EXPECT_EQ(left, 1);
    EXPECT_FALSE(Seen("nation_dorvak"));
}

// The name is checked before the points, so the first click complains about the name although both
// are missing. The spaces around it are cut before it is sent. Sending locks the controls until an
// error status releases them.
TEST_F(CreationScreen, SaysWhatIsMissingThenWaitsForTheServer) {
    view.Show(1);
    Click("btn_create");
    EXPECT_EQ(TextOf("CreateStatus"), "Karakter adı gerekli.");
    Named("edit_name").Get<InputField>()->SetText(" Gorthak ");
    Click("btn_create");
    EXPECT_EQ(TextOf("CreateStatus"), "10 bonus puanın tamamını dağıt.");
    EXPECT_FALSE(sent);

    Fill(" Gorthak ");
    EXPECT_EQ(TextOf("text_bonus"), "0");
    Click("btn_create");
    ASSERT_TRUE(sent);
    EXPECT_EQ(sent->name, "Gorthak");
    EXPECT_EQ(sent->characterClass, 101);
    EXPECT_TRUE(sent->Complete());
    EXPECT_FALSE(Usable("btn_cancel") || Usable("btn_class_warrior") || Usable("btn_dex_left"));

    view.SetStatus("Hata: Bu isim kullanımda");
    EXPECT_TRUE(Usable("btn_cancel"));
    Click("btn_cancel");
    EXPECT_EQ(left, 1);
}

TEST_F(CreationScreen, RacesAndClassesStandAtTheEdgesClearOfANotch) {
    // At 2 pixels per unit the notch of 60 pixels takes 30 units. The new size has to be announced
    // and a frame run before Show, so that the groups are placed by it.
    device.screenSize = {2800, 1536};  // 1400 units wide
    device.safeArea = {60, 0, 2740, 1536};
    device.OnScreenChanged();
    Frame();
    view.Show(1);
    EXPECT_NEAR(Named("Group_race").Get<UiRect>()->Position().x, -146, 0.5f);
    EXPECT_NEAR(Named("Group_class").Get<UiRect>()->Position().x, 954, 0.5f);
}

}  // namespace ZoMobile
