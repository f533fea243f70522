/*
 * Drives the support report window through its own fields and buttons and compares the status text
 * and the packets the rig's session sent. The fixture opens the window once on a HUD canvas; the
 * tests then move time on by frames to pass the cooldown or to gather measurements.
 */
#include "diagnostics/support_window.h"
#include "engine/assets/asset_store.h"
#include "quality/performance_manager.h"
#include "tests/diagnostics/diagnostics_rig.h"
#include "tests/folders.h"
#include "ui/layout/uif_atlas.h"

namespace ZoMobile {

struct SupportTest : DiagnosticsTest {
    SupportTest() {
        Drawing::Register();
        ZoUifAtlas::Reset();
        AssetStore::Mount(Tests::Assets());
        GameSession::Current().SetActiveSession(&*rig);
        hud = &Canvas::Make("HUD", 0).Owner();
        window = &hud->Add<ZoSupportReportWindow>();
        Frames(1);
        window->Open();
        // Takes out what was sent during the set-up, so that a test compares only its own packets.
        rig.Sent();
    }
    ~SupportTest() override {
        FrameLoop::Reset();
        AssetStore::Reset();
        // The session must not stay active beyond the fixture that set it.
        GameSession::Current().SetActiveSession(nullptr);
    }
    template <class T>
    T& Part(const char* name) {
        // The name has to exist below the HUD with a component of this type, since the result is
        // dereferenced at once.
        return *hud->FindBelow(name)->Get<T>();
    }
    std::string Send(const std::string& subject, const std::string& message) {
        Part<InputField>("edit_subject").SetText(subject);
        Part<InputField>("edit_message").SetText(message);
        Part<Button>("btn_report").Click();
        return Part<Label>("ReportStatus").Text();
    }

    Ref<SceneObject> hud;
    Ref<ZoSupportReportWindow> window;
};

TEST_F(SupportTest, OnlyAReportThatWentOutStartsTheCooldown) {
    const std::string refused = "Konu ve açıklamayı doldur (25/40 karakter).",
                      sent = "Rapor sunucuya gönderildi.";
    EXPECT_EQ(Send("  ", "Metin"), refused);
    EXPECT_EQ(Part<InputField>("edit_message").Text(), "Metin");
    // The 26 letters are cut to 25 and the blanks around b are trimmed, as the lengths 25 and 1 in
    // the packet show. It goes out right after a refusal, so a refused report starts no cooldown.
    EXPECT_EQ(Send(std::string(26, 'a'), " b "), sent);
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(0xE9, u8(0xBB), u8(0), u16(25), Bytes(25, 'a'), u16(1), u8('b'))));
    EXPECT_EQ(Part<InputField>("edit_message").Text(), "");

    // After 30.5 s the window still refuses; 0.6 s later, at 31.1 s, it sends again.
    Frames(1, 30.5);
    EXPECT_EQ(Send("a", "b"), "Rapor için 30 saniye bekle.");
    Frames(1, 0.6);
    EXPECT_EQ(Send("a", "b"), sent);
    // 32 s put the cooldown out of the way, so the refusal below comes from the lost connection.
    Frames(1, 32);
    rig->Disconnect();
    EXPECT_EQ(Send("a", "b"), refused);
}

TEST_F(SupportTest, DetailsAreMeasuredOnlyWhileItIsOpen) {
    Frames(1);
    EXPECT_TRUE(Part<Label>("LivePerformance").Text().starts_with("FPS: --\nAğ: "));
    ZoPerformanceManager::Ensure(SceneObject::Make("Client"));
    // The longest frame is reported as 10 ms, so 160 frames make 1.6 s of measuring.
    Frames(160);
    EXPECT_THAT(Part<Label>("LivePerformance").Text(), HasSubstr("En uzun kare: 10 ms"));
    EXPECT_GE(ZoPerformanceManager::Instance()->Detailed().DrawCalls, 0);
    Part<Button>("OpenFpsDiagnostics").Click();
    EXPECT_FALSE(window->Visible());
    // A count of -1 means that draw calls are no longer measured, now that the window is hidden.
    EXPECT_EQ(ZoPerformanceManager::Instance()->Detailed().DrawCalls, -1);
}

}  // namespace ZoMobile
