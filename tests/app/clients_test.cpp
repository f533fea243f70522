/*
 * Runs one client with two accounts, each on a SessionRig that plays its server, and checks that
 * the account behind does not disturb the one in front. The fixture brings both into the world;
 * the tests then send packets to the one behind and compare screen, music, voice and sent packets.
 * Time moves only through Frame, so every wait is a number of frames.
 */
#include <gmock/gmock.h>

#include <charconv>
#include <thread>

#include "app/client.h"
#include "app/options.h"
#include "base/settings.h"
#include "base/text.h"
#include "core/multi_client.h"
#include "core/scene_loader.h"
#include "core/world_scenes.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/label.h"
#include "engine/canvas/pointer.h"
#include "engine/draw/graphics.h"
#include "engine/scene/world.h"
#include "engine/sound/sound_source.h"
#include "login/loading/loading_screen.h"
#include "login/patch/patch_gate.h"
#include "music/bgm_player.h"
#include "realm/world/wire_records.h"
#include "session/items/items.h"
#include "tests/folders.h"
#include "tests/session/session_rig.h"
#include "voice/voice_manager.h"

// The whole client with two accounts, whose servers are the test.

namespace ZoMobile {

namespace {

constexpr u16 Here = 81, Elsewhere = 95;

// An account already in its zone with a character. Both get the same UserId and clan, so a packet
// meant for one would also fit the other if it went astray.
struct Player {
    explicit Player(const char* name) {
        Move(Here);
        SelfPlayerInfo self;
        self.UserId = 321;
        self.Name = name;
        self.Nation = 1, self.Race = 1, self.ClassId = 101, self.Level = 70, self.ClanId = 77;
        self.MaxHP = self.HP = 1000, self.MaxMP = self.MP = 500;
        self.Items.resize(ZoInventory::Total);
        rig.Receive(WizMyinfo, Realm::MyInfo(self).View());
    }
    void Move(u16 zone) {
        constexpr u8 moved = 3;
        rig.Receive(WizZoneChange, moved, zone, u16(500), u16(500), i16(0));
    }
    SessionRig rig;
};

class TwoClients : public testing::Test {
protected:
    // The order decides who is in front: the first account enters, a second is added, and once the
    // switch is over the other session enters as the one in front. The data folder is that of the
    // first rig.
    TwoClients() {
        options.offscreen = options.device.developer = true;
        options.data = behind.rig.folder.Path();
        options.content = Tests::Assets();
        Graphics::Watched = false;
        client.emplace(options);
        Await(ZoPatchGate::LoginReady);
        Enter(behind);
        ZoMultiClient::Ensure().AddAccount();
        Await([] { return !ZoMultiClient::Ensure().Busy(); });
        Enter(front);
    }
    ~TwoClients() override {
        // The client goes before the settings are reset, so that it still has them while it ends.
        client.reset();
        Settings::Reset();
    }

