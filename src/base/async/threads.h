#pragma once

#include <functional>
#include <thread>

namespace ZoMobile {

/// A thread with a name that debuggers show (15 bytes of it). Signals stay with the main thread; a write to a
/// socket that has been closed is then an error like any other.
std::thread StartThread(const char* name, std::function<void()> work);

}  // namespace ZoMobile
