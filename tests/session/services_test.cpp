// What the server does for an account on request: rebirth, renaming, the other nation, account security.
#include <gtest/gtest.h>

#include "base/settings.h"
#include "session/entry/entry.h"
#include "session/entry/security.h"
#include "session/items/items.h"
#include "session/self/names.h"
#include "session/self/rebirth.h"
#include "session/self/self.h"
#include "tests/session/self/character_test.h"

namespace ZoMobile {

using ServicesTest = CharacterTest;

TEST_F(ServicesTest, AStatResetReplacesTheStats) {
    Heard results(rig->Rebirth().OnStatResetResult);
    Heard vitals(rig->Self().OnSelfVitalsChanged);
    auto answer = ZoByteBuffer::Of(u8(3), u8(1), u32(40000), u16(300), u16(60), u16(61), u16(62), u16(63),
                                   u16(800), u16(40000), u16(90), u32(7000), i16(10));
    // The whole answer has 28 bytes, so this one lacks half of its last field. No stat may change
    // then, though the result is still reported, which is why it is heard twice at the end.
    rig.Receive(WizClassChange, answer.View().first(27));
    EXPECT_EQ(rig->Self().SelfInfo().HP, 1000);
    rig.Receive(WizClassChange, answer.View());
    const auto& stats = rig->Self().SelfInfo();
    // The answer says 300, which is 256 + 44, and the stat keeps one byte of it.
    EXPECT_EQ(stats.Strength, 44);  // the low byte
    EXPECT_EQ(stats.HP, 800);
    EXPECT_EQ(stats.MaxMP, 40000);
    EXPECT_EQ(stats.BonusPoints, 10);
    EXPECT_EQ(rig->Items().Inventory().Gold(), 40000u);
    EXPECT_EQ(rig->Items().Inventory().MaxWeight(), 7000u);
    // The old 1000 HP are cut to the new maximum of 800, while the 500 MP stay as they were. The
    // answer that was cut short raised no such event.
    EXPECT_THAT(vitals.Take(), ElementsAre("800 800 500 40000"));
    EXPECT_THAT(results.Take(), ElementsAre("1 40000", "1 40000"));
}

TEST_F(ServicesTest, ARebornCharacterComesBackOnANewConnection) {
    Heard results(rig->Rebirth().OnLevelRebirthResult);
    rig.Receive(WizClassChange, u8(7), u8(0));
    rig.Pump();
    EXPECT_EQ(rig->Stage(), SessionStage::InWorld);
    // Only a 1 ends the connection, and the change of stage shows after the next pump; the 0 above
    // was reported and left the character in the world.
    rig.Receive(WizClassChange, u8(7), u8(1));
    rig.Pump();
    EXPECT_EQ(rig->Stage(), SessionStage::Reconnecting);
    EXPECT_THAT(results.Take(), ElementsAre("0", "1"));
}

TEST_F(ServicesTest, ARebirthIsAskedForWithItsStats) {
    rig->Rebirth().RequestStatReset();
    rig->Rebirth().RequestLevelRebirthWindow();
    // The five stats travel as one byte each, so 255 is the highest that fits. The two requests
    // above go out under Varlock, not under the opcode of the rebirth itself.
    rig->Rebirth().SendLevelRebirth(60, 61, 62, 63, 255);
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(Varlock, u8(0xAD), u8(2)), Packet(Varlock, u8(0xE7)),
                            Packet(WizClassChange, u8(7), u8(60), u8(61), u8(62), u8(63), u8(255))));
}

