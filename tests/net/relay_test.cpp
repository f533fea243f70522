#include <fmt/core.h>
#include <gmock/gmock.h>

#include <thread>

#include "base/deployment.h"
#include "base/log.h"
#include "net/connection.h"
#include "net/tcp_stream.h"
#include "tests/net/relay_server.h"

namespace ZoMobile {

using namespace std::chrono_literals;
using testing::Contains;
using testing::ElementsAre;
using testing::StartsWith;

constexpr int ClosedPort = 1;

/// Connects to a login server that cannot be reached directly, says "hello" and returns what happens.
static std::vector<std::string> TalkBy(const RelayServer& relay, const std::string& fingerprint) {
    Deployment::Use(fmt::format(R"({{"servers": {{"loginPort": {}}},
        "relay": {{"port": {}, "serverName": "relay.test", "certificateSha256": "{}", "preamble": "5A01FF02"}}}})",
                                ClosedPort, relay.Port(), fingerprint));
    std::vector<std::string> told;
    ZoConnection connection;
    connection.OnConnected.Subscribe([&] { connection.SendRaw(1, ZoByteBuffer(AsBytes("hello"))); });
    connection.OnPacketReceived.Subscribe(
        [&](ZoPacket& packet) { told.emplace_back(AsText(packet.Payload.View())); });
    connection.OnDisconnected.Subscribe([&](auto& reason) { told.push_back(reason); });
    connection.Connect("127.0.0.1", ClosedPort);
    for (int i = 0; i < 3000 && told.empty(); ++i) {
        connection.Pump();
        std::this_thread::sleep_for(1ms);
    }
    Deployment::Use("{}");
    return told;
}

TEST(Relay, CarriesTheConversationBehindThePinnedCertificate) {
    RelayServer relay(true);
    Log::Capture log;
    EXPECT_THAT(TalkBy(relay, relay.Fingerprint()), ElementsAre("hello"));
    EXPECT_THAT(relay.Preambles(), ElementsAre("Z\x01\xFF\x02\x01"));
    EXPECT_TRUE(log.Has("ZOMOBILE_BRIDGE: köprü açık (TLS, hedef 1)"));
}

TEST(Relay, WithoutTlsIsTakenAsItIs) {
    RelayServer relay(false);
    EXPECT_THAT(TalkBy(relay, std::string(64, '0')), ElementsAre("hello"));
    EXPECT_THAT(relay.Preambles(), Contains("Z\x01\xFF\x02\x01"));
}

TEST(Relay, ThatHasHungUpIsAnErrorAndNotTheEndOfTheClient) {
    RelayServer relay(true);
    const WakeSignal never;
    TcpStream stream = TcpStream::Connect("127.0.0.1", relay.Port(), 5s, never);
    stream.StartTls("relay.test", relay.Fingerprint(), 5s, never);
    auto talkOn = [&] {
        for (int i = 0; i < 3000; ++i) {
            stream.Write(AsBytes("no relay takes this"));
            std::this_thread::sleep_for(1ms);
        }
    };
    EXPECT_THROW(talkOn(), SocketError);
}

TEST(Relay, WithAForeignCertificateGetsNothingAtAll) {
    RelayServer relay(true);
    EXPECT_THAT(TalkBy(relay, std::string(64, '0')), ElementsAre(StartsWith("socket_error: ")));
    EXPECT_THAT(relay.Preambles(), ElementsAre());
}

}  // namespace ZoMobile
