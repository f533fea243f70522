/*
 * Fills the chat, the information box and the bars around them with sample talk and events, and
 * saves pictures of four moments to be looked at. The steps build on each other: each picture
 * shows what the ones before have left open. It runs once for each screen size given at the end,
 * and only one pixel is checked by the machine.
 */
#include "chat_rig.h"
#include "hud/state/state_bar.h"
#include "hud/target/target_bar.h"
#include "session/items/loot.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/social/chat.h"
#include "tests/engine/draw/screen.h"

namespace ZoMobile {

/// Pictures for eyes, of a desktop and a phone.
struct ChatPictures : ChatWindowTest, testing::WithParamInterface<Vec2> {
    // The wide screen, 2400 across, gets a density of 420 as a phone; the other one passes 0.
    ChatPictures()
        : ChatWindowTest(GetParam(), GetParam().x > 2000 ? 420 : 0),
          screen(int(GetParam().x), int(GetParam().y)) {
        // The ground goes behind the other parts. Its colour is also what the last check compares
        // with.
        AddImage(*canvas, "World", Place::Fill(), {.color = Rgb(0x6E8560)}).Owner().SetSiblingIndex(0);
        HudParts::Current<ZoStateBar>();
        HudParts::Current<ZoTargetBar>();
    }
    void Save(const std::string& name) {
        Graphics::Clear();
        // The canvases are drawn in their order, so that the upper ones cover the lower.
        for (Canvas* part : Canvas::InOrder()) Graphics::Draw(part->Drawing());
        // The width in the name keeps the two runs from writing over each other.
        screen.Save("chat-" + name + "-" + std::to_string(int(GetParam().x)));
    }
    TestScreen screen;
};

TEST_P(ChatPictures, Talking) {
    Hear(7, "", "Sunucu bu gece 04:00'te bakıma girecek.");
    Hear(1, "Marisk",
         "Kimse kaldı mı? Şehrin güneyinde büyük bir grup toplanıyor, gelmek isteyen yazsın lütfen.", 12);
    Hear(5, "Tavenn", "Satılık +7 Işık Kılıcı!");
    Hear(3, "Orvelis", "Geliyorum");
    Hear(6, "Orvelis", "Klan toplantısı akşam");
    Hear(15, "Marisk", "Birlik hazır");
    Hear(2, "Tavenn", "Ğğ Üü Şş İı Öö Çç");
    rig->Chat().OnLootNotice("Marisk", 121101000, 0);
    rig->Chat().OnUpgradeNotice("Tavenn", 121101007, true, 0);
    Hear(14, "Tavenn", "Kılıç 500K");
    // Gives the starting value, so that the next call shows a gain of 12,500.
    rig->Self().OnSelfExpChanged(1000, 100000, 60);
    rig->Self().OnSelfExpChanged(13500, 100000, 60);
    rig->Self().OnSelfHpDelta(-120, 0xFFFF);
    rig->Magic().OnTargetDamage(4242, -312, 1, 1);
    rig->Loot().OnLootPickupResult({.Code = 1, .ItemId = 389010000, .PickedCount = 3});
    Frames(5);
    Save("talking");
    Tap(Named("btn_filter"));
    Tap(Named("btn_party_force"));
    Push({.kind = InputEvent::Kind::Text, .text = "Işık nerede?"});
    Frames(2);
    Save("typing");
    Tap(Named("btn_filter"));
    Tap(Named("btn_Merchant"));
    Frames(2);
    Save("notices");
    rig->Chat().OnMessageBox("Duyuru", "Etkinlik beş dakika içinde başlıyor.", 0);
    Frames(2);
    Save("message");
    // If this spot still had the colour of the ground, nothing would have been drawn over it.
    EXPECT_NE(screen.At(60, 150), Rgb(0x6E8560));
}

INSTANTIATE_TEST_SUITE_P(, ChatPictures, testing::Values(Vec2(1280, 720), Vec2(2400, 1080)));

}  // namespace ZoMobile
