#pragma once

#include <span>
#include <string>
#include <vector>

#include "net/byte_buffer.h"

namespace ZoMobile {

/// A line of the global chat.
struct SocialHubLine {
    std::uint32_t Seq = 0;   ///< its place in the server's history; 0 is none
    std::uint32_t Time = 0;  ///< seconds since 1970, UTC
    std::uint8_t Nation = 0, Flags = 0, Level = 0;
    std::string Name{}, Text{};
    bool FromGm() const;
};

struct SocialHubPlayer {
    std::string Name{}, Clan{};
    std::uint8_t Nation = 0, Level = 0, Zone = 0, Flags = 0;
    std::uint16_t ClassId = 0;
    bool Online = false;
    bool InHub() const;
    bool IsGm() const;
};

struct SocialHubStatus {
    bool Joined = false;
    std::uint32_t Epoch = 0;  ///< another one whenever the server begins a new history
    std::uint32_t LastSeq = 0;
    std::uint16_t Online = 0, SayIntervalMs = 0;
    std::uint8_t MinLevel = 0;
    std::uint8_t TextMax = 0;  ///< 0 leaves it to the client
};

struct SocialHubSayResult {
    std::uint16_t Tag = 0, WaitSeconds = 0;
    std::uint8_t Code = 0;
};

/// A page of the directory of players.
struct SocialHubPage {
    std::uint16_t Request = 0;
    std::uint16_t Total = 0;  ///< that match the query
    std::uint16_t Online = 0, Offset = 0;
    std::vector<SocialHubPlayer> Players{};
};

/// The frames of the social hub, which travel on the extension channel.
namespace SocialHubProtocol {

inline constexpr std::uint8_t Opcode = 0x93;
inline constexpr std::uint8_t Hello = 1, Say = 3, List = 4, Ping = 5, Lookup = 6;
inline constexpr std::uint8_t State = 1, History = 2, Message = 3, SayResult = 4, ListResult = 5,
                              LookupResult = 6;
inline constexpr std::uint8_t SayOk = 0, SayFast = 1, SayMuted = 2, SayLevel = 3, SayInvalid = 4, SayWord = 5,
                              SayNotJoined = 6, SayPrison = 7, SayRepeat = 8, SayFlood = 9;
inline constexpr std::uint8_t FlagHub = 1, FlagGm = 2;
inline constexpr std::uint8_t FilterSameZone = 1, FilterHubOnly = 2;
inline constexpr int PageSize = 30, LookupMax = 8, NameMax = 20;

/// A name or search as it is sent: trimmed, and not longer than a name.
std::string_view Clip(std::string_view value);

ZoByteBuffer BuildHello(std::uint32_t epoch, std::uint32_t lastSeq);
ZoByteBuffer BuildSay(std::uint16_t tag, std::string_view text);
ZoByteBuffer BuildList(std::uint16_t request, std::uint16_t offset, std::uint8_t count, std::uint8_t filter,
                       std::string_view search);
ZoByteBuffer BuildPing();
ZoByteBuffer BuildLookup(std::uint16_t request, std::span<const std::string> names);

// From behind the command; each throws when the frame is too short. No text keeps a line feed, with which it
// could pass for somebody else's line.
SocialHubStatus ReadState(ZoByteBuffer& in);
SocialHubLine ReadLine(ZoByteBuffer& in);
std::vector<SocialHubLine> ReadHistory(ZoByteBuffer& in);
SocialHubSayResult ReadSayResult(ZoByteBuffer& in);
SocialHubPage ReadPage(ZoByteBuffer& in);
std::vector<SocialHubPlayer> ReadLookup(ZoByteBuffer& in, std::uint16_t& request);

}  // namespace SocialHubProtocol

inline bool SocialHubLine::FromGm() const { return Flags & SocialHubProtocol::FlagGm; }
inline bool SocialHubPlayer::InHub() const { return Flags & SocialHubProtocol::FlagHub; }
inline bool SocialHubPlayer::IsGm() const { return Flags & SocialHubProtocol::FlagGm; }

}  // namespace ZoMobile
