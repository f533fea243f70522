/*
 * Checks the services that stand between the game and the device it runs on: pings in the
 * background, the small window, redrawing after a screen change, port probes and the choice of a
 * war zone scene. A made-up Device is put in with Device::Use where a test needs one, and the
 * tests look at what reaches it or the scripted servers. These services keep static state, so
 * tests without the fixture clear up by hand at their end.
 */
#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "base/files.h"
#include "base/settings.h"
#include "base/text.h"
#include "core/background_keep_alive.h"
#include "core/connection_probe.h"
#include "core/picture_in_picture.h"
#include "core/ui_refresh.h"
#include "core/world_scenes.h"
#include "engine/canvas/graphic.h"
#include "engine/platform/frame_pace.h"
#include "engine/sound/sound.h"
#include "tests/core/clients_rig.h"

using namespace ZoMobile;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

namespace {

// ---- Pings while the app is paused

TEST(BackgroundKeepAlive, PingsThoseWhoAreInTheWorldUntilTheAppComesBack) {
    std::vector<std::shared_ptr<ZoConnection::Script>> servers;
    ZoConnection::UseScripts([&](ZoConnection&, auto script) { servers.push_back(std::move(script)); });
    // Opens a connection and puts it straight into a phase. The scripts are stored in the order of
    // these calls, so servers[0] is the one playing, servers[1] the one choosing and servers[2]
    // the suspended one.
    auto connect = [](GameServerPhase phase, bool suspended) {
        auto connection = std::make_shared<ZoConnection>();
        ZoBackgroundKeepAlive::Register(connection);
        connection->Connect("127.0.0.1", 1);
        connection->Pump();
        connection->State().AdvanceTo(phase);
        connection->SetGameplaySuspended(suspended);
        return connection;
    };
    auto playing = connect(GameServerPhase::InGame, false);
    auto choosing = connect(GameServerPhase::CharacterSelect, false);
    auto suspended = connect(GameServerPhase::InGame, true);

    ZoBackgroundKeepAlive::SetBackground(true, std::chrono::milliseconds(5));
    // Going to the background twice must do no harm, as the pings are already running.
    ZoBackgroundKeepAlive::SetBackground(true, std::chrono::milliseconds(5));
    // This thread sleeps and pumps nothing, so the pings have to come from elsewhere. At 5 ms
    // apart about twelve fit into 60 ms; two are enough for the test, which leaves room for a slow
    // machine.
    std::this_thread::sleep_for(std::chrono::milliseconds(60));
    // Stopped before the packets are counted, so that none is added meanwhile.
    ZoBackgroundKeepAlive::SetBackground(false);
    auto pings = servers[0]->TakeSent();
    ASSERT_GE(pings.size(), 2u);
    EXPECT_EQ(pings[0].Opcode, WizPing);
    EXPECT_TRUE(servers[1]->TakeSent().empty());
    EXPECT_TRUE(servers[2]->TakeSent().empty());
    ZoBackgroundKeepAlive::ResetStatics();
    ZoConnection::UseScripts(nullptr);
}

// ---- The small window of phones

struct Phone final : Device {
    SmallWindow window{.supported = true, .allowed = true};
    std::vector<std::string> offers;
    SmallWindow GetSmallWindow() override { return window; }
    // Keeps each offer as text: wanted and not ready gives "wanted", not wanted but ready gives
    // "unwanted ready".
    void OfferSmallWindow(bool wanted, bool ready) override {
        offers.push_back(fmt::format("{}{}", wanted ? "wanted" : "unwanted", ready ? " ready" : ""));
    }
};

class SmallWindowTest : public ClientsTest {
protected:
    SmallWindowTest() {
        Settings::Reset();
        FramePace::SetCap(60);
        // The base fixture has already put in its plain device; this one takes its place before
        // the service starts.
        Device::Use(&phone);
        ZoAndroidPictureInPicture::Bootstrap();
    }
    Phone phone;
};

TEST_F(SmallWindowTest, TheDeviceLearnsWhoWantsItAndWhenItMayOpen) {
    Enter("Selvora").Session->SetStage(SessionStage::InWorld);
    Frames(10);
    EXPECT_STREQ(ZoAndroidPictureInPicture::SettingLabel(), "Açık");
    ZoAndroidPictureInPicture::SetEnabled(false);
    EXPECT_STREQ(ZoAndroidPictureInPicture::SettingLabel(), "Kapalı");
    ZoMultiClient::CloseForeground();
    Frames(5);
    // Four entries for well over ten frames: the device is told when the answer changes, not frame
    // by frame. In turn they come from the time before the world, the world entered, the setting
    // switched off and the client closed.
    EXPECT_THAT(phone.offers, ElementsAre("wanted", "wanted ready", "unwanted ready", "unwanted"));
}

TEST_F(SmallWindowTest, OpenItTakesFewerFramesAndNoSound) {
    phone.window.shown = true;
    Frames(4);
    EXPECT_EQ(FramePace::Cap(), 30);
    EXPECT_TRUE(Sound::Paused());
    // A cap below that of the small window stays as it is. Zero does not count as a lower cap, so
    // it becomes 30.
    EXPECT_EQ(ZoAndroidPictureInPicture::LimitFrameRate(24), 24);
    EXPECT_EQ(ZoAndroidPictureInPicture::LimitFrameRate(0), 30);
    phone.window.shown = false;
    Frames(4);
    EXPECT_EQ(FramePace::Cap(), 60);
    EXPECT_FALSE(Sound::Paused());
}

TEST(SmallWindow, ADesktopHasNone) {
    FrameLoop::Reset();
    Device device;
    Device::Use(&device);
    ZoAndroidPictureInPicture::Bootstrap();
    EXPECT_STREQ(ZoAndroidPictureInPicture::SettingLabel(), "Bu cihazda desteklenmiyor");
    FrameLoop::Reset();
    Device::Use(nullptr);
}

// ---- Canvases after the screen changed

class UiRefreshTest : public ClientsTest {};

// Fill is const, hence the mutable counter. It adds no triangles, as the test asks just whether it
// was called.
struct CountingGraphic final : Graphic {
    mutable int filled = 0;
    void Fill(Triangles&) const override { ++filled; }
};

// Focus and resume both start the wait anew. At 0.2 s after the focus nothing is drawn; the resume
// follows, and 0.2 s later, 0.4 s after the focus, there is still nothing. The next 0.2 s bring
// the drawing, so the wait is longer than 0.2 s and at most 0.4 s from the last change.
TEST_F(UiRefreshTest, DrawsAnewOnceAfterTheLastChange) {
    ZoUiRefreshOnResize::Bootstrap();
    Canvas& canvas = Canvas::Make("Canvas", 0);
    SceneObject& element = SceneObject::Make("Element", &canvas.Owner());
    element.Add<UiRect>();
    auto& graphic = element.Add<CountingGraphic>();
    auto refreshed = [&](double seconds) {
        graphic.filled = 0;
        Frame(seconds);
        return graphic.filled > 0;
    };
    // Uses up the first filling of the new graphic, which would otherwise be taken for a refresh.
    refreshed(0.1);
    EXPECT_FALSE(refreshed(1));
    FrameLoop::Focus(true);
    EXPECT_FALSE(refreshed(0.2));
    FrameLoop::Pause(false);
    EXPECT_FALSE(refreshed(0.2));
    EXPECT_TRUE(refreshed(0.2));
    EXPECT_FALSE(refreshed(1));
}

// ---- Which ports can be reached

TEST(ConnectionProbe, TellsOpenFromClosedPorts) {
    int listener = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
    socklen_t size = sizeof address;
    // The port is left at zero, so the system picks a free one, and getsockname reads it back.
    // Bound but not yet listening, it refuses connections, which is the reachable but closed case.
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&address), size), 0);
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);
    int port = ntohs(address.sin_port);
    EXPECT_EQ(ZoConnectionProbe::Probe("Port", "127.0.0.1", port), "Port: ulaşılıyor, port dinlenmiyor");
    // Nobody has to accept: the system completes the connection for a listening socket.
    listen(listener, 1);
    EXPECT_THAT(ZoConnectionProbe::Probe("Port", "127.0.0.1", port), StartsWith("Port: açık ("));
    close(listener);
    // 256 does not fit into a part of an IPv4 address, so this fails whatever the port.
    EXPECT_THAT(ZoConnectionProbe::Probe("Port", "256.1.1.1", port), StartsWith("Port: hata ("));
}

