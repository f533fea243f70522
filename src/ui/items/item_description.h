#pragma once

#include <string>
#include <string_view>

namespace ZoMobile {

/// An item's description, from the marks of the item table into those of labels. What it opens, it closes.
std::string FormatItemDescription(std::string_view raw, std::string_view playerName);

}  // namespace ZoMobile
