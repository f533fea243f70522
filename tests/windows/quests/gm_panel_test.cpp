/*
 * Works the GM panel as its user would and compares the packets it sends byte for byte. SetUp
 * opens the panel with two categories of one tab each: players, whose page has the key "k", and
 * events. Events and Page play the server's refreshes, which may arrive while something is being
 * typed or confirmed. Action builds the request expected from the player page, with token 0 on the
 * first press and the server's token after a "yes".
 */
#include "tests/windows/quests/quests_rig.h"
#include "windows/events/gm/gm_panel_window.h"

namespace ZoMobile {

struct GmPanelTest : QuestsTest {
    static constexpr u8 Players = 2;

    void SetUp() override {
        With<ZoGmPanelWindow>();
        // The state of the events is delivered before the panel is opened, and the categories
        // after it.
        Events(30);
        Click("GmPanelButton");
        Frames(2);
        rig.Receive(Varlock, Bytes{0x91, 3, 1, 2}, u8(1), GameText{"Oyuncu"}, u8(1), Players, GameText{"k"},
                    GameText{"Liste"}, u8(2), GameText{"Etkinlik"}, u8(1), u8(1), none, GameText{"Hepsi"});
        rig.Sent();
    }
    /// The upgrade event runs for that long, and four temples are closed.
    void Events(u16 minutes) {
        Bytes rows;
        auto add = [&](u8 id, bool open, u16 p0, u16 p1) {
            const Bytes row = Packet(0, id, open, p0, p1, u16(0), GameText{"Av"}).payload;
            rows.insert(rows.end(), row.begin(), row.end());
        };
        add(5, true, minutes, 10);
        // With the upgrade event this makes the five rows announced in the header below, enough
        // for a second page. Id 1 appears twice on purpose of the count.
        for (u8 id : {1, 2, 3, 1}) add(id, false, 5, 20);
        rig.Receive(Varlock, Bytes{0x91, 1, 5}, rows);
    }
    /// One row that takes a text.
    void Page(std::string key, std::string title) {
        rig.Receive(Varlock, Bytes{0x91, 4, Players}, GameText{std::move(key)}, none, u16(0), u16(1), u8(1),
                    GameText{"Korhen"}, u32(0), u8(0), GameText{std::move(title)}, none, u32(0), none, u8(3),
                    GameText{"Ver"}, u8(0), u8(1), none, GameText{"100"}, u8(0));
    }
    /// That row's, with what was typed.
    static WirePacket Action(std::string input, u32 token) {
        return Packet(Varlock, Bytes{0x91, 5, Players}, GameText{"k"}, GameText{"Korhen"}, u8(3),
                      GameText{std::move(input)}, token);
    }
    /// Of the first row.
    SceneObject& InRow(const std::string& name) { return *Named("area_region").FindBelow(name); }
    // Fields are numbered from 0 within the first row.
    InputField& Field(int number) {
        return *InRow("str_GraphValue_" + std::to_string(number)).GetBelow<InputField>();
    }
    const GameText none{""};
};

TEST_F(GmPanelTest, TheRunningUpgradeEventTakesNewValuesInsteadOfEnding) {
    Click("str_Category_1");
    Click("btn_Section_1");
    EXPECT_EQ(InRow("str_RewardTitle").Get<Label>()->Text(), "Sure 30 dk, upgrade +%10");
    rig.Sent();
    // With its values untouched, the button of a running event sends 0 and the old values, which
    // ends it. Once a field differs, the same button sends 1 with the new values.
    Click("gm_toggle");
    Field(0).SetText("45");
    Click("gm_toggle");
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, Bytes{0x91, 2, 5, 0}, u16(30), u16(10), u16(0)),
                                        Packet(Varlock, Bytes{0x91, 2, 5, 1}, u16(45), u16(10), u16(0))));
    Field(1).StartEditing();
    Field(1).SetText("20");
    // A refresh arrives in the middle of typing: the idle field follows the server to 31, while
    // the one being edited keeps its 20.
    Events(31);
    EXPECT_EQ(Field(0).Text() + " " + Field(1).Text(), "31 20") << "what is being typed stays";
}

TEST_F(GmPanelTest, EventsHavePagesOfThree) {
    Click("str_Category_1");
    // Five events make two pages of three; the clicks beyond the last page are ignored.
    for (int i = 0; i < 3; ++i) Click("btn_right");
    EXPECT_EQ(Text("str_page"), "2/2");
    // This section has no events to show, yet it counts as page 1 of 1, and the page number goes
    // back from 2.
    Click("btn_Section_2");
    EXPECT_EQ(Text("str_page"), "1/1");
    EXPECT_FALSE(Seen("gm_toggle"));
    Click("btn_Section_5");
    EXPECT_EQ(Text("gm_title"), "GM Paneli - Etkinlikler") << "the category's only tab is that screen";
}

TEST_F(GmPanelTest, AConfirmedActionIsRepeatedAsItWasPressed) {
    // The panel waits for the page with the key "k", so an answer with another key is dropped.
    Page("other", "Eski");
    EXPECT_FALSE(Seen("gm_toggle")) << "an answer to an earlier question";
    Page("k", "Gildra");
    Field(0).SetText("250");
    Click("gm_toggle");
    rig.Receive(Varlock, Bytes{0x91, 5, 2}, u32(77), GameText{"Emin misin?"});
    // A refresh comes while the question is open, and its row brings the input 100. The "yes" must
    // still repeat 250, as it was when the button was pressed.
    Page("k", "Gildra");
    Click("btn_yes");
    EXPECT_THAT(rig.Sent(), ElementsAre(Action("250", 0), Action("250", 77)));
}

TEST_F(GmPanelTest, EachQuestionIsAboutItsOwnActionAndADoubleTapIsOne) {
    rig.Receive(WizPing);
    Page("k", "Gildra");
    // The second 250 repeats an action that has no answer yet and is swallowed. 300 is a different
    // action and goes out.
    for (const char* amount : {"250", "250", "300"}) {
        Field(0).SetText(amount);
        Click("gm_toggle");
    }
    // The questions come in the order of the requests, so 77 goes with 250 and 78 with 300,
    // although 300 is what the field holds by then.
    for (u32 token : {77, 78}) {
        rig.Receive(Varlock, Bytes{0x91, 5, 2}, token, GameText{"Emin misin?"});
        Click("btn_yes");
    }
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Action("250", 0), Action("300", 0), Action("250", 77), Action("300", 78)));
}

}  // namespace ZoMobile
