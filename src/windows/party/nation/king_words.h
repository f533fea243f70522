#pragma once

#include <cstdint>
#include <string>

namespace ZoMobile::KingWords {

// What the server's results mean, in the player's words.

std::string Nomination(int result);
std::string Pledge(int result);
std::string Vote(int result, const std::string& candidate);
std::string Resignation(int result);
std::string Impeachment(int kind, int result);
std::string TaxRefusal(int operation, int result);
std::string CommandRefusal(int command, int result);
std::string Schedule(int kind, int month, int day, int hour, int minute);

}  // namespace ZoMobile::KingWords
