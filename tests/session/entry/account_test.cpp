/*
 * Drives the login from its first request to the choice of a game server, with the rig answering
 * for the servers. The fixture stops just after the login request has gone out; from there a test
 * answers it, reads what the client sends next and checks stage, error text and chosen server.
 * Password encoding and the choice of kick-out hosts are tested without a login.
 */
#include "session/entry/account.h"

#include <gtest/gtest.h>

#include "base/deployment.h"
#include "session/entry/kick_out.h"
#include "session/entry/password_codec.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

namespace {

constexpr u8 Version = 0x01, Key = 0xF2, LoginRequest = 0xF3, ServerList = 0xF5;

/// A session that has just sent its login request.
struct LoginTest : testing::Test {
    // The version and key answers bring the client to its login request. The last Sent empties
    // what has piled up, so tests see only what their own answers cause.
    LoginTest() {
        rig->OnError.Subscribe([this](const std::string& text) { error = text; });
        rig->Account().Login("192.0.2.1", 15100, "deneme", "liman");
        rig.Pump();
        rig.Say(Version, i16(1));
        rig.Say(Key, u64(1));
        rig.Sent();
    }
    void Refuse(u8 result) { rig.Say(LoginRequest, u16(0), result); }
    static WirePacket Request(std::string_view password) {
        return Packet(LoginRequest, LatinText{"deneme"}, LatinText{password});
    }

    SessionRig rig{SessionStage::Idle};
    std::string error;
};

ZoByteBuffer Server(std::string_view ip, std::string_view name) {
    LatinText none{""};
    return ZoByteBuffer::Of(none, LatinText{ip}, LatinText{name}, i16(5), i16(1), i16(2), i16(900), u32(0),
                            none, none, none, none);
}

}  // namespace

TEST(PasswordCodec, WritesSevenDigitsForEveryFourLetters) {
    SessionRig rig(SessionStage::Idle);  // its keys leave every bit where it is
    EXPECT_EQ(PcPasswordCodec::Encode(""), "");
    EXPECT_EQ(PcPasswordCodec::Encode("A"), "T100000");
    // Four letters form one little-endian number, written in base 36 with the lowest digit first.
    // The fifth letter, n, is 110 = 2 + 3 * 36, hence 23 and five zeros.
    EXPECT_EQ(PcPasswordCodec::Encode("liman"), "KUA61R02300000");

    std::string bits = "31";
    // Entry i names the place that bit i moves to. The addend is -1 in 32 bits, so 65 becomes 64,
    // whose bit 6 moves to place 5 and gives 32, the digit W.
    for (int bit = 0; bit < 31; ++bit) bits += "," + std::to_string(bit);  // one place down
    Deployment::Use(R"({"password": {"addend": 4294967295, "bits": [)" + bits + "]}}");
    EXPECT_EQ(PcPasswordCodec::Encode("A"), "W000000");  // (65 - 1) / 2
    Deployment::Use(R"({"password": {"addend": 1, "bits": [0, 0, 1]}})");
    // Use accepts this table; it is Encode that throws on three entries that name place 0 twice.
    EXPECT_THROW(PcPasswordCodec::Encode("A"), DataError);
}

TEST_F(LoginTest, WalksThroughTheLoginServerIntoTheFirstGameServer) {
    rig.Say(LoginRequest, u16(0), u8(1));
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(ServerList, u16(1))));
    // In Latin-1, þ and ý are the bytes 0xFE and 0xFD, which Turkish code pages read as ş and ı.
    rig.Say(ServerList, u16(0), u8(2), Server("192.0.2.2", "Tarrow").View(),
            Server("192.0.2.3", "Iþýk").View());
    EXPECT_EQ(rig->Stage(), SessionStage::GameVersionCheck);
    EXPECT_EQ(rig->Account().Servers()[1].Name, "Işık");
    EXPECT_EQ(rig->Account().Servers()[0].PlayerCap, 900);
    EXPECT_EQ(rig.servers.back()->Host(), "192.0.2.2");
    EXPECT_EQ(rig.servers.back()->Port(), 15001);
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizVersionCheck)));
    EXPECT_EQ(error, "");  // the end of the login connection is none
}

