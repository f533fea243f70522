#pragma once

#include <functional>

namespace ZoMobile::MainThread {

/// Hands work to the main thread, which runs it in order at the start of its next frame. From any thread.
void Post(std::function<void()> work);

/// Runs what was posted before the call; called once a frame. Errors are logged, the rest goes on.
void RunPosted();

}  // namespace ZoMobile::MainThread
