/*
 * Turns raw payloads into player records, moves and id lists. TryParseUserInfo is the core:
 * TryParseInOut calls it at a fixed place, ParseNearby at each place that might start a record. It
 * therefore has to refuse chance bytes, by length and by range of values, and to do so without
 * throwing. Nothing is kept between calls.
 */
#include "session/nearby/player_records.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "base/text.h"
#include "session/wire_position.h"

namespace ZoMobile::PlayerPacketParser {

namespace {

bool Within(int value, int low, int high) { return value >= low && value <= high; }

/// Worn items are followed by three bytes that say nothing about their look.
std::uint32_t ReadWornItem(ByteReader& in) {
    std::uint32_t item = in.U32();
    in.Skip(3);
    return item;
}

void ReadWornItems(ByteReader& in, PlayerSpawnInfo& player) {
    AppearanceItems& items = player.EquippedItemIds.emplace();
    // The places are listed in the order of the wire: the first item read goes to index 1, the
    // second to 3, the third to 0. Reordering the list puts items in wrong places without any
    // error.
    for (std::size_t place : {1, 3, 0, 4, 5, 2, 6, 7}) items[place] = ReadWornItem(in);
    for (std::uint32_t* item :
         {&player.WingItemId, &player.TaviskHelmetItemId, &player.LeftPathosItemId, &player.RightPathosItemId,
          &player.TaviskTopItemId, &player.FairyItemId, &player.TattooItemId})
        *item = ReadWornItem(in);
}

}  // namespace

// Reads in blocks, each preceded by a check of the bytes it needs, so the reader does not run
// short. Whoever adds or removes a field must change the number in the check before it.
std::optional<PlayerSpawnInfo> TryParseUserInfo(ByteSpan data, std::size_t offset, std::uint16_t userId) {
    if (offset >= data.size() || data.size() - offset <= 10) return {};
    ByteReader in(data.subspan(offset));

    std::size_t nameLength = in.U8();
    // The 6 bytes are nation, two skipped, clan id and fame, which follow the name.
    if (nameLength < 1 || nameLength > 32 || in.Remaining() < nameLength + 6) return {};
    ByteSpan name = in.Take(nameLength);
    if (std::any_of(name.begin(), name.end(), [](std::uint8_t c) { return c < 0x20 || c == 0x7F; }))
        return {};

    PlayerSpawnInfo player;
    player.UserId = userId;
    player.Nation = in.U8();
    if (!Within(player.Nation, 1, 2)) return {};
    in.Skip(2);
    player.ClanId = in.U16();
    player.ClanFame = in.U8();

    if (in.Remaining() < 3) return {};
    in.Skip(2);
    std::size_t clanNameLength = in.U8();
    // Without a clan the length byte is read but not believed: no name bytes are taken, and the 11
    // bytes of clan and cape fields follow at once.
    if (!player.ClanId) clanNameLength = 0;
    if (in.Remaining() < clanNameLength + 11) return {};
    ByteSpan clanName = in.Take(clanNameLength);
    player.ClanGrade = in.U8();
    player.ClanRanking = in.U8();
    player.ClanMarkVersion = in.U16();
    player.CapeId = in.I16();
    player.CapeRed = in.U8();
    player.CapeGreen = in.U8();
    player.CapeBlue = in.U8();
    player.CapeFlag = in.U8();
    player.ClanFlag = in.U8();
    if (!player.ClanId) {
        player.ClanGrade = player.ClanRanking = player.ClanFlag = 0;
        player.ClanMarkVersion = 0;
    }

    // 35 bytes reach from the level to the monthly rank, 6 of them position; what comes after is
    // optional.
    if (in.Remaining() < 35) return {};
    player.Level = in.U8();
    player.Race = in.U8();
    player.ClassId = in.U16();
    if (!Within(player.Level, 1, 100) || !Within(player.Race, 1, 15) || !Within(player.ClassId, 100, 499))
        return {};
    player.Position = ReadWirePosition(in);
    in.Skip(5);
    player.RestState = in.U8();
    player.Abnormal = in.U32();
    in.Skip(1);
    player.IsGm = in.U8() == 0;
    in.Skip(1);
    player.Invisibility = in.U8();
    in.Skip(3);
    player.Yaw = DegreesFromWire(in.I16());
    in.Skip(4);
    player.TotalNpRank = in.U8();
    player.MonthlyNpRank = in.U8();

    // A short record ends here, or after the worn items.
    if (in.Remaining() >= 15 * 7) ReadWornItems(in, player);
    if (player.EquippedItemIds && in.Remaining() >= 12) {
        in.Skip(8);
        player.HideHelmet = in.U8() == 1;
        player.HideTavisk = in.U8() == 1;
        player.GenieActive = in.U8() == 1;
        player.RebirthLevel = in.U8();
        if (in.Remaining() >= 2) player.CoverTitleId = in.U16();
    }
    // Converted only after all checks, so places that ParseNearby tries in vain cost no text
    // conversion.
    player.Name = TextFromLatin(AsText(name));
    player.ClanName = TextFromLatin(AsText(clanName));
    return player;
}

std::optional<InOut> TryParseInOut(ByteSpan data) {
    if (data.size() < 4 || !Within(data[0], 1, 5)) return {};
    InOut result{.Type = data[0], .Player = {}};
    result.Player.UserId = ReadAt<std::uint16_t>(data, 2);
    if (result.Type != 2) {
        auto player = TryParseUserInfo(data, 4, result.Player.UserId);
        if (!player) return {};
        result.Player = std::move(*player);
    }
    return result;
}

std::vector<PlayerSpawnInfo> ParseNearby(ByteSpan data) {
    std::vector<PlayerSpawnInfo> players;
    if (data.size() < 7) return players;
    std::size_t count = ReadAt<std::uint16_t>(data, 0);
    std::unordered_set<std::uint16_t> known;
    // The length of a record cannot be told before it is read, so each place that could start one is tried.
    for (std::size_t at = 2; at + 4 < data.size() && players.size() < count; ++at) {
        // A candidate is a zero byte, a two-byte id and then the name length. After a hit the scan
        // still moves on by one byte, so the inside of an accepted record is tried too; only the
        // checks in TryParseUserInfo and the ids already known turn such places away.
        if (data[at] != 0) continue;
        auto userId = ReadAt<std::uint16_t>(data, at + 1);
        if (userId == 0 || known.contains(userId)) continue;
        if (auto player = TryParseUserInfo(data, at + 3, userId)) {
            known.insert(userId);
            players.push_back(std::move(*player));
        }
    }
    return players;
}

std::optional<PlayerMoveInfo> TryParseMove(ByteSpan data) {
    if (data.size() < 11) return {};
    ByteReader in(data);
    PlayerMoveInfo move;
    move.UserId = in.U16();
    move.Position = ReadWirePosition(in);
    // A bot's move may carry its speed as a four-byte float, which makes 13 bytes instead of 11.
    // The range check comes before the cast because the result must fit into 16 bits; NaN and
    // infinity are refused as well.
    if (move.UserId >= FirstBotId && data.size() == 13) {
        float speed = in.F32();
        if (!std::isfinite(speed) || speed < -32768 || speed > 32767) return {};
        move.Speed = static_cast<std::int16_t>(RoundEven(speed));
    } else {
        move.Speed = in.I16();
    }
    move.Flag = in.U8();
    return move;
}

std::vector<std::uint16_t> ParseIdList(ByteSpan data, std::size_t offset) {
    std::vector<std::uint16_t> ids;
    if (data.size() < offset + 2) return ids;
    ByteReader in(data);
    in.Seek(offset);
    // The count is cut to what the payload holds: a count of 10 with 7 bytes left gives 3 ids, and
    // the odd byte is ignored.
    ids.resize(std::min<std::size_t>(in.U16(), in.Remaining() / 2));
    for (std::uint16_t& id : ids) id = in.U16();
    return ids;
}

}  // namespace ZoMobile::PlayerPacketParser
