#pragma once

#include <functional>
#include <string>

#include "net/byte_buffer.h"

/// What a client and a voice room say to each other; docs/voice.md tells it.
namespace ZoMobile::RoomProtocol {

enum class Kind : std::uint8_t { Login = 1, Join, Leave, Speech, Ping, Answer, Members };

inline constexpr int DefaultPort = 443;
inline constexpr std::size_t LongestMessage = 8192, LongestSpeech = 400, MostMembers = 16;

/// How a user or a channel is named in the request for a token.
inline std::string Address(const std::string& name, const std::string& domain) { return name + "@" + domain; }

/// Throws DataError when it is too long.
template <class... Fields>
Bytes Message(Kind kind, const Fields&... fields) {
    const auto body = ZoByteBuffer::Of(kind, fields...);
    if (body.View().size() > LongestMessage) throw DataError("the message is too long");
    return ByteWriter().Put(static_cast<std::uint16_t>(body.Size())).Append(body.View()).Release();
}

/// Cuts what arrives into messages, and holds less than one between calls.
class Splitter {
public:
    /// Throws DataError on a length that no message has.
    void Feed(ByteSpan bytes, const std::function<void(Kind, ZoByteBuffer&)>& take) {
        held_.insert(held_.end(), bytes.begin(), bytes.end());
        ByteSpan rest = held_;
        while (rest.size() >= sizeof(std::uint16_t)) {
            const std::size_t length = ReadAt<std::uint16_t>(rest, 0), whole = sizeof(std::uint16_t) + length;
            if (length == 0 || length > LongestMessage) throw DataError("no message has this length");
            if (rest.size() < whole) break;
            ZoByteBuffer message(rest.first(whole).last(length));
            take(static_cast<Kind>(message.ReadUInt8()), message);
            rest = rest.subspan(whole);
        }
        held_.erase(held_.begin(), held_.end() - std::ssize(rest));
    }

private:
    Bytes held_;
};

}  // namespace ZoMobile::RoomProtocol
