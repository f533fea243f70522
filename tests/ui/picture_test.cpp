/*
 * Draws whole windows into a test screen and saves them as pictures to look at, once for a desktop
 * and once for a phone. The only automatic check there is that the middle of the screen no longer
 * has the background's colour. The last case is apart from this: it draws twice on new screens and
 * checks that textures are loaded again from where they first came from.
 */
#include "content/client_profile.h"
#include "engine/draw/pictures.h"
#include "letters_window.h"
#include "tests/engine/draw/screen.h"
#include "ui/widgets/item_icons.h"
#include "ui/widgets/message_box.h"
#include "ui/widgets/quick_point_panel.h"
#include "ui_rig.h"

namespace ZoMobile {

/// Pictures for eyes, of a desktop and a phone; what is checked is that windows reach the screen.
class Pictures : public UiTest, public testing::WithParamInterface<Vec2> {
protected:
    // A width above 2000 stands for the phone, which also gets a density. The world fills the
    // canvas with one colour that Save can recognise.
    Pictures() : screen(int(GetParam().x), int(GetParam().y)) {
        device.screenSize = GetParam();
        device.phone = GetParam().x > 2000;
        device.density = device.phone ? 420 : 0;
        canvas.SetScaling({.reference = {1920, 1080}});
        AddImage(canvas, "World", Place::Fill(), {.color = Rgb(0x3B4A3C)});
    }
    void Save(const std::string& name) {
        Graphics::Clear();
        // Canvases are drawn in their order, so that windows end up over the world.
        for (Canvas* part : Canvas::InOrder()) Graphics::Draw(part->Drawing());
        screen.Save(name + "-" + std::to_string(int(GetParam().x)));
        EXPECT_NE(screen.At(int(GetParam().x) / 2, int(GetParam().y) / 2), Rgb(0x3B4A3C));
    }
    TestScreen screen;
};

TEST_P(Pictures, MessageBox) {
    ZoUifMessageBox::Show(
        "Posta", "Selvora adlı oyuncuya\nBüyülü Kılıç ve 10,000 Gildra ücretle\nmektup gönderilsin mi?",
        "Gönder", "Vazgeç", nullptr);
    Save("message-box");
}

TEST_P(Pictures, Window) {
    auto& window = *HudParts::Current<LettersWindow>();
    // Set before Open, because opening fills the rows from it. Three letters leave two of the five
    // rows hidden.
    window.letters = {"Yarın akşam kale savaşı", "Kılıcın hazır", "Re: Ticaret"};
    ASSERT_TRUE(window.Open());
    window.Frame().Check("btn_inbox", true);
    window.rows[1].part.Get<Button>("btn_check")->Click();
    window.Frame().PriceText("str_price", 12'345'678, true);
    ZoQuickPointPanel::Create(
        window.View().Root(), [] { return "Kalan puan: 12"; },
        {{.Label = [] { return "Güç 125"; }, .Plus1 = [] {}, .Plus10 = [] {}},
         {.Label = [] { return "Can 60"; }, .Plus1 = [] {}, .CanAdd = [] { return false; }}});
    Frame();
    Save("window");
}

INSTANTIATE_TEST_SUITE_P(, Pictures, testing::Values(Vec2(1280, 720), Vec2(2400, 1080)));

TEST_F(UiTest, ClassicPicturesStayThoseAfterAPhoneLostThem) {
    Files::TemporaryFolder folder;
    const auto patched = folder.Path() / "UI/ZO/patched.png";
    Files::Replace(patched, WritePng(1, 1, Bytes{255, 0, 0, 255}));
    Files::Replace(folder.Path() / "UI/ZO/mark.png", WritePng(1, 1, Bytes{255, 0, 0, 255}));
    // The two marks differ in colour: red in the usual folder and green in the classic one, so one
    // pixel tells which was loaded.
    Files::Replace(folder.Path() / "UI/ZO1098/mark.png", WritePng(1, 1, Bytes{0, 255, 0, 255}));
    AssetStore::Mount(folder.Path());
    AddTexture(canvas, "Patched", Place::Fill(), ZoUifAtlas::Load("UI/ZO/patched"));
    {
        // The classic look holds only within these braces. The texture is loaded inside them but
        // drawn after them, and must remember which folder it came from.
        const auto classic = ZoClientProfile::ClassicUi();
        AddTexture(canvas, "Mark", Place::Fill(), ZoUifAtlas::Load("UI/ZO/mark"));
    }
    for (int window = 0; window < 2; ++window) {
        // Each round has a new screen, for which the textures have to be made again. Before the
        // second, the file of the one below is spoiled; the mark on top must still come out green.
        TestScreen screen;
        Graphics::Draw(canvas.Drawing());
        EXPECT_EQ(screen.At(9, 9), Color(0, 1, 0, 1)) << window;
        Files::Replace(patched, "broken");  // holds up none of the others
    }
}

}  // namespace ZoMobile
