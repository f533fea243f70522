#pragma once

#include <string>

#include "tools/figures/field.h"

namespace ZoMobile::Tools {

/// A head of hair by the name of its style; throws ArgumentError for an unknown one.
Body Hair(const std::string& style);
Body Beard(const std::string& style);

}  // namespace ZoMobile::Tools
