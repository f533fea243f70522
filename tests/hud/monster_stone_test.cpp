/*
 * Follows the monster stone banner from its countdown to the notice of completion and on until it
 * vanishes. Packets bring the time and the end, and the player's zone decides whether anything is
 * shown.
 */
#include "base/settings.h"
#include "hud/monster_stone_banner.h"
#include "hud_rig.h"

namespace ZoMobile {

TEST_F(HudTest, AMissionCountsDownOnlyInItsZoneAndThenTellsTheWayOut) {
    // A stored place far outside is pulled back, so the banner's right edge ends at the screen's
    // 1280.
    Settings::SetFloat("ZoMonsterStone.X", 9000);
    HudParts::Current<ZoMonsterStoneBanner>();
    auto lines = [this] {
        Frames(1);
        std::vector<std::string> texts;
        for (const Label* label : canvas->Owner().AllBelow<Label>()) texts.push_back(label->Text());
        return texts;
    };
    // 3726 seconds are 1 hour, 2 minutes and 6 seconds, shown as 01:02:06.
    rig.Receive(WizOstreval, u8(5), u16(3726));
    EXPECT_THAT(lines(), IsEmpty());
    rig->Zones().PlaceAt(82, Vec3(0));
    EXPECT_THAT(lines(), ElementsAre("Mission termination time....01:02:06", "", "<< Monster Stone >>"));
    EXPECT_NEAR(UiRect::Of(Named("Body"))->ScreenArea().Max().x, 1280, 1);
    rig.Receive(WizEvent, u8(10));
    EXPECT_THAT(lines(), ElementsAre("Quest Mission Completed!!!", "Mission termination time.... 20seconds",
                                     "<< Monster Stone >>"));
    Frames(1, 20);
    EXPECT_THAT(lines(), IsEmpty());
}

}  // namespace ZoMobile
