/*
 * Checks which model the catalog falls back on when the wanted one is missing. A temporary folder
 * gets two small tables and a few empty models, so that each case leaves a different candidate as
 * the best one present. The answer is compared with the template the asset store gives for the
 * expected name.
 */
#include "world/entities/npcs/npc_visuals.h"

#include <gtest/gtest.h>

#include "base/files.h"
#include "catalogs/lazy_table.h"
#include "content/async_cache.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/drawing.h"
#include "engine/scene/frame_loop.h"

namespace ZoMobile {

TEST(NpcVisuals, TheNextBestModelStandsInForAMissingOne) {
    Files::TemporaryFolder folder;
    Files::Replace(folder.Path() / "ZoNpcLooks.txt",
                   "1\tBoth\tj\ta\twolf.chr\n2\tJoint\tbear.j\ta\tgone.chr\n3\tNone\tj\ta\tgone.chr\n"
                   "4\tTower\tj\ta\tnpc_guard_poo_dorvak_nofx.chr\n");
    Files::Replace(folder.Path() / "ZoNpcVisuals.txt", "50\tsmith\n");
    for (const char* model : {"ZoNpcModels/wolf", "ZoNpcModels/bear", "ZoNpcModels/smith", "FarholtMobs/1",
                              "FarholtMobs/5301", "FarholtMobs/30030"})
        Files::Replace(folder.Path() / (std::string(model) + ".object.json"), "{}");
    Drawing::Register();
    LazyTables::ResetAll();
    AssetStore::Mount(folder.Path());
    // A monster takes the model with its own number first, as 1 does; 2 has none and its .chr is
    // missing, so its joint file gives the bear. Picture 3 has nothing of its own, so the
    // prototype decides: 50 is listed as smith, and 1 leads to the wolf. 5302 takes its neighbour
    // 5301.
    const struct {
        int picture, prototype;
        bool monster;
        const char* model;
    } cases[] = {{1, 50, false, "ZoNpcModels/wolf"}, {1, 50, true, "FarholtMobs/1"},
                 {2, 50, true, "ZoNpcModels/bear"},  {3, 50, false, "ZoNpcModels/smith"},
                 {3, 1, false, "ZoNpcModels/wolf"},  {5302, 9, false, "FarholtMobs/5301"},
                 {4, 9, false, "FarholtMobs/30030"}};
    for (const auto& c : cases) {
        const auto model = ZoNpcVisualCatalog::Get(c.picture, c.prototype, c.monster);
        EXPECT_TRUE(model && model == AssetStore::Load<ObjectTemplate>(c.model))
            << c.picture << " " << c.model;
    }
    // Neither the picture nor prototype 9 leads to a model, so the answer is null.
    EXPECT_FALSE(ZoNpcVisualCatalog::Get(3, 9, false));
    // There is no fixture to tidy up, and this must happen before the folder is removed at the end
    // of the scope.
    FrameLoop::Reset();
    ZoAsyncResourceCache::Reset();
    LazyTables::ResetAll();
    AssetStore::Reset();
}

}  // namespace ZoMobile
