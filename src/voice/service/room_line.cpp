/*
 * Carries messages to and from a voice room over one TLS stream, on a detached thread that Open
 * starts. Callers append bytes to outbox_ and wake the thread; Carry writes them, and passes what
 * it reads through Receive and the splitter to Read. Read leaves the news in fields under guard_
 * for the owner to poll. The first Close settles the reason that Ended returns, and Carry stops
 * once it sees it.
 */
#include "voice/service/room_line.h"

#include "base/async/threads.h"

namespace ZoMobile {

using namespace std::chrono_literals;
using RoomProtocol::Kind;

/// Whoever opens the line gives up sooner; this only ends the thread.
static constexpr auto ConnectLimit = 60s;
/// Half a second of speech; and some forty times what a full party says.
static constexpr std::size_t MostUnsent = 2048, MostPerSecond = 1 << 20;

std::shared_ptr<RoomLine> RoomLine::Open(Place place, Hearing hearing) {
    auto line = std::make_shared<RoomLine>(std::move(hearing));
    // The thread shares ownership of the line, so letting go of the returned pointer does not end
    // it; Close or a failing stream does.
    StartThread("ZoVoiceLine", [line, place] { line->Run(place); }).detach();
    return line;
}

void RoomLine::Close(const std::string& why) {
    std::lock_guard lock(guard_);
    if (!ended_) ended_ = why;
    // Read calls hearing_ under the same lock, so once Close has returned it is not called again
    // and what it points to may go.
    hearing_ = nullptr;
    // The thread may still be connecting or already be waiting for data, so both signals are
    // given.
    cancel_.Wake();
    wake_.Wake();
}

void RoomLine::Ask(ByteSpan message) {
    {
        std::lock_guard lock(guard_);
        // Cleared before the message leaves, or the answer to an earlier question could pass for
        // this one's.
        agreed_.reset();
    }
    Send(message);
}

void RoomLine::Send(ByteSpan message) {
    std::lock_guard lock(guard_);
    if (ended_) return;
    outbox_.insert(outbox_.end(), message.begin(), message.end());
    wake_.Wake();
}

void RoomLine::Speak(std::uint16_t number, ByteSpan packet) {
    // The lock ends with this statement; Send takes the same mutex and would otherwise deadlock.
    if (std::lock_guard lock(guard_); outbox_.size() > MostUnsent) return;
    Send(RoomProtocol::Message(Kind::Speech, number, packet));
}

std::optional<std::string> RoomLine::Ended() {
    std::lock_guard lock(guard_);
    return ended_;
}

std::optional<bool> RoomLine::Agreed() {
    std::lock_guard lock(guard_);
    return agreed_;
}

std::optional<RoomLine::Members> RoomLine::TakeMembers() {
    std::lock_guard lock(guard_);
    return std::exchange(members_, {});
}

bool RoomLine::TakePing() {
    std::lock_guard lock(guard_);
    return std::exchange(pinged_, false);
}

// ---- On its thread

void RoomLine::Run(const Place& place) {
    try {
        TcpStream stream = TcpStream::Connect(place.host, place.port, ConnectLimit, cancel_);
        if (place.certificateSha256.empty())
            stream.StartTrustedTls(place.host, ConnectLimit, cancel_);
        else
            stream.StartTls(place.host, place.certificateSha256, ConnectLimit, cancel_);
        Carry(stream);
    } catch (const std::exception& error) {
        Close(error.what());
    }
}

void RoomLine::Carry(TcpStream& stream) {
    std::array<std::uint8_t, 4096> arrived;
    Bytes sending;
    auto second = std::chrono::steady_clock::now();
    std::size_t inSecond = 0;
    while (!Ended()) {
        // New bytes are taken only when the last batch is gone. If 1000 of 3000 bytes were
        // written, the other 2000 go out before anything newer.
        if (std::lock_guard lock(guard_); sending.empty()) sending.swap(outbox_);
        const std::size_t sent = stream.Write(sending);
        sending.erase(sending.begin(), sending.begin() + static_cast<std::ptrdiff_t>(sent));

        const auto count = stream.Read(arrived);
        // No value means that the stream has ended, while 0 means that nothing has arrived yet.
        if (!count) throw SocketError("ses sunucusu bağlantıyı kapattı");
        if (const auto now = std::chrono::steady_clock::now(); now - second > 1s) second = now, inSecond = 0;
        if ((inSecond += *count) > MostPerSecond) throw DataError("ses sunucusu çok fazla veri gönderdi");
        Receive(ByteSpan(arrived).first(*count));
        // Sleeps only when nothing moved in either direction, and tells Wait whether bytes are
        // left to write.
        if (!*count && !sent) stream.Wait(wake_, !sending.empty());
    }
}

void RoomLine::Receive(ByteSpan bytes) { splitter_.Feed(bytes, std::bind_front(&RoomLine::Read, this)); }

void RoomLine::Read(Kind kind, ZoByteBuffer& in) {
    std::lock_guard lock(guard_);
    if (kind == Kind::Speech) {
        const std::uint16_t seat = in.ReadUInt16(), number = in.ReadUInt16();
        // Runs with guard_ held, so hearing_ must not call back into this line.
        if (hearing_) hearing_(seat, number, in.PeekRemaining());
    } else if (kind == Kind::Members) {
        // A braced list is evaluated from left to right, so the fields are read in the order in
        // which they arrive.
        Members members{in.ReadZoString(), in.ReadUInt16()};
        const std::size_t count = in.ReadUInt8();
        if (count > RoomProtocol::MostMembers) throw DataError("ses kanalında çok fazla üye var");
        while (members.all.size() < count)
            members.all.push_back({in.ReadUInt16(), in.ReadZoString(), in.ReadZoText()});
        // Replaced only after the whole list was read; one that breaks off leaves the former list
        // alone.
        members_ = std::move(members);
    } else if (kind == Kind::Answer) {
        agreed_ = in.ReadUInt8() == 1;
    } else if (kind == Kind::Ping) {
        pinged_ = true;
    } else {
        throw DataError("ses sunucusu anlaşılmayan veri gönderdi");
    }
}

}  // namespace ZoMobile