TEST_F(LoginTest, EntersThePreferredServerOrWaitsForAChoice) {
    int lists = 0;
    rig->Account().OnServerListReceived.Subscribe([&](auto&) { ++lists; });
    rig->Account().AutoSelectServer = false;
    rig->Account().PreferredServerIp = "192.0.2.3";
    rig->Account().PreferredServerName = "ostval";  // names are compared exactly
    auto say = [&] {
        rig.Say(ServerList, u16(0), u8(2), Server("192.0.2.2", "Tarrow").View(),
                Server("192.0.2.3", "Ostval").View());
    };
    // No exact match and no automatic choice, so the list goes to the player. The second list
    // holds a match and is acted on without the event, so lists stays at 1.
    say();
    EXPECT_EQ(rig->Stage(), SessionStage::ServerListReady);
    EXPECT_EQ(lists, 1);
    rig->Account().PreferredServerIp = "192.0.2.3";
    rig->Account().PreferredServerName = "Ostval";
    say();
    EXPECT_EQ(lists, 1);
    EXPECT_EQ(rig->Account().ChosenServer().Name, "Ostval");
    rig->Account().ConnectToServer(0);  // too late
    EXPECT_EQ(rig->Account().ChosenServer().Name, "Ostval");
}

TEST_F(LoginTest, ARefusedPasswordIsTriedOnceAsItIs) {
    // The first refusal is not shown to the player: it makes the client send the password
    // unencoded. Only the second one becomes an error.
    Refuse(3);
    EXPECT_THAT(rig.Sent(), ElementsAre(Request("liman")));
    EXPECT_EQ(rig->Stage(), SessionStage::LoggingIn);
    Refuse(3);
    EXPECT_EQ(error, "Kullanici adi veya sifre hatali (kod: 0x03)");
    rig.servers.back()->Drop("closed");  // that is no news
    rig.Pump();
    EXPECT_EQ(error, "Kullanici adi veya sifre hatali (kod: 0x03)");
    EXPECT_EQ(rig->StatusMessage(), error);
    EXPECT_EQ(rig->Stage(), SessionStage::Failed);
}

TEST_F(LoginTest, AnAccountInGameIsKickedOutAndTriedAgain) {
    std::string notice;
    rig->Account().OnLoginNotice.Subscribe([&](const std::string& text) { notice = text; });
    // Kept because back() will soon be the kick-out connection, while the retries still go over
    // this one.
    auto login = rig.servers.back();

    // The server names a private host and port 0, so the kick-out goes to the login host and port
    // 15001 instead.
    rig.Say(LoginRequest, u16(0), u8(5), LatinText{"192.168.0.4"}, u16(0), LatinText{""});
    ASSERT_EQ(rig.servers.size(), 2u);
    EXPECT_EQ(rig.servers.back()->Host(), "192.0.2.1");  // a private address cannot be reached from here
    EXPECT_EQ(rig.servers.back()->Port(), 15001);
    rig.Pump();
    EXPECT_THAT(rig.Sent(), ElementsAre(Packet(WizKickout, LatinText{"deneme"})));
    EXPECT_TRUE(notice.ends_with("(1/6)"));

    // Nothing is sent 2.4 seconds after a refusal, and one request by 2.6. The sixth retry is
    // refused too, and that ends in the error.
    for (int retry = 1; retry <= 6; ++retry) {
        rig.Pump(2.4);
        EXPECT_TRUE(login->TakeSent().empty());
        rig.Pump(0.2);
        ASSERT_EQ(login->TakeSent().size(), 1u);
        login->Receive(LoginRequest, Packet(0, u16(0), u8(5)).payload);
        rig.Pump();
    }
    EXPECT_EQ(rig.servers.size(), 3u);  // asked twice at most
    EXPECT_EQ(error, "Hesap hâlâ oyunda görünüyor; biraz bekleyip tekrar deneyin (kod: 0x05)");
}

TEST(KickOut, OnlyAddressesOfTheOpenNetworkAreUsed) {
    // The edges matter: after 172, only second numbers 16 to 31 are private, so 15 and 32 pass.
    for (const char* host : {"game.example", "172.32.0.1", "172.15.0.1", "192.167.1.1", "2001:db8::1"})
        EXPECT_TRUE(KickOut::UsableHost(host)) << host;
    for (const char* host :
         {"", "10.1.2.3", "172.16.0.1", "172.31.9.9", "192.168.1.1", "127.0.0.1", "0.1.1.1", "::1"})
        EXPECT_FALSE(KickOut::UsableHost(host)) << host;
}

TEST_F(LoginTest, NothingCountsAfterDisconnect) {
    auto login = rig.servers.back();
    rig->Disconnect();
    EXPECT_EQ(rig->Account().ReloginPassword(), "");
    // The held connection still delivers after the disconnect, but neither this answer nor the
    // drop may touch error or stage.
    login->Receive(LoginRequest, Packet(0, u16(0), u8(2)).payload);
    login->Drop("late");
    rig.Pump();
    EXPECT_EQ(error, "");
    EXPECT_EQ(rig->Stage(), SessionStage::LoggingIn);
}

}  // namespace ZoMobile
