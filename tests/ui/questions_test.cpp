/*
 * Checks the windows that ask the player something: a question with two answers, a confirmation
 * and a prompt for a number or a secret. The questions run both with the layouts and without any
 * content, where the same ids must still be there to tap. Answers add a word to one string, so it
 * shows which of them were called and in what order.
 */
#include "ui/widgets/questions.h"

#include "ui/widgets/count_prompt.h"
#include "ui_rig.h"

namespace ZoMobile {

/// With the layouts (true) and without any content.
class Questions : public UiTest, public testing::WithParamInterface<bool> {
protected:
    void SetUp() override {
        if (!GetParam()) AssetStore::Reset();
    }
    // Looks among active elements only, so a question that is closed but kept counts as gone.
    SceneObject* Seen(const char* id) { return canvas.Owner().FindBelow(id, Among::Active); }
    void TapOn(const char* id) {
        ASSERT_TRUE(Seen(id)) << id;
        Tap(*UiRect::Of(*Seen(id)));
    }
    std::function<void()> Says(std::string word) {
        return [this, word] { said += word; };
    }
    std::string said;
};

TEST_P(Questions, OnlyTheLastQuestionCanBeAnswered) {
    ZoRebirthWindow::Ask("Posta", "Silinsin mi?", "Evet", "Hayır", Says("a"));
    // The second question replaces the first, whose answer is lost. Escape closes the third
    // without its yes, and so "b" is all that is said.
    ZoRebirthWindow::Ask("Posta", "Gönderilsin mi?", "Evet", "Hayır", Says("b"));
    TapOn("btn_yes");
    ZoRebirthWindow::Ask("Posta", "Silinsin mi?", "Evet", "Hayır", Says("c"));
    Hit(Key::Escape);
    EXPECT_FALSE(Seen("btn_yes"));
    ZoRebirthWindow::Info("Bitti");
    TapOn("btn_ok");
    EXPECT_EQ(said, "b");
}

TEST_P(Questions, AConfirmationWaitsForItsAnswerWhichMayAskAgain) {
    // The answer opens the next question from within the tap, with a button of the same id in the
    // same window. A second tap on yes must not answer what the player has not read yet.
    ZoNpcMenusConfirm::Ask("Emin misin?",
                           [&] { ZoNpcMenusConfirm::Ask("Gerçekten?", Says("yes"), Says("no")); });
    TapOn("btn_yes");
    TapOn("btn_yes");
    EXPECT_EQ(said, "") << "two quick taps were meant for the first question";
    TapOn("btn_no");
    EXPECT_EQ(said, "no");
    EXPECT_FALSE(Seen("btn_no"));
}

INSTANTIATE_TEST_SUITE_P(, Questions, testing::Bool());

using CountPromptTest = UiTest;

TEST_F(CountPromptTest, StaysOpenUntilItsOwnerAgreesAndForgetsSecrets) {
    int confirmed = 0;
    ZoClientCountPrompt prompt(canvas, 1.5f, [&] { ++confirmed; });
    auto tap = [&](const char* id) { Tap(*UiRect::Of(*prompt.Root().Owner().FindBelow(id))); };
    EXPECT_EQ(prompt.Title().Style().size, 22);
    prompt.Ask("Adet", "-3");
    // Confirming only calls the owner, who has to read the number and close the prompt. For -3
    // there is no number, and the prompt stays.
    tap("btn_ok");
    EXPECT_EQ(confirmed, 1);
    EXPECT_TRUE(prompt.Visible());
    EXPECT_FALSE(prompt.Number());
    prompt.Input().SetText("300");
    // Above the given maximum there is no number either, rather than one cut down to 255.
    EXPECT_FALSE(prompt.Number(255));
    tap("btn_cancel");
    EXPECT_EQ(prompt.Number(), 300u);

    prompt.AskSecret("Şifre", 4);
    prompt.Input().SetText("-12345");
    // The minus is dropped before the text is cut to 4; the other way round "123" would be left.
    // Cancelling then empties the field, whereas the plain number above could still be read.
    EXPECT_EQ(prompt.Input().Text(), "1234");
    tap("btn_cancel");
    EXPECT_EQ(prompt.Input().Text(), "");
}

}  // namespace ZoMobile
