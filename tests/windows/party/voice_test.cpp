/*
 * Runs the party's voice controls against a played voice service, so that speech, muting and the
 * connection can be staged without a network. Connect goes through the whole sequence: install the
 * service, press the microphone, answer two server messages, and let two members appear. The tests
 * then compare the rows of the bar with those of the voice panel. Without Connect there is no
 * service, and the second test checks what the controls say then.
 */
#include "tests/voice/played_service.h"
#include "tests/windows/party/party_rig.h"
#include "voice/voice_chorda.h"
#include "voice/voice_manager.h"
#include "voice/voice_settings.h"
#include "windows/party/party_window.h"

namespace ZoMobile {

namespace {

struct VoiceControlsTest : PartyWindowsTest {
    VoiceControlsTest() {
        Part<ZoPartyWindow>();
        Joins(321, "Selvora", true);
        Joins(2, "Marisk");
        Joins(3, "Korhen");
    }
    /// By the microphone button; Korhen stays outside.
    void Connect() {
        // The voice manager takes ownership two lines below. The plain pointer stays behind so
        // that a test can play the members' part, and it is good only while that service is
        // installed.
        service = new PlayedService;
        PartyVoiceManager::Install(
            std::make_unique<PartyVoiceChorda>(std::unique_ptr<VoiceService>(service)));
        Frames(2);
        Click("MicButton");
        EXPECT_EQ(Text("PartyStatus"), "Sesli sohbete bağlanılıyor");
        Frames(4);
        // The connection is still under way here, so the tap must not be taken as a wish to mute.
        Tap(Named("MicButton"));
        EXPECT_EQ(Text("PartyStatus"), "Sesli sohbete bağlanılıyor") << "a second tap mutes nobody";
        rig.Receive(Varlock, u8(0xC6), u8(1), u8(1), LatinText{"s"}, LatinText{"d"}, LatinText{"i"},
                    LatinText{"u"});
        Frames(4);
        rig.Receive(Varlock, u8(0xC6), u8(2), u8(1), LatinText{"c"});
        Frames(4);
        service->Comes("Selvora", true);
        marisk = service->Comes("Marisk");
        Frames(2);
    }
    SceneObject& In(std::string_view row, std::string_view part) const { return *Named(row).FindBelow(part); }
    std::string State(std::string_view row) const { return In(row, "State").Get<Label>()->Text(); }

    PlayedService* service = nullptr;
    VoiceService::Member marisk;
};

}  // namespace

TEST_F(VoiceControlsTest, RowsShowWhoSpeaksAndMuteByATap) {
    Connect();
    EXPECT_FALSE(In("PartyMember2", "Voice").Active());
    marisk->SpeechDetected = true;
    // The flag is set by hand, so the change has to be announced by hand as well.
    marisk->OnSpeechDetectedChanged();
    Frames(20);
    EXPECT_TRUE(In("PartyMember1", "Bar0").ActiveInHierarchy());

    Tap(In("PartyMember1", "Voice"));
    Frames(1);
    EXPECT_EQ(Text("PartyStatus"), "Marisk susturuldu (yalnız sende)");
    EXPECT_TRUE(service->local["Marisk"].first);
    EXPECT_TRUE(In("PartyMember1", "Slash").Active());
    // Marisk is still marked as speaking, but muting hides the bars.
    EXPECT_FALSE(In("PartyMember1", "Bar0").Active());

    // On her own row the same tap turns off the microphone instead of muting a member locally.
    Tap(In("PartyMember0", "Voice"));
    Frames(1);
    EXPECT_EQ(Text("PartyStatus"), "Mikrofon kapalı");
    EXPECT_TRUE(In("MicButton", "Slash").Active());

    Click("VoiceButton");
    EXPECT_EQ(State("Member0"), "mikrofon kapalı");
    EXPECT_EQ(State("Member1"), "susturuldu");
    EXPECT_EQ(State("Member2"), "seste değil");
    EXPECT_FALSE(In("Member0", "Volume").Active());
    EXPECT_FALSE(Settings::Has("ZO.voice.output")) << "showing stores nothing";
}

TEST_F(VoiceControlsTest, ThePanelStaysOnTheScreenAndGoesWithTheBar) {
    UiRect& bar = *UiRect::Of(Named("ZoParty_compact"));
    Frames(1);
    // Moves the bar into the lower right corner, where the panel has no room to its right or
    // below. It must open on the left.
    bar.SetPosition({canvas->Size().x - bar.Width(), bar.Height() - canvas->Size().y});
    Click("VoiceButton");
    EXPECT_EQ(Text("Status"), "Ses altyapısı hazır değil");
    // Six more members make the panel longer while it is open, and its lower edge may not sink
    // below the screen; the half unit allows for rounding.
    for (u16 id = 4; id <= 9; ++id) Joins(id, "Uye" + std::to_string(id));
    Frames(20);
    const Rect panel = UiRect::Of(Named("ZoPartyVoiceMenu"))->ScreenArea();
    EXPECT_LT(panel.x + panel.width, bar.ScreenArea().x);
    EXPECT_GT(panel.y, -0.5f);
    EXPECT_TRUE(Named("Member7").Active());

    Click("MicButton");
    EXPECT_EQ(Text("PartyStatus"), "Ses altyapısı kurulu değil");
    ZoPartyWindow::TogglePanel();
    EXPECT_FALSE(Named("ZoPartyVoiceMenu").Active());
}

}  // namespace ZoMobile
