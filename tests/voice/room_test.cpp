/*
 * Tries the voice room of a practice realm with real clients over local sockets, up to three at
 * once. Until drives it: each round runs posted work, pumps the sessions and ticks the clients, so
 * a wait without it would stand still. Time limits follow the manual clock, which moves only when
 * a test passes time, while waiting for sockets uses real milliseconds. Gather builds the usual
 * scene of two players in one party and its channel; LogIn brings in a lone third client with
 * tokens of the test's choosing. The last test floods a listener without a room.
 */
#include <gmock/gmock.h>

#include <thread>

#include "base/async/main_thread.h"
#include "base/clock.h"
#include "base/deployment.h"
#include "base/files.h"
#include "base/settings.h"
#include "net/certificates.h"
#include "realm/party/parties.h"
#include "realm/party/voice.h"
#include "realm/realm.h"
#include "session/entry/account.h"
#include "session/entry/entry.h"
#include "session/session.h"
#include "tests/voice/voice_player.h"

namespace ZoMobile {

namespace {

using namespace std::chrono_literals;
using Realm::VoiceRoom;
using RoomProtocol::Kind;
using RoomProtocol::Message;
using testing::HasSubstr;

/// Our service on real sockets. The clock stands still, so that no time limit depends on the machine.
struct RoomTest : testing::Test {
    RoomTest() {
        Settings::Reset();
        Files::SetPersistentFolder(folder.Path());
    }
    ~RoomTest() override {
        // Done while the realm still lives; the trusted certificates are shared by the process and
        // must not reach the next test.
        for (auto& session : sessions) session->Disconnect();
        Certificates::Use({});
    }

    bool Until(const std::function<bool()>& condition) {
        // 60000 rounds of at least 1 ms: it gives up after a minute or more of real time, since
        // the manual clock cannot end it.
        for (int i = 0; i < 60000; ++i) {
            MainThread::RunPosted();
            for (auto& session : sessions) session->Pump();
            for (VoicePlayer& player : players) player.backend.Tick();
            if (condition()) return true;
            std::this_thread::sleep_for(1ms);
        }
        return false;
    }
    /// Why it failed; empty when it did not.
    std::string Run(Routine routine) {
        try {
            // Step is the condition here, so the routine advances once a round, after the clients
            // have ticked; what it throws comes back as text.
            return Until([&] { return !routine.Step(); }) ? "" : "it never ends";
        } catch (const std::exception& error) {
            return error.what();
        }
    }
    void InRoom(const std::function<void(VoiceRoom&)>& work) {
        // Callers read what work has written as soon as this returns, so Do may not come back
        // before work is done.
        realm.Do([&](Realm::GameWorld& world) { work(world.Get<Realm::PartyVoice>().room); });
    }

    Ref<TarrowOnlineSession> Enter(const char* account, const char* password, const char* character) {
        const auto session = sessions.emplace_back(MakeAsset<TarrowOnlineSession>());
        session->Account().Login("127.0.0.1", realm.LoginPort(), account, password);
        EXPECT_TRUE(Until([&] { return session->Stage() == SessionStage::CharacterListReady; }));
        session->Entry().SelectCharacter(character);
        EXPECT_TRUE(Until([&] { return session->Stage() == SessionStage::InWorld; }));
        return session;
    }
    /// Selvora and Yelvara, in one party and its channel.
    void Gather() {
        Enter("deneme", "liman42", "Selvora");
        Enter("deneme3", "sahil99", "Yelvara");
        // FindHero is dereferenced next, so both heroes must be in the world first; the party must
        // stand before its channel is joined.
        ASSERT_TRUE(Until([&] {
            bool there = false;
            realm.Do([&](Realm::GameWorld& world) { there = world.Players().size() == 2; });
            return there;
        }));
        realm.Do([](Realm::GameWorld& world) {
            world.Get<Realm::Parties>().Join(*world.FindHero("Selvora"), *world.FindHero("Yelvara"));
        });
        ASSERT_EQ(Run(selvora.Join(sessions[0])), "");
        ASSERT_EQ(Run(yelvara.Join(sessions[1])), "");
        ASSERT_TRUE(Until([&] { return selvora.backend.Participants().size() == 2; }));
    }
    /// Selvora speaks until Yelvara's mixer has it.
    bool SheIsHeard() {
        return Until([&] {
            selvora.mouth.Say(SpeechLike, TickSamples);
            // With the millisecond in Until this makes a round about one tick long in real time.
            std::this_thread::sleep_for(9ms);
            return ListenATick() > Audible && yelvara.Hears("Selvora");
        });
    }

