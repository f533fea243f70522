#pragma once

#include <cstdint>

namespace ZoMobile::Log {

struct Counts {
    std::int64_t infos = 0, warnings = 0, errors = 0;
};
/// The lines that were written since the process began.
Counts Written();

}  // namespace ZoMobile::Log
