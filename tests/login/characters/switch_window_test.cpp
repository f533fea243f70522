/*
 * Tests the window for changing the character during a game. A character list is built as bytes
 * and parsed by the session's entry, then the window makes its cards from what the entry holds, so
 * the list must be parsed before the window opens.
 */
#include "core/game_session.h"
#include "login/characters/character_switch_window.h"
#include "session/entry/account.h"
#include "session/entry/entry.h"
#include "tests/login/selection_rig.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

class SwitchWindow : public SelectionTest {
protected:
    // After two zero bytes an entry has the name, three numbers and 6 + 8 * 6 = 54 zero bytes.
    // With another length the parser would look for the next name in the wrong place.
    void Open(const std::vector<std::string>& names) {
        ZoByteBuffer list;
        WriteZeros(list, 2);
        for (const std::string& name : names) {
            list.Append(ZoByteBuffer::Of(LatinText{name}, u8(12), u16(201), u8(30)).View());
            WriteZeros(list, 6 + 8 * 6);
        }
        rig->Entry().ParseCharacterList(list);
        ZoCharacterSwitchWindow::Open(&*rig);
    }
    static void WriteZeros(ZoByteBuffer& out, std::size_t count) { out.Append(Bytes(count)); }
    // Also empty when there is no window, which is how a test sees that it was closed.
    static std::string Cards() {
        std::string names;
        if (SceneObject* window = World::Current().FindNamed("Window"))
            for (SceneObject* part : window->Children())
                if (part->Name() == "Name") names += part->Get<Label>()->Text() + " ";
        return names;
    }
    // Counts cards, not slots: slots without a name have no button. It returns right after the
    // click, which may close the window whose children the loop walks through.
    static void Select(int card) {
        int number = 0;
        for (SceneObject* part : Named("Window").Children())
            if (part->Name() == "Select" && number++ == card) return part->Get<Button>()->Click();
    }
    SessionRig rig;
};

TEST_F(SwitchWindow, HasACardForEachCharacter) {
    Open({"Selvora", "", "Marisk", " "});
    EXPECT_EQ(Cards(), "Selvora Marisk ");
    EXPECT_EQ(Named("Window").Get<UiRect>()->Width(), 532);
    ZoCharacterSwitchWindow::Open(&*rig);  // stays as it is
    EXPECT_EQ(World::Current().FindAll<ZoCharacterSwitchWindow>().size(), 1u);
}

// Another character needs a new login, which cannot begin now, so the window stays and says so.
// The current one needs none and closes it.
TEST_F(SwitchWindow, ChoosingTheCurrentOneOnlyCloses) {
    GameSession::Current().CharacterName = "Marisk";
    Open({"Selvora", "Marisk", "", ""});
    rig->Account().Login("192.0.2.1", 1, "", "");  // nobody could log in again now
    Select(0);
    EXPECT_EQ(TextOf("Status"), "Karakter değiştirilemedi.");
    Select(1);
    EXPECT_EQ(Cards(), "");
}

}  // namespace ZoMobile
