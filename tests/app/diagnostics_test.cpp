/*
 * Plays a whole client by script, with a clock that the test moves. One test sends reports and
 * meets the limit between them; the other runs the measurement of the town and compares the
 * player's place before and after.
 */
#include <gmock/gmock.h>

#include "actors/local_player.h"
#include "diagnostics/section_test/fps_probe.h"
#include "net/opcodes.h"
#include "quality/performance_manager.h"
#include "tests/app/played_client.h"

namespace ZoMobile {

TEST(Support, AReportWaitsThirtyOneSecondsAfterTheLastAndKeepsItsText) {
    PlayedClient played;
    played.Play(played.visit.Enter());
    played.Do(R"(tap img_Reporter
        tap edit_subject
        type "Konu"
        tap btn_report
        wait "Konu ve açıklamayı doldur"
        tap edit_message
        type "Metin"
        tap btn_report
        wait "Rapor sunucuya gönderildi."
        tap edit_subject
        type "A"
        tap edit_message
        type "B"
        tap btn_report
        wait "Rapor için 30 saniye bekle.")");
    // 31 single seconds with a short pause after each, so that the client has frames in which to
    // notice them. The button then works without new typing, so the refused text was still there.
    for (int second = 0; second < 31; ++second) {
        played.clock.Pass(1);
        played.Do("pause 0.02");
    }
    played.Do("tap btn_report\nwait \"Rapor sunucuya gönderildi.\"");
}

TEST(SectionTest, TheTownIsAsItWasAfterwards) {
    PlayedClient played;
    played.Play(played.visit.Enter());
    // The clock is a parameter because captures would live in the lambda object and not in the
    // coroutine's frame.
    played.Play([](Clock::Manual& clock) -> Routine {
        co_await Seconds(1);
        const Vec3 place = Driver::Visit::At();
        ZoDeviceFpsProbe::Begin(ZoPerformanceManager::Instance()->Owner());
        while (ZoDeviceFpsProbe::Running()) {
            // Passing 0.8 seconds a frame gets through the measurement in few frames.
            clock.Pass(0.8);
            co_await NextFrame();
        }
        EXPECT_LT(glm::distance(Driver::Visit::At(), place), 0.1f);
        EXPECT_TRUE(Driver::Visit::Player().Running());
    }(played.clock));
    // Must hold before the report is read below.
    ASSERT_TRUE(ZoDeviceFpsProbe::Completed);
    EXPECT_THAT(*ZoDeviceFpsProbe::LastReport, testing::HasSubstr("Havelmere_NP_Statues/Dorvak_NP_1"));
    std::puts(ZoDeviceFpsProbe::LastReport->c_str());
    played.Do("tap img_Reporter\nwait edit_subject");
}

}  // namespace ZoMobile
