#pragma once

#include <cstdint>

/// First bytes of clan messages.
namespace ZoMobile::ClanSub {

constexpr std::uint8_t Joined = 2;
constexpr std::uint8_t Left = 3;
constexpr std::uint8_t Grades = 12;
constexpr std::uint8_t Roster = 13;
constexpr std::uint8_t Removed = 16;
constexpr std::uint8_t MarkVersionResult = 25;
constexpr std::uint8_t MarkRegisterResult = 26;
constexpr std::uint8_t CapeNpc = 27;
constexpr std::uint8_t Mark = 35;
constexpr std::uint8_t Online = 39;
constexpr std::uint8_t Offline = 40;
constexpr std::uint8_t NpInfo = 59;
constexpr std::uint8_t PointMethod = 60;
constexpr std::uint8_t Donate = 61;
constexpr std::uint8_t DonationList = 64;
constexpr std::uint8_t OnlineCount = 98;

}  // namespace ZoMobile::ClanSub
