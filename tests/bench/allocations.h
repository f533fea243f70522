#pragma once

#include <cstddef>

namespace ZoMobile {

/// How often this program has asked for memory so far.
std::size_t Allocations();

}  // namespace ZoMobile
