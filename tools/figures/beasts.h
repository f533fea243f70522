#pragma once

#include <map>
#include <string>

#include "base/bytes.h"

namespace ZoMobile::Tools {

/// Monsters on four legs with their motions, by path.
std::map<std::string, Bytes> MakeBeasts();

}  // namespace ZoMobile::Tools
