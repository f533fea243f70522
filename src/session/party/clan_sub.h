/*
 * Names the values by which clan messages are told apart, for requests and answers alike. Requests
 * put one of them first, and HandleClanMembership and HandleClanAction switch on it.
 */
#pragma once

#include <cstdint>

/// First bytes of clan messages.
namespace ZoMobile::ClanSub {

constexpr std::uint8_t Create = 1;
constexpr std::uint8_t Joined = 2;  ///< to the server: an invitation
constexpr std::uint8_t Left = 3;
constexpr std::uint8_t Kick = 4;
constexpr std::uint8_t Disbanded = 5;
constexpr std::uint8_t Chief = 9;
constexpr std::uint8_t ViceChief = 10;
constexpr std::uint8_t Officer = 11;
constexpr std::uint8_t Grades = 12;
constexpr std::uint8_t Roster = 13;
// Handled like Left, but only when the number at byte 4 is 0.
constexpr std::uint8_t Removed = 16;
constexpr std::uint8_t Invitation = 17;
// This and the next are also what the requests themselves send.
constexpr std::uint8_t MarkVersionResult = 25;
constexpr std::uint8_t MarkRegisterResult = 26;
constexpr std::uint8_t CapeNpc = 27;
constexpr std::uint8_t Mark = 35;
// Online and Offline have the same layout; only this byte tells them apart.
constexpr std::uint8_t Online = 39;
constexpr std::uint8_t Offline = 40;
constexpr std::uint8_t NpInfo = 59;
constexpr std::uint8_t PointMethod = 60;
constexpr std::uint8_t Donate = 61;
constexpr std::uint8_t Handover = 63;
constexpr std::uint8_t DonationList = 64;
constexpr std::uint8_t TopClans = 65;
constexpr std::uint8_t HandedOver = 79;
constexpr std::uint8_t Notice = 80;
constexpr std::uint8_t Memo = 88;
constexpr std::uint8_t OnlineCount = 98;

}  // namespace ZoMobile::ClanSub
