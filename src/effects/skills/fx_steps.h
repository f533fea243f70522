#pragma once

#include "base/async/routine.h"
#include "content/async_cache.h"

namespace ZoMobile {

// For routines that prepare effects. They are stepped by hand, once a frame for each world.

inline Wait EndOfStep() {
    return Until([] { return true; });
}

/// Until the asset has been loaded in the background, or has turned out to be missing.
template <class T>
Routine Arrival(std::string path) {
    for (Ref<T> asset; !ZoAsyncResourceCache::TryLoad(path, asset);) co_await EndOfStep();
}

}  // namespace ZoMobile
