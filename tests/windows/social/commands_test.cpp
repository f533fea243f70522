/*
 * Types slash commands and checks the answer told to the player, the packets sent, or the rows
 * shown in the list. A false result from Run means the line is not a command, and callers may then
 * say it as chat, as the macros do. Told() gives the latest answer and Sent() empties its log, so
 * cases run in order and can depend on the one before.
 */
#include "session/nearby/states.h"
#include "session/party/king.h"
#include "social_rig.h"
#include "ui/hud_parts.h"
#include "windows/social/commands/command_list.h"
#include "windows/social/commands/macro_list.h"

namespace ZoMobile {

using CommandsTest = SocialTest;

TEST_F(CommandsTest, LinesAnswer) {
    // The order matters for /save: the first use is answered normally, and the second falls within
    // the five minutes and is turned down.
    const std::pair<const char*, const char*> cases[] = {
        {"/TOWN", "Şehre dönüş… (HP ≥ yarı olmalı)"},
        {"/Party Ali Veli", "Parti daveti gönderildi: Ali"},
        {"/trade", "[Ticaret] : önce oyuncuyu seç, sonra /Trade"},
        {"/add_friend", "[Arkadaş ekle] : /Add_Friend karakter adı"},
        {"/quit_party", "Partide değilsin."},
        {"/RAIN 101", "/rain (1-100)"},
        {"/prize Ali 0", "/prize (karakter) (Gildra)"},
        {"/experiencepoint 20", "/ExperiencePoint 10, 30 ya da 50"},
        {"/save", "Oyun verisi sunucuda otomatik kaydediliyor."},
        {"/save", "Oyun verisi 5 dakikada bir kaydedilebilir."},
        {"/look OUT", "Bu komut kullanılamıyor."},
    };
    for (const auto& [line, answer] : cases) {
        EXPECT_TRUE(ZoCommandList::Run(line)) << line;
        EXPECT_EQ(Told(), answer);
    }
    // /look fails without its word, whereas "/look OUT" above is known and answered as unusable.
    for (const char* line : {"/", "/ town", "town", "/look", "/nosuch"})
        EXPECT_FALSE(ZoCommandList::Run(line)) << line;
}

TEST_F(CommandsTest, ThirtyTwoCannotBeUsed) {
    int unusable = 0;
    for (const auto& cat : SlashCommands::Cats())
        for (std::string_view label : cat.Cmds) {
            // Overwrites the last answer. Otherwise a command that tells nothing would be counted
            // again under the refusal of the one before it.
            ZoInformationBox::Write("-", 0);
            EXPECT_TRUE(ZoCommandList::Run(fmt::format("/{}", label))) << label;
            unusable += Told() == "Bu komut kullanılamıyor.";
        }
    EXPECT_EQ(unusable, 32);
}

TEST_F(CommandsTest, LinesBecomeRequests) {
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"/provoke2", [&] { rig->States().SendEmote(12); }},
        {"/clan_chat iki  söz", [&] { rig->Chat().SendChat(6, "iki  söz"); }},
        {"/snow 5", [&] { rig->King().RequestKingWeather(3, 5); }},
        {"/prize Ali 5 fazlası", [&] { rig->King().RequestKingPrize("Ali", 5); }},
        {"/droprate 2", [&] { rig->King().RequestKingGildraEvent(2); }},
    };
    for (const auto& [line, request] : cases) {
        // The direct call is made first and its packet taken as the model, so the wire format is
        // not repeated here. The two spaces in "iki  söz" must survive, while the word after the
        // prize is dropped.
        request();
        const auto expected = rig.Sent();
        ASSERT_EQ(expected.size(), 1u) << line;
        ZoCommandList::Run(line);
        EXPECT_EQ(rig.Sent(), expected) << line;
    }
}

TEST_F(CommandsTest, TheListScrollsAndAsksForWhatIsMissing) {
    HudParts::Current<ZoCommandList>()->Open();
    for (int i = 0; i < 14; ++i) Press("btn_down");
    EXPECT_EQ(Seen("Row0").GetBelow<Label>()->Text(), "Sit/Stand");
    PressText("Add Friend");
    Push({.kind = InputEvent::Kind::Text, .text = " Marisk "});
    Press("Tamam");
    EXPECT_EQ(Told(), "Marisk arkadaş listesine ekleniyor.");
    PressText("King");
    EXPECT_EQ(Seen("Row0").GetBelow<Label>()->Text(), "RoyalOrder");

    ZoChatWindow::RunCommand = ZoCommandList::Run;
    Line().SetText("/pm");
    Press("SendButton");
    EXPECT_TRUE(Field("Box").Editing()) << "a name that is typed now must not be said aloud";
    Line().SetText("/pm Marisk");
    Press("SendButton");
    EXPECT_FALSE(Line().Editing()) << "nor what is meant for Marisk";
    // The hook is static and would otherwise stay set for the tests that follow.
    ZoChatWindow::RunCommand = nullptr;
}

TEST_F(CommandsTest, MacrosAreStoredAndRunOrSaid) {
    // Cancel comes first: the empty edit0 in the second round proves that nothing was stored by
    // it.
    for (const char* button : {"btn_cancle", "btn_ok"}) {
        ZoCommandList::Run("/macro");
        EXPECT_EQ(Field("edit0").Text(), "");
        Field("edit0").SetText(" /quit_party ");
        Field("edit7").SetText("/nosuch");
        Press(button);
    }
    EXPECT_EQ(Settings::GetText("ZoMacro.0"), "/quit_party");
    // The first macro is a command and runs; the last is unknown and is said as ordinary chat.
    for (const char* macro : {"str0", "str7"}) {
        HudParts::Current<ZoMacroList>()->Toggle();
        Press(macro);
    }
    EXPECT_EQ(Told(), "Partide değilsin.");
    EXPECT_THAT(Sent(WizChat), ElementsAre(Packet(WizChat, u8(1), GameText{"/nosuch"})));
}

}  // namespace ZoMobile
