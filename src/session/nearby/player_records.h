#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "base/vectors.h"
#include "session/items/item_slot.h"

namespace ZoMobile {

/// Bots have the upper part of the user ids.
constexpr std::uint16_t FirstBotId = 5000;

/// A character's clan, and the cape it wears.
struct ClanLook {
    std::uint16_t ClanId = 0;  ///< 0 when not in a clan
    std::string ClanName;
    std::uint8_t ClanGrade = 0;
    std::uint8_t ClanFame = 0;  ///< the character's position in the clan
    std::uint8_t ClanRanking = 0, ClanFlag = 0;
    std::uint16_t ClanMarkVersion = 0;
    std::int16_t CapeId = -1;  ///< negative for none
    std::uint8_t CapeRed = 0, CapeGreen = 0, CapeBlue = 0, CapeFlag = 0;

    friend bool operator==(const ClanLook&, const ClanLook&) = default;
};

/// What players do who stay where they are.
namespace RestStates {
inline constexpr std::uint8_t Standing = 1, Sitting = 2, Mining = 7, Fishing = 8;
}

/// A player in view.
struct PlayerSpawnInfo : ClanLook {
    std::uint16_t UserId = 0;
    std::string Name;
    std::uint8_t Nation = 0;  ///< 1 or 2
    std::uint8_t Level = 0, RebirthLevel = 0;
    std::uint8_t Race = 0;
    std::uint16_t ClassId = 0;
    Vec3 Position{0};
    float Yaw = 0;  ///< degrees
    std::uint8_t TotalNpRank = 0, MonthlyNpRank = 0;
    std::optional<AppearanceItems> EquippedItemIds;
    std::uint32_t LeftPathosItemId = 0, RightPathosItemId = 0, WingItemId = 0, FairyItemId = 0;
    std::uint32_t TattooItemId = 0, TaviskHelmetItemId = 0, TaviskTopItemId = 0;
    std::uint8_t RestState = 0;  ///< one of RestStates
    std::uint32_t Abnormal = 0;  ///< transformation
    std::uint8_t Invisibility = 0;
    bool IsGm = false, HideHelmet = false, HideTavisk = false, GenieActive = false;
    std::uint16_t CoverTitleId = 0;
    bool Dead = false;  ///< has died since; who comes back has a new record

    bool IsBot() const { return UserId >= FirstBotId; }
};

/// One move of a player in view.
struct PlayerMoveInfo {
    std::uint16_t UserId = 0;
    Vec3 Position{0};        ///< where to
    std::int16_t Speed = 0;  ///< tenths of a unit a second
    std::uint8_t Flag = 0;

    /// Or it says that the player stands there.
    bool Moving() const { return Flag != 0 && Speed > 0; }
};

/// Reads records from raw payloads. What is too short or not plausible gives nothing: some messages are
/// searched for records at unknown places, so plausibility is part of the format.
namespace PlayerPacketParser {

struct InOut {
    std::uint8_t Type = 0;  ///< 2 when the player left, with nothing but the id
    PlayerSpawnInfo Player;
};
std::optional<InOut> TryParseInOut(ByteSpan data);
std::optional<PlayerSpawnInfo> TryParseUserInfo(ByteSpan data, std::size_t offset, std::uint16_t userId);
std::vector<PlayerSpawnInfo> ParseNearby(ByteSpan data);
std::optional<PlayerMoveInfo> TryParseMove(ByteSpan data);
/// A count and as many ids, or as many as there are.
std::vector<std::uint16_t> ParseIdList(ByteSpan data, std::size_t offset);

}  // namespace PlayerPacketParser
}  // namespace ZoMobile
