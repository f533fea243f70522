/*
 * Looks up the glow of an item by its id and compares the name of its first frame. There is no
 * fixture here, so the test itself resets the tables and the cache and mounts the assets first.
 */
#include <gtest/gtest.h>

#include "catalogs/lazy_table.h"
#include "content/async_cache.h"
#include "engine/draw/drawing.h"
#include "hud/kills/kill_feed_fx.h"
#include "tests/folders.h"

namespace ZoMobile {

TEST(KillGlow, IsTheWeaponsOwnEffect) {
    Drawing::Register();
    LazyTables::ResetAll();
    ZoAsyncResourceCache::Reset();
    AssetStore::Mount(Tests::Assets());
    auto picture = [](std::uint32_t item) {
        const auto glow = ZoKillFeedFx::TryGet(item);
        // An item without a glow has no frames, and reads as an empty name.
        return glow.frames.empty() ? "" : glow.frames[0]->name;
    };
    EXPECT_EQ(picture(149111077), "ZoItemFX/FarholtAll/Textures/blade_fire_0000");
    EXPECT_EQ(picture(170801000), "ZoItemFX/FarholtWindforce/main/00");
    EXPECT_EQ(picture(149111071), "");
    AssetStore::Reset();
}

}  // namespace ZoMobile
