#include "tests/engine/draw/screen.h"
#include "ui/message_box.h"
#include "ui_rig.h"

namespace ZoMobile {

TEST_F(UiTest, LooksGoodOnPhonesAndDesktops) {
    for (Vec2 size : {Vec2(1280, 720), Vec2(2400, 1080)}) {
        TestScreen screen(int(size.x), int(size.y));
        device.screenSize = size;
        device.phone = size.x > 2000;
        canvas.SetScaling({.reference = {1280, 720}});
        AddImage(canvas, "World", Place::Fill(), {.color = Rgb(0x3B4A3C)});
        ASSERT_TRUE(ZoUifMessageBox::Show("Posta", "Selvora adlı oyuncuya\nBüyülü Kılıç ve 10,000 Gildra ücretle\nmektup gönderilsin mi?", "Gönder", "Vazgeç", nullptr));
        Graphics::Draw(canvas.Drawing());
        for (Canvas* part : Canvas::InOrder())
            if (part != &canvas) Graphics::Draw(part->Drawing());
        screen.Save("message-box-" + std::to_string(int(size.x)));
    }
}

}  // namespace ZoMobile
