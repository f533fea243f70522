#pragma once

#include <string_view>

#include "engine/draw/renderers/sprite.h"

/// A partner's rank by national points, as the hub and the private window show it.
namespace ZoMobile::PartnerRank {

/// Authorities whose names have colours of their own.
inline constexpr std::uint8_t Staff = 20, SeniorStaff = 21;
inline constexpr int Unranked = 6;

constexpr bool Valid(int rank) { return rank >= 1 && rank <= 200; }
/// 0 for the best, up to Unranked.
int FrameIndex(int rank);
// None without a rank.
Ref<Sprite> Frame(std::uint8_t rank);
Ref<Sprite> Symbol(std::uint8_t rank);
/// As that player's nameplate in the current client's world tells it; else 0.
std::uint8_t InWorld(std::string_view name);

}  // namespace ZoMobile::PartnerRank