TEST_F(ServicesTest, RenamingGoesByTheServersDialogs) {
    auto& names = rig->Names();
    Heard dialog(names.OnNameChangeDialog), clanDialog(names.OnClanNameChangeDialog);
    Heard result(names.OnNameChangeResult), clanResult(names.OnClanNameChangeResult);
    // Alone, the 1 opens the dialog; with another byte behind it, as in the next packet, it is the
    // result of a request.
    rig.Receive(WizNameChange, u8(1));
    rig.Receive(WizNameChange, u8(1), u8(0));
    rig.Receive(WizNameChange, u8(3), LatinText{"Marisk"});
    // It announces nine letters and brings none. The result must be told all the same, with an
    // empty name.
    rig.Receive(WizNameChange, u8(3), u16(9));  // a broken name
    rig.Receive(WizNameChange, u8(16), u8(1));
    rig.Receive(WizNameChange, u8(16), u8(16), LatinText{"Ostval"});
    rig.Receive(WizNameChange, u8(16), u8(16), u8(1));
    EXPECT_EQ(dialog.Take().size(), 1u);
    EXPECT_EQ(clanDialog.Take().size(), 1u);
    EXPECT_THAT(result.Take(), ElementsAre("1 ", "3 Marisk", "3 "));
    EXPECT_THAT(clanResult.Take(), ElementsAre("16 Ostval", "16 "));
    EXPECT_FALSE(names.RequestNameChange(""));
}

TEST_F(ServicesTest, OfTwoNamesTheOneThatIsAnsweredCounts) {
    for (const char* name : {"Marisk", "Tavenn"}) rig->Names().RequestNameChange(name);
    // Answers are matched to requests in the order of asking: this success belongs to Marisk, and
    // the refusal after it to Tavenn. Matching the latest request first would leave the wrong
    // name.
    rig.Receive(WizNameChange, u8(3));
    rig.Receive(WizNameChange, u8(1), u8(0));
    EXPECT_EQ(rig->Self().SelfInfo().Name, "Marisk");
}

TEST_F(ServicesTest, ANewNameTakesAlongWhatIsKeptForTheCharacter) {
    Settings::Reset();
    // The name stands in the middle of some keys and at the end of others, and the two Hub keys
    // have it in lower case. A new kind of key that holds the character's name belongs in this
    // list too.
    const std::pair<const char*, const char*> kept[] = {
        {"ZoMobile.Hotbar.v2.Selvora.0.3.skill", "ZoMobile.Hotbar.v2.Marisk.0.3.skill"},
        {"ZoMobile.SkillSlot.Selvora.3", "ZoMobile.SkillSlot.Marisk.3"},
        {"ZO.HotbarGrid.v1.Selvora", "ZO.HotbarGrid.v1.Marisk"},
        {"ZO.HotbarGrid.v2.Selvora", "ZO.HotbarGrid.v2.Marisk"},
        {"ZoMobile.Hotbar.Controls.v1.Selvora.BasicAttack.x",
         "ZoMobile.Hotbar.Controls.v1.Marisk.BasicAttack.x"},
        {"ZoGenie.Selvora.Attack0", "ZoGenie.Marisk.Attack0"},
        {"ZO.DropBlock.Selvora", "ZO.DropBlock.Marisk"},
        {"ZO.Hub.Block.selvora", "ZO.Hub.Block.marisk"},
        {"ZO.Hub.Mute.selvora", "ZO.Hub.Mute.marisk"},
        {"ZO.TempItems.Skip.Selvora", "ZO.TempItems.Skip.Marisk"},
        {"ZO.ChaoticBlock.Selvora", "ZO.ChaoticBlock.Marisk"}};
    for (const auto& [before, after] : kept) Settings::SetInt(before, 7);
    // It merely begins with the old name and belongs to another character, so the name has to
    // match as a whole between the dots.
    Settings::SetInt("ZoGenie.Selvoras.Attack0", 8);
    // Leftovers under the new name must go, or they would mix with the settings that move in.
    Settings::SetInt("ZoGenie.Marisk.Attack1", 9);  // of somebody who had that name once
    Heard result(rig->Names().OnNameChangeResult);
    rig->Names().RequestNameChange("Marisk");
    // No name comes with this success, so the one that was requested is used.
    rig.Receive(WizNameChange, u8(3));
    EXPECT_THAT(result.Take(), ElementsAre("3 Marisk")) << "the server need not tell it again";
    EXPECT_EQ(rig->Self().SelfInfo().Name, "Marisk");
    for (const auto& [before, after] : kept) {
        EXPECT_EQ(Settings::GetInt(after), 7) << after;
        EXPECT_FALSE(Settings::Has(before)) << before;
    }
    EXPECT_EQ(Settings::GetInt("ZoGenie.Selvoras.Attack0"), 8);
    EXPECT_FALSE(Settings::Has("ZoGenie.Marisk.Attack1"));

    // The answer was lost with the connection.
    rig->Names().RequestNameChange("Ildemar");
    // The server has taken the new name although its answer never came. Entering under the name
    // that was asked for is then enough to move the settings.
    self.Name = "Ildemar";
    Enter();
    EXPECT_EQ(rig->Entry().SelectedCharacterName(), "Ildemar");
    EXPECT_EQ(Settings::GetInt("ZoGenie.Ildemar.Attack0"), 7);
    // Settings outlive the session, so they are cleared here as well as at the start.
    Settings::Reset();
}

