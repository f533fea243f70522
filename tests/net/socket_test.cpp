#include <arpa/inet.h>
#include <gmock/gmock.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "net/connection.h"
#include "net/frames.h"
#include "net/opcodes.h"
#include "realm/servers/server_loop.h"

namespace ZoMobile {

using namespace std::chrono_literals;
using testing::ElementsAre;
using testing::StartsWith;

/// Says back whatever it hears; a "quit" packet ends the line.
struct Echo final : Realm::Guest {
    void Receive(ByteSpan bytes) override {
        Write(bytes);
        if (AsText(bytes).find("quit") != std::string_view::npos) Leave();
    }
};

struct Sockets : testing::Test {
    void Watch(ZoConnection& connection) {
        connection.OnConnected.Subscribe([this] { told.push_back("connected"); });
        connection.OnPacketReceived.Subscribe([this](ZoPacket& packet) {
            told.push_back(std::to_string(packet.Opcode) + " " + std::string(AsText(packet.Payload.View())));
        });
        connection.OnProtocolError.Subscribe([this](auto& error) { told.push_back(error); });
        connection.OnDisconnected.Subscribe([this](auto& reason) { told.push_back(reason); });
    }
    void PumpUntil(ZoConnection& connection, std::size_t happenings) {
        for (int i = 0; i < 3000 && told.size() < happenings; ++i) {
            connection.Pump();
            std::this_thread::sleep_for(1ms);
        }
        ASSERT_GE(told.size(), happenings);
    }

    std::vector<std::string> told;
    Realm::ServerLoop loop;
    Realm::Line line = Realm::Line::Good;
    int port = loop.Listen(0, [this] {
        auto guest = std::make_unique<Echo>();
        guest->line = line;
        return guest;
    });
};

TEST_F(Sockets, TalkInFramesUntilTheServerCloses) {
    line = Realm::Line::SingleBytes;
    ZoConnection connection;
    Watch(connection);
    connection.SendRaw(1);
    connection.Connect("127.0.0.1", port);
    connection.Connect("127.0.0.1", port);
    PumpUntil(connection, 1);
    connection.SendRaw(WizChat, ZoByteBuffer(AsBytes("hello")));
    connection.SendRaw(WizChat, ZoByteBuffer(AsBytes("quit")));
    PumpUntil(connection, 4);
    EXPECT_THAT(told, ElementsAre("connected", "16 hello", "16 quit", "connection_closed_by_server"));
    EXPECT_EQ(connection.Status(), ZoConnection::ConnectionStatus::Disconnected);
}

TEST_F(Sockets, CarryLargeFramesBothWays) {
    ZoConnection connection;
    Watch(connection);
    connection.Connect("127.0.0.1", port);
    PumpUntil(connection, 1);
    std::string large(MaxPacketSize - 1, 'x');
    for (int i = 0; i < 50; ++i) connection.SendRaw(1, ZoByteBuffer(AsBytes(large)));
    PumpUntil(connection, 51);
    EXPECT_EQ(told.back(), "1 " + large);
}

/// Answers the first word with more small packets than anybody can take, every other one broken, and counts
/// what it hears.
struct Flood final : Realm::Guest {
    static constexpr int Packets = 400'000;
    static inline std::atomic<int> heard;

    void Receive(ByteSpan) override {
        if (heard++) return;
        ZoPacketWriter writer;
        Bytes frames;
        for (int i = 0; i < Packets; ++i) {
            writer.Encode(7, {}, frames);
            frames.back() ^= i & 1;
        }
        Write(frames);
    }
};

TEST_F(Sockets, HoldAFloodBackAndStillWrite) {
    const int flooding = loop.Listen(0, [] { return std::make_unique<Flood>(); });
    ZoConnection connection;
    Watch(connection);
    connection.Connect("127.0.0.1", flooding);
    PumpUntil(connection, 1);
    connection.SendRaw(1);
    for (int before = 0, still = 0; still < 50; std::this_thread::sleep_for(2ms)) {
        const int waiting = connection.PendingDispatches();
        still = waiting > 0 && waiting == std::exchange(before, waiting) ? still + 1 : 0;
    }
    EXPECT_LT(connection.PendingDispatches(), Flood::Packets);
    connection.SendRaw(1);
    for (int i = 0; i < 3000 && Flood::heard < 2; ++i) std::this_thread::sleep_for(1ms);
    EXPECT_EQ(Flood::heard, 2);
    PumpUntil(connection, 1 + Flood::Packets);
}

TEST_F(Sockets, SayWhyTheyCannotConnect) {
    ZoConnection connection;
    Watch(connection);
    connection.Connect("127.0.0.1", 1);
    PumpUntil(connection, 1);
    EXPECT_THAT(told, ElementsAre(StartsWith("socket_error: ")));
    EXPECT_EQ(connection.Status(), ZoConnection::ConnectionStatus::Faulted);
}

TEST(TcpStream, GivesUpOnAHostThatSaysNothing) {
    // A full queue of a server that accepts nobody swallows whoever comes next.
    int deaf = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(deaf, reinterpret_cast<sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(deaf, 0), 0);
    getsockname(deaf, reinterpret_cast<sockaddr*>(&address), &size);
    int port = ntohs(address.sin_port);
    WakeSignal cancel;
    TcpStream first = TcpStream::Connect("127.0.0.1", port, 1s, cancel);
    try {
        TcpStream::Connect("127.0.0.1", port, 30ms, cancel);
        ADD_FAILURE() << "connected";
    } catch (const ConnectTimeout& error) {
        EXPECT_EQ(error.what(), "TCP connection timed out (127.0.0.1:" + std::to_string(port) + ")");
    }
    cancel.Wake();
    EXPECT_THROW(TcpStream::Connect("127.0.0.1", port, 1s, cancel), Cancelled);
    close(deaf);
}

}  // namespace ZoMobile
