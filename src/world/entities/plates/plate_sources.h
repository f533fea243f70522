#pragma once

#include "world/entities/plates/nameplate.h"

namespace ZoMobile {

// What nameplates learn from the session of their own client, whichever that is when they ask.

std::string ResolveTitleName(std::uint16_t titleId);
std::optional<ZoNameplate::Tag> ResolveTag(std::uint16_t userId);
std::string ResolveMilitaryRank(std::uint16_t userId);

}  // namespace ZoMobile
