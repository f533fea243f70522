#include "net/connection.h"

#include <gmock/gmock.h>

#include "base/clock.h"
#include "net/opcodes.h"

namespace ZoMobile {

using testing::ElementsAre;

/// A connection without a socket, and what its owner was told.
struct ScriptedConnection : testing::Test {
    ScriptedConnection() {
        ZoConnection::UseScripts([this](auto&, auto made) { script = std::move(made); });
        connection = std::make_unique<ZoConnection>();
        connection->OnConnected.Subscribe([this] { told.push_back("connected"); });
        connection->OnPacketReceived.Subscribe(
            [this](ZoPacket& packet) { told.push_back("packet " + std::to_string(packet.Opcode)); });
        connection->OnProtocolError.Subscribe([this](auto& error) { told.push_back(error); });
        connection->OnDisconnected.Subscribe([this](auto& reason) { told.push_back(reason); });
        connection->Connect("game.test", 15001);
    }
    ~ScriptedConnection() override { ZoConnection::UseScripts(nullptr); }

    std::vector<int> TakeSentOpcodes() {
        std::vector<int> opcodes;
        for (const auto& packet : script->TakeSent()) opcodes.push_back(packet.Opcode);
        return opcodes;
    }

    Clock::Manual clock;
    std::shared_ptr<ZoConnection::Script> script;
    std::unique_ptr<ZoConnection> connection;
    std::vector<std::string> told;
};

TEST_F(ScriptedConnection, TellsWhatHappenedInOrderAndOnlyInPump) {
    script->Receive(7, {});
    script->Drop("connection_closed_by_server");
    EXPECT_THAT(told, ElementsAre());
    connection->Pump();
    EXPECT_THAT(told, ElementsAre("connected", "packet 7", "connection_closed_by_server"));
}

TEST_F(ScriptedConnection, DisconnectCountsAtOnceAndIsToldOnce) {
    connection->Disconnect("bye");
    EXPECT_EQ(connection->Status(), ZoConnection::ConnectionStatus::Disconnected);
    script->Drop("too late");
    connection->Pump();
    EXPECT_THAT(told, ElementsAre("connected", "bye"));
}

TEST_F(ScriptedConnection, AFrameGetsAPartOfAFlood) {
    for (int i = 0; i < 299; ++i) script->Receive(7, {});
    connection->Pump();
    EXPECT_EQ(told.size(), 256u);
    EXPECT_EQ(connection->PendingDispatches(), 44);
    connection->OnPacketReceived.Subscribe([this](auto&) { clock.Pass(0.005); });
    connection->Pump();
    EXPECT_EQ(told.size(), 257u) << "slow handlers: one a frame";
}

TEST_F(ScriptedConnection, SuspensionHoldsGameplayBack) {
    connection->SetGameplaySuspended(true);
    connection->SendRaw(WizZoneChange);
    connection->SetAllowRecoveryZoneAck(true);
    connection->SendRaw(WizChat);
    connection->SendRaw(WizZoneChange);
    connection->SendReconnectAuthentication(ZoByteBuffer());
    EXPECT_THAT(TakeSentOpcodes(), ElementsAre(WizZoneChange, Varlock));
}

TEST_F(ScriptedConnection, SendReportsWhatThePhaseRefuses) {
    EXPECT_TRUE(connection->Send(WizVersionCheck, ZoByteBuffer()));
    EXPECT_FALSE(connection->Send(WizChat, ZoByteBuffer()));
    connection->State().AdvanceTo(GameServerPhase::InGame);
    EXPECT_TRUE(connection->Send(WizChat, ZoByteBuffer()));
    connection->Pump();
    EXPECT_THAT(told, ElementsAre("connected",
                                  "Opcode 0x10 mevcut asamada (AwaitingVersionCheck) gonderilemez - durum "
                                  "makinesi engelledi."));
}

TEST_F(ScriptedConnection, AHandlerMayDestroyTheConnection) {
    connection->OnPacketReceived.Subscribe([this](auto&) { connection.reset(); });
    script->Receive(7, {});
    script->Receive(8, {});
    connection->Pump();
    EXPECT_THAT(told, ElementsAre("connected", "packet 7"));
}

TEST_F(ScriptedConnection, SumsUpEachSecondOfTraffic) {
    for (int opcode : {9, 5, 9, 5, 3}) script->Receive(static_cast<std::uint8_t>(opcode), {});
    connection->OnPacketReceived.Subscribe([this](auto& packet) {
        if (packet.Opcode == 3) clock.Pass(0.002);
    });
    connection->Pump();
    clock.Pass(1.998);
    connection->Pump();
    const auto& metrics = connection->Metrics();
    EXPECT_EQ(metrics.BusiestOpcode, 5) << "the lower of two equals";
    EXPECT_DOUBLE_EQ(metrics.BusiestOpcodePerSecond, 1);
    EXPECT_DOUBLE_EQ(metrics.PacketsPerSecond, 2.5);
    EXPECT_EQ(metrics.SlowestOpcode, 3);
    EXPECT_NEAR(metrics.PeakHandlerMilliseconds, 2, 1e-6);
}

}  // namespace ZoMobile
