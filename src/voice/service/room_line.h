#pragma once

#include <mutex>
#include <optional>
#include <vector>

#include "net/tcp_stream.h"
#include "voice/service/room_protocol.h"

namespace ZoMobile {

/// One connection to a voice room, on a thread of its own that nobody waits for. It keeps only the newest of
/// what the room has said, so nothing piles up however much that is.
class RoomLine {
public:
    struct Place {
        std::string host;
        int port = RoomProtocol::DefaultPort;
        std::string certificateSha256;  ///< without one the system must trust the certificate
    };
    struct Member {
        std::uint16_t seat = 0;
        std::string id, name;
    };
    struct Members {
        std::string channel;
        std::uint16_t ownSeat = 0;
        std::vector<Member> all;  ///< none for one who was put out
    };
    /// Called on the line's thread.
    using Hearing = std::function<void(std::uint16_t seat, std::uint16_t number, ByteSpan packet)>;

    explicit RoomLine(Hearing hearing) : hearing_(std::move(hearing)) {}
    static std::shared_ptr<RoomLine> Open(Place place, Hearing hearing);
    void Close(const std::string& why);

    /// Its answer takes the place of the last one.
    void Ask(ByteSpan message);
    void Send(ByteSpan message);
    /// Dropped while the line cannot keep up: late speech is worth nothing.
    void Speak(std::uint16_t number, ByteSpan packet);

    /// Why it has ended, once it has.
    std::optional<std::string> Ended();
    /// Whether the room has agreed, once it has answered.
    std::optional<bool> Agreed();
    /// Once for each change.
    std::optional<Members> TakeMembers();
    /// Whether a ping came back since the last call.
    bool TakePing();

    /// What has come from the room. Throws on what is no message.
    void Receive(ByteSpan bytes);

private:
    void Run(const Place& place);
    void Carry(TcpStream& stream);
    void Read(RoomProtocol::Kind kind, ZoByteBuffer& in);

    Hearing hearing_;
    RoomProtocol::Splitter splitter_;
    WakeSignal wake_, cancel_;
    std::mutex guard_;
    Bytes outbox_;
    std::optional<std::string> ended_;
    std::optional<bool> agreed_;
    std::optional<Members> members_;
    bool pinged_ = false;
};

}  // namespace ZoMobile
