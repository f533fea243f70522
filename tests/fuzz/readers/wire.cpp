/*
 * Sets up the readers for what arrives over the wire, from raw frames and pictures up to the whole
 * client. WireReaders joins each name with its seeds and with a factory that yields the function
 * taking one input. The readers wrapped by Each build their objects anew for every input, whereas
 * the two made by InAWorld keep one WholeWorld between inputs. Packet inputs can also hold a tap,
 * which is never delivered as a packet: it pumps a bare session, and in the world it presses a
 * button or opens a window.
 */
#include <charconv>
#include <thread>

#include "app/client.h"
#include "app/options.h"
#include "base/settings.h"
#include "base/text.h"
#include "core/multi_client.h"
#include "core/scene_loader.h"
#include "core/world_scenes.h"
#include "engine/canvas/elements.h"
#include "engine/draw/graphics.h"
#include "engine/scene/world.h"
#include "login/loading/loading_screen.h"
#include "login/patch/patch_gate.h"
#include "net/frames.h"
#include "realm/world/wire_records.h"
#include "session/compressed_packet.h"
#include "session/entry/account.h"
#include "session/entry/entry.h"
#include "session/items/items.h"
#include "session/self/zones.h"
#include "tests/folders.h"
#include "tests/fuzz/reader.h"
#include "tests/session/session_rig.h"
#include "ui/hud_parts.h"
#include "ui/window.h"
#include "voice/service/channel_sound.h"
#include "voice/service/room_line.h"
#include "world/entities/plates/clan_mark_pictures.h"

namespace ZoMobile::Fuzz {

namespace {

/// A line of the file is an input: packets in hexadecimal digits, each with its opcode first.
std::vector<Bytes> PacketSeeds(const char* name) {
    std::vector<Bytes> seeds;
    const std::string text = Files::ReadText(Tests::SourceFolder() / "tests/fuzz/seeds" / name).value();
    for (std::string_view line : Split(Trimmed(text), '\n')) {
        std::vector<Packet> packets;
        for (std::string_view digits : Split(line, ' ')) {
            // Two digits make one byte, so "1003ff" becomes the opcode 0x10 with the payload 03
            // ff. Each word needs at least one full byte, because the first is taken as the
            // opcode.
            Bytes bytes(digits.size() / 2);
            for (std::size_t i = 0; i < bytes.size(); ++i)
                std::from_chars(&digits[2 * i], &digits[2 * i] + 2, bytes[i], 16);
            packets.push_back({bytes[0], Bytes(bytes.begin() + 1, bytes.end())});
        }
        seeds.push_back(InputOf(packets));
    }
    return seeds;
}
std::vector<Bytes> GameSeeds() { return PacketSeeds("game.txt"); }
std::vector<Bytes> EntrySeeds() { return PacketSeeds("entry.txt"); }

/// Changes of zone lead to these two, since the others take many seconds to load.
constexpr u16 SmallZone = 81, OtherSmallZone = 95;
constexpr u8 Moved = 3;

/// Each begins with a change of zone, so that its packets meet a client that is leaving.
std::vector<Bytes> TravelSeeds() {
    const std::vector<Bytes> game = GameSeeds();
    std::vector<Bytes> seeds;
    // One in 25 of the game inputs is taken: 60 of them would give three seeds, from places 0, 25
    // and 50.
    for (std::size_t i = 0; i < game.size(); i += 25) {
        std::vector<Packet> packets = PacketsOf(game[i]);
        // The qualified name reaches the function that builds a wire packet, since plain Packet
        // means the struct of the fuzz code here.
        const auto move = ZoMobile::Packet(WizZoneChange, Moved, SmallZone, u16(400), u16(400), i16(0));
        packets.insert(packets.begin(), {move.opcode, move.payload});
        seeds.push_back(InputOf(packets));
    }
    return seeds;
}

// Gives the session its own character, which both the bare sessions and the whole client need
// before input that refers to it makes sense.
void Introduce(SessionRig& rig) {
    SelfPlayerInfo self;
    self.UserId = 321;
    self.Name = "Selvora";
    self.Nation = 1, self.Race = 1, self.ClassId = 101, self.Level = 70, self.ClanId = 77;
    self.MaxHP = self.HP = 1000, self.MaxMP = self.MP = 500;
    self.Items.resize(ZoInventory::Total);
    rig.Receive(WizMyinfo, Realm::MyInfo(self).View());
}

/// A new session for each input: quick, and what it finds can be found again.
void ToASession(ByteSpan input) {
    SessionRig rig;
    Introduce(rig);
    for (const Packet& packet : PacketsOf(input))
        packet.opcode == Packet::Tap ? rig.Pump(3) : rig.Receive({packet.opcode, packet.payload});
    rig.Pump(1);
}

/// The same from the login server's first word on.
void ToALogin(ByteSpan input) {
    SessionRig rig(SessionStage::Idle);
    // No character is introduced here, since the session starts idle and the input itself has to
    // bring it through the login.
    rig->Account().Login("192.0.2.1", 15100, "deneme", "liman");
    rig.Pump();
    for (const Packet& packet : PacketsOf(input)) {
        packet.opcode == Packet::Tap ? rig.Pump(3) : rig.Say(packet.opcode, ByteSpan(packet.payload));
        rig.Pump();
        // The input holds only the server's side, so the client's choice of a character is made
        // here. It is checked after every packet, because any of them may bring the session to
        // this stage.
        if (rig->Stage() == SessionStage::CharacterListReady) rig->Entry().SelectCharacter("Selvora");
    }
}

/// The whole client in a world, with its windows open. It goes on from input to input, and begins anew when
/// one has ended the session. Unless it `travels`, a change of zone leads to another place in the same.
class WholeWorld {
public:
    explicit WholeWorld(bool travels) : travels_(travels) { Enter(); }
    ~WholeWorld() { Leave(); }

