#pragma once

#include <gtest/gtest.h>

#include <algorithm>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "base/settings.h"
#include "catalogs/lazy_table.h"
#include "content/async_cache.h"
#include "engine/assets/asset_store.h"
#include "engine/scene/frame_loop.h"

namespace ZoMobile {

/// A client that remembers nothing of earlier tests, and a folder for content that the test writes itself.
class OwnContent : public testing::Test {
protected:
    OwnContent() { Forget(); }
    ~OwnContent() override { Forget(); }

    long Logged(std::string_view part) const {
        return std::ranges::count_if(log.Lines(),
                                     [&](const std::string& line) { return line.find(part) != line.npos; });
    }

    Clock::Manual clock;
    Files::TemporaryFolder content;
    Log::Capture log;

private:
    static void Forget() {
        FrameLoop::Reset();
        LazyTables::ResetAll();
        ZoAsyncResourceCache::Reset();
        AssetStore::Reset();
        Settings::Reset();
    }
};

}  // namespace ZoMobile
