#pragma once

#include <stdexcept>
#include <string>

namespace ZoMobile {

/// More bytes were asked of a buffer or file than it holds.
struct ShortRead : std::runtime_error {
    using std::runtime_error::runtime_error;
};

/// A caller passed a value that the operation does not take.
struct ArgumentError : std::invalid_argument {
    using std::invalid_argument::invalid_argument;
};

/// Data from outside breaks the rules of its format.
struct DataError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

}  // namespace ZoMobile