    void Take(ByteSpan input) {
        // Inputs are counted only while the world still stands, since the first condition cuts the
        // second short. The 2000th such input therefore starts in a new world, and one that
        // follows an ended session does so without being counted.
        if (!InWorld() || ++taken_ % InputsInALife == 0) Enter();
        for (Packet& packet : PacketsOf(input)) {
            // The packet before may have ended the session. The rest of the input is then dropped,
            // and the next call enters again.
            if (!InWorld()) return;
            // This has to come before Receive, as it rewrites the payload in place.
            if (packet.opcode == WizZoneChange) Redirect(packet.payload);
            // Tap looks for its buttons and windows in the current world, so the world of the
            // session in front is made current first. InWorld has just shown that the pointer is
            // not null.
            World::Scope scope(*GameSession::InFront()->InWorld());
            if (packet.opcode == Packet::Tap)
                Tap(packet.payload);
            else
                rig_->Receive({packet.opcode, packet.payload});
        }
        Frame(0.3);
        Frame(0.02);
        // A journey is finished within the input that began it, so that the next one does not
        // start halfway.
        if (Travelling()) Arrive();
        // Sent hands over the collected answers and empties the list, which would otherwise grow
        // from input to input.
        rig_->Sent();
    }

private:
    /// What piles up in a world makes it slow.
    static constexpr int InputsInALife = 2000, MostFramesToEnter = 100000;

