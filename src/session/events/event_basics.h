#pragma once

#include <cstdint>
#include <string>

#include "session/session_link.h"

namespace ZoMobile {

/// Whole seconds until a time of Clock::RealSeconds, rounded up; 0 for one that is past, and for none.
int SecondsLeft(double deadline);
/// That time, so many seconds from now; none for 0 seconds.
double DeadlineIn(double seconds);
/// "3:07".
std::string VoskerClock(std::uint32_t seconds);

/// A line among the game's notices.
void ShowEventNotice(const SessionLink& link, const std::string& text);
/// In the world and connected, with no reconnect under way.
bool MayTakePart(const SessionLink& link);

}  // namespace ZoMobile
