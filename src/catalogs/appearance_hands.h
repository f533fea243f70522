#pragma once

/// Where the weapons stand among the eight items that a figure is seen to wear. The inventory counts
/// otherwise.
namespace ZoMobile::AppearanceHands {

inline constexpr int RightHand = 6, LeftHand = 7;

}  // namespace ZoMobile::AppearanceHands
