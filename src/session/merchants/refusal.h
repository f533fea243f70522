#pragma once

#include <string>

namespace ZoMobile {

/// Ends a request that gives its reason: `return Refuse(error, "…");`
inline bool Refuse(std::string& error, std::string reason) {
    error = std::move(reason);
    return false;
}

}  // namespace ZoMobile
