#pragma once

#include <exception>
#include <string_view>

#include "base/log.h"

namespace ZoMobile {

/// Runs what reads one message. An error in it is logged behind the tag of its area, and the answer is false;
/// what was applied before it stays applied.
template <class Read>
bool ReadMessage(std::string_view tag, Read&& read) {
    try {
        read();
        return true;
    } catch (const std::exception& error) {
        Log::Warn("{}: {}", tag, error.what());
        return false;
    }
}

}  // namespace ZoMobile
