#pragma once

#include <cstdint>
#include <optional>

#include "base/bytes.h"

namespace ZoMobile {

/// The steps of a skill, and what a request can ask of one that already works.
namespace SkillStep {
constexpr std::uint8_t Cast = 1;
constexpr std::uint8_t Flight = 2;
constexpr std::uint8_t Effect = 3;
constexpr std::uint8_t Failure = 4;
constexpr std::uint8_t CancelBuff = 6;
constexpr std::uint8_t ExtendBuff = 8;
}  // namespace SkillStep

/// One step of a skill of anybody in view.
struct MagicProcessInfo {
    std::uint8_t Stage = 0;  ///< a SkillStep
    std::uint32_t SkillId = 0;
    std::int16_t CasterId = 0;
    std::int16_t TargetId = 0;  ///< negative for no single target
    std::int16_t X = 0, Y = 0, Z = 0;
    std::int16_t DurationSeconds = 0;
    std::int16_t SpeedPercent = 0;

    /// Nothing when the payload is no such record.
    static std::optional<MagicProcessInfo> TryParse(ByteSpan payload);
};

/// A buff on the own character.
struct MagicBuffSnapshot {
    MagicProcessInfo Magic;
    float EndsAt = 0;  ///< on the game clock; a buff past it stays listed until the server ends it
    int BuffType = 0;  ///< 0 when the skill has none
};

}  // namespace ZoMobile
