#pragma once

#include <string>

namespace ZoMobile {

/// The scene of a zone, which several may share; empty for a zone without one.
std::string FindWorldScene(int zone);
/// The same, but those without one get the central town.
std::string WorldSceneOf(int zone);

}  // namespace ZoMobile