    // Take and OpenWindows dereference the session's world relying on this, so the check for the
    // world itself must stay among the conditions.
    bool InWorld() const {
        return (*rig_)->Stage() == SessionStage::InWorld && ZoMultiClient::For(&**rig_) &&
               GameSession::InFront()->InWorld();
    }
    bool Travelling() const {
        const ClientSlot* slot = ZoMultiClient::For(&**rig_);
        return slot && slot->Suspended && (*rig_)->Stage() == SessionStage::InWorld;
    }
    /// A zone without a scene stays as it is.
    void Redirect(Bytes& change) {
        // The record holds the kind in byte 0 and the zone in bytes 1 and 2, low byte first.
        // Shorter records and other kinds pass unchanged, so the client still meets them as they
        // came.
        if (change.size() < 3 || change[0] != Moved || FindWorldScene(ReadAt<u16>(change, 1)).empty()) return;
        // Travelling goes back and forth, 81 to 95 to 81, so that each change leads to a zone
        // other than the last one chosen.
        if (travels_) zone_ = zone_ == SmallZone ? OtherSmallZone : SmallZone;
        // Both zone numbers fit into one byte, which is why the high byte can be set to 0. A zone
        // above 255 would need both halves written.
        change[1] = u8(zone_), change[2] = 0;
    }
    void Arrive() {
        // The wait also ends when the client offers a retry, since the journey would otherwise
        // hold it until the frames run out. Whoever is still travelling then gets a new world.
        Await([&] { return !Travelling() || ZoMultiClient::Instance()->Zones().CanRetry(); });
        if (Travelling())
            Enter();
        else if (InWorld())
            OpenWindows();
    }
    void Frame(double seconds) {
        rig_->clock.Pass(seconds);
        client_->Frame();
        // Asking each canvas for its drawing brings the building of the draw lists into the test
        // as well.
        for (Canvas* canvas : Canvas::InOrder()) canvas->Drawing();
    }
    void Await(const std::function<bool()>& condition) {
        // The limit turns a hang into an error: 100000 frames are 2000 seconds on the rig's clock
        // and, with the sleep, at least 100 real ones. The condition is tested before the count,
        // so success after the last frame still counts.
        for (int left = MostFramesToEnter; !condition(); --left) {
            if (!left) throw std::logic_error("the client does not get into its world");
            Frame(0.02);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }

    void Leave() {
        // The client goes before the rig, because it works on the rig's session and keeps its data
        // in the rig's folder. The settings outlive both and are reset so that nothing carries
        // over into the next world.
        client_.reset();
        rig_.reset();
        Settings::Reset();
    }
    void Enter() {
        Leave();
        rig_.emplace();
        // The starting zone is set again here too, as an earlier life may have ended in the other
        // one.
        rig_->Receive(WizZoneChange, Moved, zone_ = SmallZone, u16(500), u16(500), i16(0));
        Introduce(*rig_);
        options_.offscreen = options_.device.developer = true;
        options_.data = rig_->folder.Path();
        options_.content = Tests::Assets();
        Graphics::Watched = false;
        // With LOG set in the environment, lines from Info upwards are shown, otherwise from Error
        // upwards.
        const LogLevel level = std::getenv("LOG") ? LogLevel::Info : LogLevel::Error;
        client_.emplace(options_);
        Log::SetLowestLevel(level);
        Await(ZoPatchGate::LoginReady);

        GameSession::Current().SetActiveSession(&**rig_);
        ZoMultiClient::BeginLoginWorld();
        // The routine advances only when Step is called, so the next wait drives it, one step
        // between two frames, until Step returns false.
        Routine loading = ZoSceneLoader::Load(WorldSceneOf(SmallZone), LoadMode::Single, nullptr,
                                              [] { ZoMultiClient::EndLoginWorld(); });
        Await([&] { return !loading.Step(); });
        Await([&] { return InWorld() && !ZoLoadingScreen::Visible(); });
        OpenWindows();
    }
    static void OpenWindows() {
        World::Scope scope(*GameSession::InFront()->InWorld());
        for (const Ref<ZoWindow>& window : Windows()) window->Open();
        using namespace HudAction;
        for (std::string_view action : {Character, Clan, Inventory, Mail, Minimap, Skills, Store})
            HudActions::Run(action);
    }

    static std::vector<Ref<ZoWindow>> Windows() {
        const auto all = World::Current().FindAll<ZoWindow>();
        return {all.begin(), all.end()};
    }
    /// One of the buttons that are shown, or the opening of a window.
    void Tap(const Bytes& which) {
        // The second byte decides between window and button. Bytes 5 and 8 open a window, the one
        // at 5 % 3 = 2 if there are three; bytes 5 and 1 read as 261 and click button 1 of ten.
        // Without windows, a tap meant for one goes to a button.
        if (which.size() < 2) return;
        // A frame runs first, so that the choice is made among what the packets before have led
        // to.
        Frame(0.02);
        if (const auto windows = Windows(); which[1] % 8 == 0 && !windows.empty())
            return void(windows[which[0] % windows.size()]->Open());
        const auto buttons = World::Current().FindAll<Button>();
        if (!buttons.empty()) buttons[ReadAt<std::uint16_t>(which, 0) % buttons.size()]->Click();
    }

    const bool travels_;
    u16 zone_ = SmallZone;
    std::optional<SessionRig> rig_;
    Options options_;
    std::optional<Client> client_;
    int taken_ = 0;
};

std::function<Reader::Take()> InAWorld(bool travels) {
    // The world is built only when the returned function is called, not when the list of readers
    // is made. A shared pointer holds it, since std::function must be copyable and the world has
    // to live as long as the bound Take.
    return [travels] { return std::bind_front(&WholeWorld::Take, std::make_shared<WholeWorld>(travels)); };
}

std::vector<Bytes> FrameSeeds() {
    Bytes frames;
    const Bytes packed = {7, 0, 0, 0, 12, 0, 0, 0, 0, 0, 0, 0, 2, 1, 2, 3, 0xE0, 0, 2};
    ZoPacketWriter().Encode(WizCompressPacket, packed, frames);
    ZoPacketWriter().Encode(WizChat, AsBytes("merhaba"), frames);
    return {frames};
}

void ToFrames(ByteSpan input) {
    // The same bytes are read twice, as plain frames and as enciphered ones, each time by a new
    // framer.
    for (bool enciphered : {false, true}) {
        ZoPacketFramer framer;
        // Every payload goes to the unpacking whatever its opcode, so an input need not hit the
        // right opcode to reach it.
        framer.PacketParsed = [](ZoPacket packet) { UnpackCompressed(packet.Payload.View()); };
        // Broken framing is expected from such input and does not count as a failure.
        framer.ProtocolError = [](std::string) {};
        const TqCryption cipher({"0123456789ABCDEF", 1, 3, 5, 7}, 9);
        if (enciphered)
            framer.EnableCrypto([&](ByteSpan body) { return cipher.DecodeIncomingEncryptedBody(body); });
        // Feeding in two pieces makes frames arrive split: of 20 bytes, 6 come first and then 14.
        // The framer has to keep the incomplete part between the calls.
        framer.Feed(input.first(input.size() / 3));
        framer.Feed(input.subspan(input.size() / 3));
    }
}

std::vector<Bytes> VoiceSeeds() {
    using namespace RoomProtocol;
    ByteWriter out;
    out.Append(
        Message(Kind::Members, LatinText{"parti"}, u16(1), u8(1), u16(1), LatinText{"a_42"}, GameText{"B"}));
    out.Append(Message(Kind::Answer, true)).Append(Message(Kind::Ping));
    SpeechEncoder encoder;
    SpeechFrame tone;
    // A sawtooth that climbs from -8000 to 7800 in steps of 200 and starts over every 80 samples.
    for (int i = 0; i < SpeechFrameSamples; ++i) tone[i] = std::int16_t(i % 80 * 200 - 8000);
    for (u16 number = 0; number < 4; ++number)
        out.Append(Message(Kind::Speech, u16(1), number, encoder.Encode(tone, {})));
    return {out.Release()};
}

void FromAVoiceRoom(ByteSpan input) {
    SpeechDecoder decoder;
    SpeechFrame frame;
    RoomLine([&](u16 seat, u16 number, ByteSpan packet) {
        decoder.Put(number, packet);
        // The seat number from the input decides how many frames are played after each packet,
        // from none to three: seat 6 gives two, seat 4 none. The decoder thus meets both a growing
        // store and an empty one.
        for (int turns = seat % 4; turns > 0; --turns) decoder.Next(frame);
    }).Receive(input);
}

std::vector<Bytes> ClanMarkSeeds() {
    std::vector<Bytes> seeds;
    // The seed file has the common packet form, but the decoder takes bare bytes, so the opcode is
    // dropped. Each line needs at least one packet.
    for (const Bytes& seed : PacketSeeds("clan_marks.txt")) seeds.push_back(PacketsOf(seed).front().payload);
    return seeds;
}

void ToAClanMark(ByteSpan input) {
    if (const auto mark = DecodeClanMark(input)) Resampled(*mark, 8, 8);
}

/// For a reader that needs nothing.
std::function<Reader::Take()> Each(void (*take)(ByteSpan)) {
    return [take] {
        return [take](ByteSpan input) {
            // A runtime_error is the accepted way to refuse bad input. Other exceptions, such as
            // logic_error, pass through and end up with the caller.
            try {
                take(input);
            } catch (const std::runtime_error&) {
            }
        };
    };
}

}  // namespace

std::vector<Reader> WireReaders() {
    return {{"world", Form::Packets, GameSeeds, InAWorld(false), 100},
            {"travel", Form::Packets, TravelSeeds, InAWorld(true), 2},
            {"session", Form::Packets, GameSeeds, Each(ToASession), 200},
            {"login", Form::Packets, EntrySeeds, Each(ToALogin), 100},
            {"frames", Form::Plain, FrameSeeds, Each(ToFrames), 500},
            {"voice_room", Form::Plain, VoiceSeeds, Each(FromAVoiceRoom), 200},
            {"clan_marks", Form::Plain, ClanMarkSeeds, Each(ToAClanMark), 200}};
}

}  // namespace ZoMobile::Fuzz
