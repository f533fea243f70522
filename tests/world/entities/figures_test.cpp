#include <thread>

#include "character/character_rig.h"
#include "character/combat_motion.h"
#include "content/async_cache.h"
#include "engine/assets/asset_store.h"
#include "session/states.h"
#include "tests/world/entities/world_rig.h"

namespace ZoMobile {

/// With the figures that come with the client.
struct Figures : WorldTest {
    Figures() {
        ZoAsyncResourceCache::Reset();  // it remembers what was missing before
        AssetStore::Mount(std::string(ZO_BUILD_DIR) + "/client/assets.zip");
    }
    ~Figures() override {
        FrameLoop::Reset();
        AssetStore::Reset();
        ZoAsyncResourceCache::Reset();
    }
    ZoCleanCharacterRig& Build(const PlayerSpawnInfo& info) {
        Appear(info);
        for (int frame = 0; frame < 500 && !sync->FindPlayer(info.UserId); ++frame) {
            Frames(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));  // models load in the background
        }
        return *sync->FindPlayer(info.UserId)->Get<ZoCleanCharacterRig>();
    }
};

TEST_F(Figures, TheRevivedDoNotKeepLying) {
    ZoCleanCharacterRig& rig4 = Build(Player(4));
    rig->Nearby().OnPlayerDied(4);
    Frames(100);
    EXPECT_EQ(rig4.CurrentActionName(), "dead2");
    Appear(Player(4));
    Frames(20);
    EXPECT_EQ(rig4.IdleActionName(), "breath");
    EXPECT_EQ(rig4.CurrentActionName(), "breath");
}

TEST_F(Figures, PlayersSitDownAndStandUpAsTheyAreToldTo) {
    ZoCleanCharacterRig& rig4 = Build(Player(4));
    rig->States().OnPlayerRestChanged(4, 2);
    EXPECT_EQ(rig4.CurrentActionName(), "SitDown");
    Frames(200);
    EXPECT_EQ(rig4.CurrentActionName(), "SitDown_Breath");
    rig->Nearby().OnPlayerMoved({.UserId = 4, .Position = {108, 10, 100}, .Speed = 45, .Flag = 1});
    EXPECT_EQ(rig4.IdleActionName(), "breath");
    Frames(10);
    EXPECT_EQ(rig4.CurrentActionName(), "run");
}

TEST_F(Figures, WeaponsDecideTheBlow) {
    ZoCleanCharacterRig& rig4 = Build(Player(4));
    SceneObject* actor = sync->FindPlayer(4);
    EXPECT_TRUE(ZoCleanCombatMotion::TryPlayAttack(actor, false));
    EXPECT_EQ(rig4.CurrentActionName(), "attack_Punch0_A");
    EXPECT_TRUE(ZoCleanCombatMotion::TryPlayAttack(actor, false));
    EXPECT_EQ(rig4.CurrentActionName(), "attack_Punch0_B") << "each second blow is another take";
    EXPECT_TRUE(ZoCleanCombatMotion::TryPlayAttack(actor, true));
    EXPECT_TRUE(rig4.CurrentActionName().starts_with("magic0"));
    EXPECT_FALSE(ZoCleanCombatMotion::TryPlayAttack(&player->Owner(), false)) << "without a figure";
}

}  // namespace ZoMobile
