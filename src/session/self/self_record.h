#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/bytes.h"
#include "session/nearby/player_records.h"

namespace ZoMobile {

/// A premium type and the hours that are left of it.
struct PremiumTime {
    std::uint8_t Type = 0;
    std::uint16_t Hours = 0;
    friend bool operator==(const PremiumTime&, const PremiumTime&) = default;
};

/// The own character.
struct SelfPlayerInfo : ClanLook {
    std::uint16_t UserId = 0;
    std::string Name;
    std::uint8_t Nation = 0, Race = 0;
    std::uint16_t ClassId = 0;
    std::uint8_t Level = 0, RebirthLevel = 0;
    std::uint16_t CoverTitleId = 0;
    std::int64_t MaxExp = 0, Exp = 0;
    std::int32_t MaxHP = 0, HP = 0, MaxMP = 0, MP = 0;

    std::optional<std::vector<PremiumTime>> Premiums;
    std::uint8_t PremiumInUse = 0;

    /// First the free points, then those of each skill tree.
    std::optional<std::array<std::uint8_t, 9>> SkillPoints;
    std::int16_t BonusPoints = 0;  ///< free stat points
    std::uint8_t Strength = 0, Stamina = 0, Dexterity = 0, Intelligence = 0, MagicAttack = 0;
    std::uint8_t StrengthBonus = 0, StaminaBonus = 0, DexterityBonus = 0, IntelligenceBonus = 0;
    std::uint8_t MagicAttackBonus = 0;
    std::int32_t Attack = 0, Defense = 0;
    std::uint8_t FireResist = 0, IceResist = 0, LightningResist = 0, MagicResist = 0, CurseResist = 0;
    std::uint8_t PoisonResist = 0;

    std::uint32_t Loyalty = 0, MonthlyLoyalty = 0;        ///< national points
    std::uint8_t TotalNpRank = 255, MonthlyNpRank = 255;  ///< 255 when unknown
    std::uint32_t MaxWeight = 0, ItemWeight = 0, Gold = 0;
    std::uint32_t LeftPathosItemId = 0, RightPathosItemId = 0, WingItemId = 0, FairyItemId = 0,
                  TattooItemId = 0;

    std::vector<ZoItemSlot> Items;  ///< the whole inventory; none when it could not be read
    std::string InventoryNote;      ///< how it was read, or why it could not be
};

namespace PlayerPacketParser {

/// `known` is the equipment that the character is known to wear; it helps to find a displaced inventory.
std::optional<SelfPlayerInfo> TryParseMyInfo(ByteSpan data, const std::optional<AppearanceItems>& known = {});
bool IsPathosItem(std::uint32_t id);

}  // namespace PlayerPacketParser
}  // namespace ZoMobile