    void Frame(double seconds) {
        behind.rig.clock.Pass(seconds);
        client->Frame();
    }
    // Gives up after 20000 frames, which is 400 seconds of the test's time. The short sleep gives
    // other threads real time to finish their work.
    void Await(const std::function<bool()>& condition) {
        for (int left = 20000; !condition(); --left) {
            if (!left) throw std::runtime_error("it did not happen in time");
            Frame(0.02);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    // The session must be the active one before the login world begins, since loading works for
    // whoever is active. The login world ends through the callback of the load.
    void Enter(Player& player) {
        GameSession::Current().SetActiveSession(&*player.rig);
        ZoMultiClient::BeginLoginWorld();
        Routine loading = ZoSceneLoader::Load(WorldSceneOf(Here), LoadMode::Single, nullptr,
                                              [] { ZoMultiClient::EndLoginWorld(); });
        // One step for each frame, until the routine says that it has no more.
        Await([&] { return !loading.Step(); });
        // A finished load is not enough: the session must have its client and the loading screen
        // must be gone, or the first look at the screen would catch it.
        Await([&] { return ZoMultiClient::For(&*player.rig) && !ZoLoadingScreen::Visible(); });
    }

    /// All parts and texts on the screen, but for the frame rate and the clock beside it.
    static std::multiset<std::string> Seen() {
        // A multiset, so that a second copy of the same part is noticed too.
        std::multiset<std::string> seen;
        for (const Canvas* canvas : Canvas::InOrder()) {
            if (!canvas->InWorld().Shown()) continue;
            for (const Graphic* part : canvas->Owner().AllBelow<Graphic>()) {
                const auto* label = part->Owner().Get<Label>();
                // A part without a label counts with its name and an empty text, as in "ClanMark:
                // ".
                const std::string text = label ? label->Text() : "";
                if (part->Running() && text.find("FPS") == std::string::npos)
                    seen.insert(part->Owner().Name() + ": " + text);
            }
        }
        return seen;
    }
    /// Opcode and first byte of what the client in front has sent.
    std::set<std::pair<int, int>> SentInFront() {
        std::set<std::pair<int, int>> sent;
        // A packet without payload counts as one whose first byte is 0.
        for (const WirePacket& packet : front.rig.Sent())
            sent.emplace(packet.opcode, packet.payload.empty() ? 0 : packet.payload[0]);
        return sent;
    }

    Player front{"Selvora"}, behind{"Tuvarin"};
    Options options;
    std::optional<Client> client;
};

/// What servers have said, some packets at a time.
std::vector<std::vector<WirePacket>> Talks() {
    // One talk for each line, one packet for each word of hexadecimal digits. The word "0a01ff"
    // becomes opcode 10 with the payload 1, 255. A word needs at least two digits, as the first
    // byte is taken without asking.
    std::vector<std::vector<WirePacket>> talks;
    const std::string text = Files::ReadText(Tests::SourceFolder() / "tests/fuzz/seeds/game.txt").value();
    for (std::string_view line : Split(Trimmed(text), '\n')) {
        auto& packets = talks.emplace_back();
        for (std::string_view digits : Split(line, ' ')) {
            Bytes bytes(digits.size() / 2);
            for (std::size_t i = 0; i < bytes.size(); ++i)
                std::from_chars(&digits[2 * i], &digits[2 * i] + 2, bytes[i], 16);
            packets.push_back({bytes[0], Bytes(bytes.begin() + 1, bytes.end())});
        }
    }
    return talks;
}

TEST_F(TwoClients, WhatAServerTellsTheOneBehindStaysThere) {
    // 150 seconds, so that what the client sends by itself from time to time is in the usual set
    // before anything is compared.
    for (int i = 0; i < 300; ++i) Frame(0.5);
    const auto usual = SentInFront();
    const auto before = Seen();
    // Guards against comparing two empty screens, which would always be equal.
    EXPECT_GT(before.size(), 100u);
    for (const auto& talk : Talks()) {
        // A change of zone is left out because it brings the one behind to the front, as the next
        // test shows.
        for (const WirePacket& packet : talk)
            if (packet.opcode != WizZoneChange) behind.rig.Receive(packet);
        for (int i = 0; i < 3; ++i) Frame(0.2);
        // Names the first packet of the talk in a failure, as the loop itself does not tell which
        // one it was.
        SCOPED_TRACE(testing::PrintToString(talk.front()));
        // The one in front may send less than usual, but nothing of a new kind.
        EXPECT_THAT(usual, testing::IsSupersetOf(SentInFront()));
        EXPECT_FALSE(CanvasInput::Selected());
        auto now = Seen();
        // Takes out all entries of this name at once.
        now.erase("ClanMark: ");  // one for all who know the clan
        ASSERT_EQ(now, before);
    }
    // The packets were really for a living session: none of them has thrown it out of the world.
    EXPECT_EQ(behind.rig->Stage(), SessionStage::InWorld);
}

TEST_F(TwoClients, TheMoveOfTheOneBehindInterruptsNeitherMusicNorTalk) {
    const auto* voice = PartyVoiceManager::Instance();
    for (int i = 0; i < 10; ++i) Frame(0.5);
    const std::string music = ZoBgmPlayer::Playing();
    behind.Move(Elsewhere);
    ZoMultiClient& clients = ZoMultiClient::Ensure();
    // The client puts the moving account in front while its scene loads, and goes back by itself
    // afterwards.
    const auto onTheWay = [&] { return clients.Foreground()->Session == &*behind.rig; };
    Await(onTheWay);
    auto& ownMusic = SceneObject::Make("AmbientMusic").Add<SoundSource>();
    // Checks every frame of the way, since a short break in the music or the talk would be over by
    // its end.
    while (onTheWay()) {
        Frame(0.6);
        EXPECT_EQ(ZoBgmPlayer::Playing(), music);
        EXPECT_EQ(ownMusic.volume, 0) << "a scene's own waits for the table's";
        EXPECT_TRUE(voice->IsBoundTo(&*front.rig));
    }
    EXPECT_EQ(clients.Foreground()->Session, &*front.rig);
}

}  // namespace

}  // namespace ZoMobile
