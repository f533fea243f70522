#include "world/entities/player_appearance.h"

#include "engine/assets/asset_store.h"
#include "tests/world/entities/world_rig.h"

namespace ZoMobile {

TEST_F(CharacterTest, WhatItWoreBeforeTheWorldCameIsOnIt) {
    FrameLoop::Reset();
    Drawing::Register();
    AssetStore::Mount(ZO_BUILD_DIR "/client/assets.zip");
    GameSession& client = GameSession::Current();
    client.SetActiveSession(&*rig);
    client.Race = 1;
    client.ClassId = 101;
    ASSERT_TRUE(rig->Items().Inventory().Loaded());

    SceneObject& actor = PlayerAppearance::EnsureLocalPlayer();
    actor.Get<PlayerAppearance>()->RefreshEquipment();  // as its record does, before its first frame
    client.EquippedItemIds.reset();
    FrameLoop::Step();
    EXPECT_TRUE(client.EquippedItemIds);

    FrameLoop::Reset();
    AssetStore::Reset();
    client.SetActiveSession(nullptr);
}

}  // namespace ZoMobile