TEST_F(ServicesTest, ATransferListsWholeCharactersOnly) {
    std::vector<NamesFamily::NationTransferChar> characters;
    rig->Names().OnNationTransferOpen.Subscribe([&](const auto& list) { characters = list; });
    Heard results(rig->Names().OnNationTransferResult);
    auto one = ZoByteBuffer::Of(u16(1), LatinText{"Selvora"}, u8(11), u8(2), u16(201), u8(3), u32(4));
    // Three characters are announced, but the third breaks off after its name and is left out; the
    // two whole ones before it are kept.
    rig.Receive(WizNationTransfer, u8(2), u8(1), u8(3), one.View(), one.View(), u16(3), LatinText{"cut"},
                u32(0));
    // An assertion that stops the test, since the next line reads the second element.
    ASSERT_EQ(characters.size(), 2u);
    EXPECT_EQ(characters[1].NewClass, 201);
    characters.pop_back();
    EXPECT_TRUE(rig->Names().RequestNationTransfer(characters));
    // The request goes out with the count 1 after one character was removed, and leaves out the 2
    // and the new class 201 that the server had listed.
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizNationTransfer, u8(2), u8(1), u8(1), u16(1),
                                               LatinText{"Selvora"}, u8(11), u8(3), u32(4))));
    // The same two bytes that began the list now come without one and count as a result, 0 0. Of
    // the next two, the first passes its 9 on and the second does not.
    rig.Receive(WizNationTransfer, u8(2), u8(1));
    rig.Receive(WizNationTransfer, u8(2), u8(9));
    rig.Receive(WizNationTransfer, u8(1), u8(9));
    EXPECT_THAT(results.Take(), ElementsAre("0 0", "9 0", "1 1"));
}

TEST_F(ServicesTest, SealPasswordsAnswerAPrompt) {
    auto& security = rig->Security();
    Heard dialogs(security.OnAccountSecurityDialog);
    // The byte after 21 is passed on, the 5 after 22 is not, and 41 opens no dialog.
    rig.Receive(Varlock, u8(0xB6), u8(21), u8(3));
    rig.Receive(Varlock, u8(0xB6), u8(22), u8(5));
    rig.Receive(Varlock, u8(0xB6), u8(41));
    EXPECT_THAT(dialogs.Take(), ElementsAre("21 3", "22 0"));

    EXPECT_FALSE(security.SendSealPassword(24, "12345678"));
    // Seven digits are too few, and the eight characters of the next try include a letter. The
    // kind 20 itself is not sent; it goes out as 7.
    EXPECT_FALSE(security.SendSealPassword(20, "1234567"));
    EXPECT_FALSE(security.SendSealPassword(20, "1234567x"));
    EXPECT_TRUE(security.SendSealPassword(20, "12345678"));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(Varlock, u8(0xD1), u8(7), GameText{"12345678"})));
}

TEST_F(ServicesTest, ReportsHaveLimits) {
    auto send = [&](u8 category, std::size_t subject, std::size_t message) {
        return rig->Security().SendSupportReport(category, std::string(subject, 'a'),
                                                 std::string(message, 'b'));
    };
    EXPECT_TRUE(send(1, 25, 40));
    // All four must be refused, for a single one that is accepted makes the whole expression true.
    // Each breaks one limit: the category, 25 letters of subject, 40 of message, and a subject
    // that is empty.
    EXPECT_FALSE(send(2, 25, 40) || send(1, 26, 40) || send(1, 25, 41) || send(1, 0, 40));
}

}  // namespace ZoMobile
