#pragma once

#include <thread>

#include "catalogs/character_models.h"
#include "catalogs/lazy_table.h"
#include "character/rig/character_rig.h"
#include "content/async_cache.h"
#include "tests/folders.h"
#include "tests/world/entities/world_rig.h"

namespace ZoMobile {

/// With the figures that come with the client.
struct Figures : WorldTest {
    Figures() {
        ZoAsyncResourceCache::Reset();  // it remembers what was missing before
        AssetStore::Mount(Tests::Assets());
        LazyTables::ResetAll();
        CharacterModelCatalog::Reset();
    }
    ~Figures() override {
        FrameLoop::Reset();
        AssetStore::Reset();
        ZoAsyncResourceCache::Reset();
        LazyTables::ResetAll();
        CharacterModelCatalog::Reset();
    }
    /// Frames in which no time passes, while models load in the background.
    bool Until(const std::function<bool()>& condition) {
        for (int frame = 0; frame < 60'000 && !condition(); ++frame) {
            Frames(1, 0);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return condition();
    }
    SceneObject& Await(std::uint16_t id) {
        for (int frame = 0; frame < 2000 && !sync->FindActor(id); ++frame) {
            Frames(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // models load in the background
        }
        if (!sync->FindActor(id)) throw DataError("nobody came");
        return *sync->FindActor(id);
    }
    ZoCleanCharacterRig& Build(const PlayerSpawnInfo& info) {
        Appear(info);
        return *Await(info.UserId).Get<ZoCleanCharacterRig>();
    }
};

}  // namespace ZoMobile
