/*
 * Runs the party voice manager frame by frame against a PlayedService, an acted game server and a
 * device whose permission question the test answers. Pass moves the clock by a tenth of a second,
 * steps the frame loop and then answers the voice requests that the session has sent, so an answer
 * follows the frame that asked. A test sets what the server will say, lets time go by, and checks
 * the shown state, the digits in asked and the calls that the service noted.
 */
#include "voice/voice_manager.h"

#include "base/async/main_thread.h"
#include "base/settings.h"
#include "core/game_session.h"
#include "engine/platform/device.h"
#include "engine/scene/frame_loop.h"
#include "tests/session/session_rig.h"
#include "tests/voice/played_service.h"
#include "voice/voice_chorda.h"
#include "voice/voice_settings.h"

namespace ZoMobile {

namespace {

using Stored = PartyVoiceSettings;
using enum PartyVoiceState;

/// The player answers when the test says so.
struct AskingDevice final : Device {
    void AskPermissions(const std::vector<std::string>& names,
                        std::function<void(const std::string&)> answered) override {
        asked.push_back(names);
        answer = std::move(answered);
    }
    std::vector<std::vector<std::string>> asked;
    std::function<void(const std::string&)> answer;
};

/// Voice is switched on, and the game server answers at once.
struct ManagerTest : testing::Test {
    // The loop, settings and device are set up before the manager exists, and denials are
    // subscribed before voice is switched on, so that none is missed.
    ManagerTest() {
        FrameLoop::Reset();
        Settings::Reset();
        Device::Use(&device);
        GameSession::Current().SetActiveSession(&*rig);
        // The unique_ptr owns the service from here on; the fixture's plain pointer only looks
        // inside and must not be deleted.
        manager = &PartyVoiceManager::Install(
            std::make_unique<PartyVoiceChorda>(std::unique_ptr<VoiceService>(service)));
        manager->MicrophoneDenied.Subscribe([this] { ++denials; });
        manager->SetEnabled(true);
    }
    // The statics let go of the rig and the device here, since both members are destroyed right
    // after this body.
    ~ManagerTest() override {
        GameSession::PutInFront(nullptr);
        FrameLoop::Reset();
        Device::Use(nullptr);
    }

    void Pass(double seconds = 1) {
        for (int frame = 0; frame < RoundToFrames(seconds); ++frame) {
            rig.clock.Pass(0.1);
            FrameLoop::Step();
            for (const WirePacket& packet : rig.Sent()) Reply(packet);
        }
    }
    // The half rounds instead of cutting off: 1.5 s give int(15.5), so 15 frames, and 0.1 s gives
    // one.
    static int RoundToFrames(double seconds) { return int(seconds * 10 + 0.5); }
    // Notes each command as a digit, also when the status is 0 and no answer goes out; command 3,
    // the token, is only noted.
    void Reply(const WirePacket& packet) {
        if (packet.opcode != Varlock || packet.payload[0] != 0xC6) return;
        const u8 command = packet.payload[1];
        asked += char('0' + command);
        if (command == 1 && configStatus)
            rig.Receive(Varlock, u8(0xC6), command, configStatus, LatinText{server}, LatinText{"d"},
                        LatinText{"i"}, LatinText{user});
        if (command == 2 && channelStatus)
            rig.Receive(Varlock, u8(0xC6), command, channelStatus, LatinText{channel});
    }
    void Joins(u16 id) {
        rig.Receive(WizParty, u8(3), id, u8(1), GameText{"Uye" + std::to_string(id)}, u16(900), u16(450),
                    u8(60), u16(105), u16(100), u16(100), u8(1));
    }
    // Also forgets the calls and commands of connecting, so that a test sees just what follows. A
    // failed ASSERT leaves this helper only, not the test.
    void Connect() {
        Joins(1);
        Pass();
        ASSERT_EQ(manager->Status(), "Bağlı");
        service->TakeCalls();
        asked.clear();
    }
    auto Shown() const { return std::pair(manager->State(), manager->Status()); }
    static auto As(PartyVoiceState state, std::string status) { return std::pair(state, status); }

