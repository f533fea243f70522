#pragma once

#include <string>

namespace ZoMobile {

/// The scene of a zone; several share one, and those without one of their own get the central town.
std::string WorldSceneOf(int zone);

}  // namespace ZoMobile