TEST(ConnectionProbe, OneRunAtATimeReportsEveryTarget) {
    Files::TemporaryFolder folder;
    Files::SetPersistentFolder(folder.Path());
    Deployment::Use(R"({"patch": {"patchBaseUrl": "http://localhost:1/"}})");
    Device device;
    device.reachability = Reachability::Carrier;
    Device::Use(&device);
    std::string report;
    int reports = 0;
    auto done = [&](const std::string& text) {
        report = text;
        ++reports;
    };
    Routine first = ZoConnectionProbe::Run("127.0.0.1", done),
            second = ZoConnectionProbe::Run("127.0.0.1", done);
    first.Step();
    // The second run ends at its first step because the first is under way, and it does not call
    // done, as the count of reports shows.
    EXPECT_FALSE(second.Step());
    while (first.Step()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    EXPECT_EQ(reports, 1);
    auto lines = Split(report, '\n');
    // A heading and eight targets.
    ASSERT_EQ(lines.size(), 9u);
    EXPECT_THAT(std::string(lines[0]), StartsWith("Bağlantı testi (Mobil veri, "));
    EXPECT_THAT(std::string(lines[1]), StartsWith("Giriş sunucusu 15100: "));
    EXPECT_THAT(std::string(lines[8]), StartsWith("Patch sunucusu 15001: "));
    EXPECT_EQ(Files::ReadText(folder.Path() / "netprobe.txt"), report);
    Device::Use(nullptr);
}

}  // namespace

// A phone gets the streamed scene even where it is not registered. A desktop gets it once it is
// registered and the whole scene until then.
TEST(WarZone, OnlyADesktopWithoutTheLightSceneLoadsTheWholeOne) {
    Device device;
    Device::Use(&device);
    EXPECT_EQ(FindWorldScene(71), "World_Grestan_Zone71");
    device.phone = true;
    EXPECT_EQ(FindWorldScene(71), "World_Grestan_Zone71_Streamed") << "even if it is missing";
    device.phone = false;
    Scenes::Register("World_Grestan_Zone71_Streamed", [] {});
    EXPECT_EQ(FindWorldScene(71), "World_Grestan_Zone71_Streamed");
    Device::Use(nullptr);
    FrameLoop::Reset();
}
