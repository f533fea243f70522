#pragma once

#include <map>
#include <string>
#include <string_view>

#include "base/bytes.h"

namespace ZoMobile::Tools {

/// The stand-in figures, all that they wear and hold, their motions and the tables about them, by path.
/// `looks` and `motions` are the two files of assets/plans/figures. The same sources make the same files.
std::map<std::string, Bytes> MakeFigures(std::string_view looks, std::string_view motions);

}  // namespace ZoMobile::Tools