    /// The third player, with the tokens that the test makes up, or those of the room.
    Routine LogIn(std::string server,
                  std::function<std::string(VoiceRoom&, std::string user)> token = nullptr) {
        co_await third.backend.InitializeAsync(
            {1, server, VoiceRoom::Domain}, [=, this](auto, auto user, auto) {
                std::string made;
                // Asked for each token the client needs; without a maker the room gives one that
                // names no channel, good for a login but not for a join.
                InRoom([&](VoiceRoom& room) { made = token ? token(room, user) : room.Token(user, ""); });
                return Answer<VoiceToken>::Of(made);
            });
        co_await third.backend.LoginAsync("ben", "Ben");
    }
    VoiceRoom& Room() {
        VoiceRoom* found = nullptr;
        InRoom([&](VoiceRoom& room) { found = &room; });
        return *found;
    }

    Files::TemporaryFolder folder;
    Clock::Manual clock;
    // Stands before the sessions and clients, so it is destroyed after them.
    Realm::PracticeRealm realm;
    std::vector<Ref<TarrowOnlineSession>> sessions;
    VoicePlayer players[3];
    VoicePlayer &selvora = players[0], &yelvara = players[1], &third = players[2];
};

}  // namespace

TEST_F(RoomTest, APartyHearsEachOtherAndNobodyElseDoes) {
    Gather();
    EXPECT_TRUE(selvora.backend.Participants().at("Selvora").IsSelf);
    EXPECT_FALSE(selvora.backend.Participants().at("Yelvara").IsSelf);

    // He is logged in, but gets no token for their channel.
    EXPECT_EQ(Run(third.Join(Enter("deneme2", "cinar17", "Tuvarin"))), "");
    EXPECT_THAT(Run(third.backend.JoinAsync(selvora.backend.Channel())), HasSubstr("belirteci alınamadı"));
    std::atomic<int> overheard = 0;
    const auto line = RoomLine::Open({"127.0.0.1", Room().Port(), Room().GetCertificate().Fingerprint()},
                                     [&](auto...) { ++overheard; });
    // A login token names no channel, so the same one gets the line in but not into the channel.
    const std::string token = Room().Token(RoomProtocol::Address("ben", VoiceRoom::Domain), "");
    line->Send(Message(Kind::Login, LatinText{"ben"}, GameText{"Ben"}, LatinText{token}));
    ASSERT_TRUE(Until([&] { return line->Agreed() == true; }));
    line->Ask(Message(Kind::Join, LatinText{selvora.backend.Channel()}, LatinText{token}));
    EXPECT_TRUE(Until([&] { return line->Agreed() == false; }));

    EXPECT_TRUE(SheIsHeard());
    // An answered ping shows that the refused line still works, so hearing nothing means that
    // nothing was sent to it.
    line->Send(Message(Kind::Ping));
    EXPECT_TRUE(Until([&] { return line->TakePing(); }));
    line->Close("");
    EXPECT_EQ(overheard, 0);

    EXPECT_EQ(Run(yelvara.backend.LeaveAsync()), "");
    EXPECT_TRUE(
        Until([&] { return !yelvara.mouth.MicrophoneOpen() && selvora.backend.Participants().size() == 1; }));
}

TEST_F(RoomTest, ANeighbourRepeatsWhatItHears) {
    Gather();
    realm.Do([](Realm::GameWorld& world) {
        world.Get<Realm::Parties>().Join(*world.FindHero("Selvora"), *world.FindHero("Korhen"));
    });
    EXPECT_TRUE(Until([&, tick = 0]() mutable {
        // Speech for 30 of 150 ticks leaves pauses in which an answer can come. No client of this
        // test is Korhen, so the voice must come from the realm.
        selvora.mouth.Say(tick++ % 150 < 30 ? SpeechLike : Silence, TickSamples);
        std::this_thread::sleep_for(9ms);
        ListenATick();
        return selvora.Hears("Korhen");
    }));
}

TEST_F(RoomTest, WrongExpiredAndForeignTokensAreRefused) {
    const Log::Capture log;
    using Maker = std::function<std::string(VoiceRoom&, std::string)>;
    // In turn: made up, expired two seconds ago, made for another user, and issued by another
    // room. All get the same refusal.
    const Maker tokens[] = {[](auto&, auto) { return "2000000000.gizli"; },
                            [](auto& room, auto user) { return room.Token(user, "", Realm::Now() - 2); },
                            [](auto& room, auto user) { return room.Token("x" + user, ""); },
                            [](auto&, auto user) { return VoiceRoom().Token(user, ""); }};
    for (const Maker& token : tokens)
        EXPECT_EQ(Run(LogIn(Room().Address(), token)), "ses sunucusu girişi reddetti");
    EXPECT_FALSE(log.Has("gizli"));
    EXPECT_EQ(Run(LogIn(Room().Address())), "");
}

TEST_F(RoomTest, TheCertificateIsPinnedOrTrustedForItsName) {
    const auto trusted = folder.Path() / "trusted.pem";
    Files::Replace(trusted, Room().GetCertificate().Pem());
    auto refusal = [&](std::string host, std::string pin) {
        const auto line = RoomLine::Open({host, Room().Port(), pin}, nullptr);
        line->Send(Message(Kind::Login, LatinText{"ben"}, GameText{""}, LatinText{""}));
        // Any answer will do, even a refused login: it proves that the certificate was accepted.
        // Close keeps an earlier reason, so "none" comes back only when the line had not ended by
        // itself.
        Until([&] { return line->Ended() || line->Agreed(); });
        line->Close("none");
        return *line->Ended();
    };
    EXPECT_THAT(refusal("localhost", std::string(64, '0')), HasSubstr("not the pinned one"));
    EXPECT_THAT(refusal("localhost", ""), HasSubstr("not trusted"));
    Certificates::Use(trusted);
    // The trusted file alone is not enough, the host must match the certificate's name too.
    EXPECT_THAT(refusal("127.0.0.1", ""), HasSubstr("not trusted"));
    EXPECT_EQ(refusal("localhost", ""), "none");
}

TEST_F(RoomTest, ALostLineIsRestoredWhateverEndedIt) {
    Gather();
    int recoveries = 0;
    for (VoicePlayer& player : players)
        player.backend.Changed.Subscribe([&, was = false]() mutable {
            // Counts the step from recovering to not recovering; was holds each client's state at
            // its last change.
            if (std::exchange(was, player.backend.Recovering()) && !player.backend.Recovering()) ++recoveries;
        });
    const std::function<void(Realm::TlsGuest&)> mishaps[] = {
        [](auto& guest) { guest.Leave(); }, [](auto& guest) { guest.Say(AsBytes("this is no message")); },
        [](auto& guest) {
            guest.Say(Message(Kind::Members, LatinText{"x"}, std::uint16_t(1), std::uint8_t(200)));
        }};
    for (int count = 0; const auto& mishap : mishaps) {
        // A line that has held this long is restored without a pause.
        clock.Pass(10);
        InRoom([&](VoiceRoom& room) { room.ForEachGuest(mishap); });
        // Two of the three clients are logged in, so each mishap adds two: 2, 4, 6.
        count += 2;
        ASSERT_TRUE(Until([&] { return recoveries == count; }));
        EXPECT_TRUE(SheIsHeard());
    }
}

TEST_F(RoomTest, ARoomThatKeepsHangingUpIsGivenUp) {
    ASSERT_EQ(Run(LogIn(Room().Address())), "");
    auto hangUp = [&] {
        InRoom([](VoiceRoom& room) { room.ForEachGuest([](auto& guest) { guest.Leave(); }); });
    };
    // The pause doubles because no line holds for long: the clock moves by these pauses only. The
    // fifth hang-up ends in a logout without more time.
    for (double pause : {0, 1, 2, 4}) {
        hangUp();
        ASSERT_TRUE(Until([&] { return third.backend.Recovering(); }));
        clock.Pass(pause);
        ASSERT_TRUE(Until([&] { return !third.backend.Recovering(); }));
        ASSERT_TRUE(third.backend.LoggedIn());
    }
    hangUp();
    EXPECT_TRUE(Until([&] { return !third.backend.LoggedIn(); }));
}

TEST_F(RoomTest, WhoIsPutOutDoesNotJoinAgainAtOnce) {
    int tokens = 0;
    const auto counted = [&](VoiceRoom& room, std::string user) {
        // The first token is for the login and names no channel; later ones allow the channel, so
        // the room lets the client in and puts it out only for want of a party.
        return room.Token(user, tokens++ ? RoomProtocol::Address("kimsesiz", VoiceRoom::Domain) : "");
    };
    ASSERT_EQ(Run(LogIn(Room().Address(), counted)), "");
    // No party has this channel.
    ASSERT_EQ(Run(third.backend.JoinAsync("kimsesiz")), "");
    ASSERT_TRUE(Until([&] { return third.backend.Channel().empty(); }));
    Routine again = third.backend.JoinAsync("kimsesiz");
    // The clock stands still, so the join must still be waiting: a third token would show that it
    // went ahead.
    for (int frame = 0; frame < 10; ++frame) again.Step();
    EXPECT_EQ(tokens, 2);
    clock.Pass(3);
    EXPECT_EQ(Run(std::move(again)), "");
}

TEST_F(RoomTest, SilenceEndsInALogoutWhenTheRoomStaysAway) {
    ASSERT_EQ(Run(LogIn(Room().Address())), "");
    InRoom([](VoiceRoom& room) {
        // The guests are not hung up, they just fall silent, so the client has to notice by
        // itself.
        room.closed = true;
        room.ForEachGuest([](auto& guest) { guest.line = Realm::Line::Silent; });
    });
    bool recovered = false;
    EXPECT_TRUE(Until([&] {
        // Time runs within the wait, so the limits pass in few rounds; recovered remembers a state
        // that is over by the end.
        clock.Pass(0.5);
        recovered |= third.backend.Recovering();
        return !third.backend.LoggedIn();
    }));
    EXPECT_TRUE(recovered);
    EXPECT_FALSE(third.backend.Recovering());
    EXPECT_EQ(third.backend.User(), "");
}

TEST_F(RoomTest, AServerThatNeverAnswersFailsTheLoginInTime) {
    struct Mute final : Realm::Guest {
        void Receive(ByteSpan) override {}
    };
    Realm::ServerLoop loop;
    Routine login = LogIn("127.0.0.1:" + std::to_string(loop.Listen(0, std::make_unique<Mute>)));
    // Stepped by hand, one second each, so the error has to come within 15 s of the manual clock.
    EXPECT_THROW(for (int second = 0; second < 15; ++second)(clock.Pass(1), login.Step()), VoiceError);
}

TEST(ChannelSound, AFloodOfNoiseIsCutShort) {
    ChannelSound listener([](int) { return nullptr; });
    listener.Wish({.seats = {{1, 1}}, .inChannel = true});
    Bytes noise(RoomProtocol::LongestSpeech);
    for (std::uint32_t i = 0; i < 20000; ++i) {
        // The first byte changes with each packet and one more in turn, the product wrapping as
        // unsigned; the same noise comes in each run.
        noise[i % noise.size()] = noise[0] = std::uint8_t(i * 2654435761u >> 13);
        listener.Hear(1, std::uint16_t(i), noise);
        // Played once per 500 packets, the listener falls far behind; the 60 ticks after must be
        // enough to empty what it kept.
        if (i % 500 == 0) listener.Work(), ListenATick();
    }
    for (int tick = 0; tick < 60; ++tick) listener.Work(), ListenATick();
    EXPECT_EQ(listener.EnergyOf(1), 0);
}

}  // namespace ZoMobile
