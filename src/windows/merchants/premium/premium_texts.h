#pragma once

#include <cstdint>
#include <string>

/// What the premium bar says.
namespace ZoMobile::PremiumText {

std::string Label(std::uint8_t type);
std::string Remaining(int hours);
std::string ClanRemaining(int minutes);
/// Hours below 0 for a type that the player does not own.
std::string Tip(std::uint8_t type, int hours);

}  // namespace ZoMobile::PremiumText
