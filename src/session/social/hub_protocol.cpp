/*
 * Translates between the social hub's frames and plain structures, keeping no state of its own.
 * The Build functions write the opcode and command before their fields, while the Read functions
 * start behind the command, which the caller has already used to pick one. Each read takes its
 * fields in wire order, so leaving one out would shift those that follow.
 */
#include "session/social/hub_protocol.h"

#include <algorithm>

#include "base/text.h"

namespace ZoMobile::SocialHubProtocol {

// Trimming comes before the cut, so leading blanks do not use up the 20 units. The result is a
// view and must not outlive the text it was made from.
std::string_view Clip(std::string_view value) { return FirstUnits(Trimmed(value), NameMax); }

ZoByteBuffer BuildHello(std::uint32_t epoch, std::uint32_t lastSeq) {
    return ZoByteBuffer::Of(Opcode, Hello, epoch, lastSeq);
}

ZoByteBuffer BuildSay(std::uint16_t tag, std::string_view text) {
    return ZoByteBuffer::Of(Opcode, Say, tag, GameText{text});
}

ZoByteBuffer BuildList(std::uint16_t request, std::uint16_t offset, std::uint8_t count, std::uint8_t filter,
                       std::string_view search) {
    return ZoByteBuffer::Of(Opcode, List, request, offset, count, filter, ShortGameText{Clip(search)});
}

ZoByteBuffer BuildPing() { return ZoByteBuffer::Of(Opcode, Ping); }

ZoByteBuffer BuildLookup(std::uint16_t request, std::span<const std::string> names) {
    // Names past the eighth are dropped without notice: 10 names give a count of 8 and 8 names.
    // The count is taken after the cut, so it matches what follows it.
    names = names.first(std::min<std::size_t>(names.size(), LookupMax));
    auto frame = ZoByteBuffer::Of(Opcode, Lookup, request, static_cast<std::uint8_t>(names.size()));
    for (const std::string& name : names) frame.Write(ShortGameText{Clip(name)});
    return frame;
}

static std::string ReadName(ZoByteBuffer& in) {
    // Set again for each name, because ReadLine switches to DByte for its text and ReadHistory
    // then goes on to another name with the same buffer.
    in.SByte();
    return OnOneLine(in.ReadZoText());
}

static void ReadFacts(ZoByteBuffer& in, SocialHubPlayer& player) {
    // Online is not a field of the frame; that these facts were sent at all is what says it.
    player.Online = true;
    player.Nation = in.ReadUInt8();
    player.Level = in.ReadUInt8();
    player.ClassId = in.ReadUInt16();
    player.Zone = in.ReadUInt8();
    player.Flags = in.ReadUInt8();
}

SocialHubStatus ReadState(ZoByteBuffer& in) {
    SocialHubStatus status;
    status.Joined = in.ReadUInt8() != 0;
    status.Epoch = in.ReadUInt32();
    status.LastSeq = in.ReadUInt32();
    status.Online = in.ReadUInt16();
    status.MinLevel = in.ReadUInt8();
    status.TextMax = in.ReadUInt8();
    status.SayIntervalMs = in.ReadUInt16();
    return status;
}

SocialHubLine ReadLine(ZoByteBuffer& in) {
    SocialHubLine line;
    line.Seq = in.ReadUInt32();
    line.Time = in.ReadUInt32();
    line.Nation = in.ReadUInt8();
    line.Flags = in.ReadUInt8();
    line.Level = in.ReadUInt8();
    line.Name = ReadName(in);
    in.DByte();
    line.Text = OnOneLine(in.ReadZoText());
    return line;
}

std::vector<SocialHubLine> ReadHistory(ZoByteBuffer& in) {
    // The count is one byte, so a history frame holds at most 255 lines. They stay in the order in
    // which they arrive.
    std::vector<SocialHubLine> lines(in.ReadUInt8());
    for (SocialHubLine& line : lines) line = ReadLine(in);
    return lines;
}

SocialHubSayResult ReadSayResult(ZoByteBuffer& in) {
    SocialHubSayResult result;
    result.Tag = in.ReadUInt16();
    result.Code = in.ReadUInt8();
    result.WaitSeconds = in.ReadUInt16();
    return result;
}

SocialHubPage ReadPage(ZoByteBuffer& in) {
    SocialHubPage page;
    page.Request = in.ReadUInt16();
    page.Total = in.ReadUInt16();
    page.Online = in.ReadUInt16();
    page.Offset = in.ReadUInt16();
    // The number of players on this page has its own byte and is separate from Total, which counts
    // the matches of the whole query.
    page.Players.resize(in.ReadUInt8());
    for (SocialHubPlayer& player : page.Players) {
        player.Name = ReadName(in);
        ReadFacts(in, player);
    }
    return page;
}

std::vector<SocialHubPlayer> ReadLookup(ZoByteBuffer& in, std::uint16_t& request) {
    request = in.ReadUInt16();
    std::vector<SocialHubPlayer> players(in.ReadUInt8());
    for (SocialHubPlayer& player : players) {
        player.Name = ReadName(in);
        // After a 0 the entry ends: the player keeps the name, stays offline with default values,
        // and the next byte belongs to the next player. Facts and clan are read only for the
        // others.
        if (in.ReadUInt8() == 0) continue;
        ReadFacts(in, player);
        player.Clan = ReadName(in);
    }
    return players;
}

}  // namespace ZoMobile::SocialHubProtocol
