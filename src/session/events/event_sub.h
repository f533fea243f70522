#pragma once

#include <cstdint>

/// First bytes of event messages.
namespace ZoMobile::EventSub {

// The border defence war, …
constexpr std::uint8_t Entered = 1;
constexpr std::uint8_t AltarUp = 2;
constexpr std::uint8_t Scores = 3;
constexpr std::uint8_t Result = 10;
constexpr std::uint8_t Counts = 16;
constexpr std::uint8_t FlagTaken = 49;
constexpr std::uint8_t AltarDown = 50;
// … registration for it and for the bridges of Tolvenn, …
constexpr std::uint8_t Timer = 7;
constexpr std::uint8_t Join = 8;
constexpr std::uint8_t Cancel = 9;
constexpr std::int16_t BorderWar = 4, MountainBridges = 100;  ///< which of them

// … monster stones, …
constexpr std::uint8_t UseStone = 6;
constexpr std::uint8_t StoneFinished = 10;
// … and the tower.
constexpr std::uint8_t EnterTower = 33;
constexpr std::uint8_t TowerList = 34;
constexpr std::uint8_t TowerRoom = 35;
constexpr std::uint8_t Expulsion = 36;
constexpr std::uint8_t TowerFinished = 37;
constexpr std::uint8_t LeaveTower = 38;

}  // namespace ZoMobile::EventSub