    SessionRig rig;
    AskingDevice device;
    PlayedService* service = new PlayedService;
    Ref<PartyVoiceManager> manager;
    u8 configStatus = 1, channelStatus = 1;
    std::string server = "s", user = "u", channel = "c";
    std::string asked;  ///< the commands, as digits
    int denials = 0;
};

}  // namespace

TEST_F(ManagerTest, ItFollowsTheParty) {
    Pass();
    EXPECT_EQ(Shown(), As(Off, "Parti bekleniyor"));
    EXPECT_EQ(asked, "");
    Joins(1);
    Pass();
    EXPECT_EQ(Shown(), As(Connected, "Bağlı"));
    EXPECT_THAT(service->TakeCalls(), ElementsAre("login u u", "join c"));
    EXPECT_FALSE(service->inputMuted);

    rig.Receive(WizParty, u8(6), u16(1), u16(900), u16(10), u16(100), u16(100));
    Pass();
    EXPECT_EQ(asked, "12") << "life and mana ask nothing";
    channel = "other";
    Joins(2);
    Pass();
    EXPECT_THAT(service->TakeCalls(), ElementsAre("leave", "join other"));
    // The third 2 is the channel being asked again within the minute; the same answer causes no
    // call.
    Pass(60);
    EXPECT_EQ(asked, "1222");

    rig.Receive(WizParty, u8(5));
    // The channel is left within this time, but the login is kept for about two minutes: still
    // there at 119 s, gone by 122.
    Pass(119);
    EXPECT_EQ(Shown(), As(Off, "Parti bekleniyor"));
    EXPECT_THAT(service->TakeCalls(), ElementsAre("leave"));
    Pass(3);
    EXPECT_THAT(service->TakeCalls(), ElementsAre("logout"));
}

TEST_F(ManagerTest, SwitchingOffLeavesAndLogsOut) {
    Connect();
    manager->SetEnabled(false);
    Pass();
    EXPECT_EQ(Shown(), As(Off, "Kapalı"));
    EXPECT_THAT(service->TakeCalls(), ElementsAre("leave", "logout"));
}

TEST_F(ManagerTest, SwitchingOffClosesTheMicrophoneWhileAPassStillWaits) {
    Connect();
    // Status 0 leaves the channel request open, so the manager is still waiting when it is
    // switched off.
    channelStatus = 0;
    Joins(2);
    Pass();
    manager->SetEnabled(false);
    EXPECT_TRUE(service->inputMuted);
    // The late answer names another channel, which must not be joined any more.
    rig.Receive(Varlock, u8(0xC6), u8(2), u8(1), LatinText{"other"});
    Pass();
    EXPECT_THAT(service->TakeCalls(), ElementsAre("leave", "logout"));
}

TEST_F(ManagerTest, TheChannelOfTheAccountBeforeIsLeftAtOnce) {
    Connect();
    const auto other = MakeAsset<TarrowOnlineSession>();
    GameSession::Current().SetActiveSession(other);
    Pass(0.4);
    EXPECT_TRUE(manager->IsBoundTo(other));
    EXPECT_THAT(service->TakeCalls(), ElementsAre("leave"));
    EXPECT_EQ(manager->State(), Off);
    EXPECT_TRUE(service->inputMuted);

    // The login for u was kept so far; the next configuration names v, so it must be replaced.
    user = "v";
    GameSession::Current().SetActiveSession(&*rig);
    Pass();
    EXPECT_THAT(service->TakeCalls(), ElementsAre("logout", "login v v", "join c"));
    EXPECT_FALSE(service->inputMuted);
}

TEST_F(ManagerTest, ALostGameConnectionIsWaitedFor) {
    Connect();
    rig->SetStage(SessionStage::Failed);
    Pass(88);
    EXPECT_EQ(Shown(), As(Reconnecting, "Oyun bağlantısı bekleniyor…"));
    EXPECT_THAT(service->TakeCalls(), IsEmpty());
    Pass(3);
    EXPECT_EQ(manager->State(), Off);
    EXPECT_THAT(service->TakeCalls(), ElementsAre("leave"));
}

TEST_F(ManagerTest, ALostVoiceConnectionIsShownAndMadeAnew) {
    Connect();
    service->OnRecovering();
    Pass();
    EXPECT_EQ(Shown(), As(Reconnecting, "Yeniden bağlanıyor…"));
    // OnLoggedOut changes no field of the played service, so the lost login and channel are set by
    // hand before it.
    service->loggedIn = false;
    service->channel.clear();
    service->OnLoggedOut();
    Pass();
    EXPECT_EQ(manager->State(), Connected);
    EXPECT_THAT(service->TakeCalls(), ElementsAre("login u u", "join c"));
}

TEST_F(ManagerTest, TheServersRefusalsAreAskedAgainInTheirTime) {
    // Status 4 means waiting for a channel and 2 that voice is off; after a 2 the manager begins
    // again with command 1, not with the channel.
    channelStatus = 4;
    Joins(1);
    Pass(1.5);
    EXPECT_EQ(Shown(), As(Connecting, "Parti kanalı bekleniyor…"));
    EXPECT_EQ(std::exchange(asked, ""), "12");
    channelStatus = configStatus = 2;
    Pass(59);
    EXPECT_EQ(Shown(), As(Unavailable, "Sesli sohbet sunucuda kapalı"));
    EXPECT_EQ(std::exchange(asked, ""), "2");
    Pass(59);
    EXPECT_EQ(asked, "1");
    EXPECT_EQ(manager->State(), Unavailable);

    configStatus = channelStatus = 1;
    server = user = "other";
    const Log::Capture log;
    Pass(4);
    EXPECT_TRUE(log.Has("ses sunucusu ayarı değişti, oyunu yeniden başlat"));
}

TEST_F(ManagerTest, FailuresBackOffAndAreLoggedOnce) {
    const Log::Capture log;
    configStatus = 0;
    Joins(1);
    // Gives the time from one request to the next, at most about 100 s; the first call only finds
    // the first request, so its result is dropped.
    auto untilAsked = [&] {
        const double start = Clock::RealSeconds();
        for (asked.clear(); asked.empty() && Clock::RealSeconds() < start + 100;) Pass(0.1);
        return Clock::RealSeconds() - start;
    };
    untilAsked();
    // Each round is some 8.3 s without an answer plus the pause, which doubles up to a limit of
    // 30: 10.3, 12.3, 16.3, 24.3, then 38.3 s twice.
    for (double pause : {2, 4, 8, 16, 30, 30}) EXPECT_NEAR(untilAsked(), 8.3 + pause, 0.4);
    // Lets the seventh request run out too; seven failures leave one line in the log.
    Pass(9);
    EXPECT_EQ(Shown(), As(Failed, "Bağlanamadı, yeniden denenecek"));
    EXPECT_THAT(log.Lines(), ElementsAre(testing::EndsWith("sunucu ses ayarını göndermedi")));
}

TEST_F(ManagerTest, AnUnknownGameWaitsLong) {
    service->failure = "NotLinked";
    Joins(1);
    Pass(119);
    EXPECT_EQ(Shown(), As(Failed, "Oyun Vantor ses servisine bağlı değil"));
    EXPECT_EQ(service->TakeCalls().size(), 1u);
}

TEST_F(ManagerTest, AJoinThatIsNeverConfirmedFails) {
    service->confirmsJoins = false;
    Joins(1);
    // The join is given up between 11 and 13 s, and the channel that was entered without a
    // confirmation is left again.
    Pass(11);
    EXPECT_EQ(Shown(), As(Connecting, "Kanala giriliyor…"));
    Pass(2);
    EXPECT_EQ(manager->State(), Failed);
    EXPECT_EQ(service->channel, "");
}

TEST_F(ManagerTest, WithoutThePermissionOneListens) {
    device.permitted = false;
    Joins(1);
    Pass();
    ASSERT_THAT(device.asked, ElementsAre(ElementsAre("android.permission.RECORD_AUDIO",
                                                      "android.permission.BLUETOOTH_CONNECT")));
    // The two permissions are answered one by one; the one for Bluetooth does not end the wait for
    // the microphone.
    device.answer(device.asked[0][1]);
    Pass();
    EXPECT_EQ(Shown(), As(Connecting, "Mikrofon izni bekleniyor…"));
    device.answer(device.asked[0][0]);
    Pass();
    EXPECT_EQ(Shown(), As(Connected, "Bağlı (yalnız dinleme)"));
    EXPECT_EQ(denials, 1);
    EXPECT_TRUE(service->inputMuted);

    manager->ToggleMic();
    // The callback carries only the permission's name, so the outcome must be set before it runs.
    // It takes effect without a frame.
    device.permitted = true;
    device.answer(device.asked.at(1)[0]);
    EXPECT_EQ(manager->Status(), "Bağlı");
    EXPECT_FALSE(service->inputMuted);
}

TEST_F(ManagerTest, AnUnansweredQuestionCountsAsRefused) {
    device.permitted = false;
    Joins(1);
    Pass(62);
    EXPECT_EQ(manager->Status(), "Bağlı (yalnız dinleme)");
    EXPECT_EQ(denials, 1);
}

TEST_F(ManagerTest, SettingsReachTheServiceAndAreKept) {
    // Stored before Uye1 is there, and with other case and blanks: the setting must still find the
    // name.
    Stored::SetMemberMuted(" UYE1 ", true);
    Connect();
    const auto older = service->Comes("Uye1");
    service->Comes("Uye1");
    // Removing the older of two entries with one name must keep the newer, so with Ben two are
    // counted.
    service->OnParticipantRemoved(older);
    service->Comes("Ben", true);
    EXPECT_EQ(manager->ConnectedCount(), 2);
    manager->SetMemberVolume("uye1", 150);
    manager->SetMemberMuted("Ben", true);
    // 150 is cut to 100 and reaches the service as 25; muting oneself does not reach it.
    EXPECT_THAT(service->local, ElementsAre(testing::Pair("Uye1", std::pair(true, 25))));
    EXPECT_EQ(Settings::GetInt("ZO.voice.vol.uye1"), 100);

    Stored::SetOutputVolume(0);
    Stored::SetInputVolume(53);
    Stored::SetEchoCancellation(false);
    manager->ToggleSpeaker();
    EXPECT_EQ(service->volumes, std::pair(-50, 1));
    EXPECT_THAT(service->processing, ElementsAre(true, false, true));
    EXPECT_TRUE(service->outputMuted);

    FrameLoop::Pause(true);
    EXPECT_TRUE(service->inputMuted);
    FrameLoop::Pause(false);
    EXPECT_FALSE(service->inputMuted);
}

TEST(VoiceBackend, NamesComeFromTheIds) {
    // What follows the last underscore is read as bytes in hex: 53, FD, 6e give S, ı, n. Without
    // an underscore, or with no digits, an odd count or a sign that is no hex digit, the shown
    // name is kept.
    for (auto [id, name] : {std::pair("a_b_53FD6e", "Sın"),
                            {"53FD", "shown"},
                            {"a_", "shown"},
                            {"a_53F", "shown"},
                            {"a_53-1", "shown"},
                            {"a_5G", "shown"}})
        EXPECT_EQ(PartyVoiceChorda::MemberName({id, "shown"}), name) << id;
}

TEST(VoiceNetwork, EveryRequestEnds) {
    SessionRig rig;
    PartyVoiceNetwork network;
    EXPECT_TRUE(network.RequestConfigAsync().Done());
    network.Bind(&*rig);
    // An unknown kind ends at once and uses up no number: login gets 1 and join 2 below.
    EXPECT_TRUE(network.RequestTokenAsync("kick", "u", "").Done());
    const auto given = network.RequestTokenAsync("login", "u", ""),
               late = network.RequestTokenAsync("join", "u", "c");
    // Both requests share one packet and one answer.
    const auto first = network.RequestChannelAsync(), second = network.RequestChannelAsync();
    MainThread::RunPosted();
    EXPECT_THAT(rig.Sent(),
                ElementsAre(Packet(Varlock, u8(0xC6), u8(2)),
                            Packet(Varlock, u8(0xC6), u8(3), u32(1), u8(1), LatinText{"u"}, LatinText{""}),
                            Packet(Varlock, u8(0xC6), u8(3), u32(2), u8(2), LatinText{"u"}, LatinText{"c"})));
    rig.Receive(Varlock, u8(0xC6), u8(3), u32(1), u8(1), LatinText{"t"});
    rig.Receive(Varlock, u8(0xC6), u8(2), u8(1), LatinText{"c"});
    EXPECT_EQ(given.Value(), "t");
    EXPECT_EQ(first.Value().Name + second.Value().Name, "cc");

    rig.clock.Pass(8);
    network.Tick();
    // The token ran out at 8 s, so its answer comes too late and must not fill it in.
    rig.Receive(Varlock, u8(0xC6), u8(3), u32(2), u8(1), LatinText{"t"});
    EXPECT_TRUE(late.Done() && !late.Value());

    const auto abandoned = network.RequestConfigAsync();
    network.Bind(nullptr);
    EXPECT_TRUE(abandoned.Done() && !abandoned.Value().Available());
}

}  // namespace ZoMobile
