#include "world/entities/players/player_appearance.h"

#include "catalogs/new_character_set.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/mesh_renderer.h"
#include "session/items/items.h"
#include "tests/folders.h"
#include "tests/world/entities/world_rig.h"

namespace ZoMobile {

struct OwnAppearance : CharacterTest {
    OwnAppearance() {
        FrameLoop::Reset();
        Drawing::Register();
        AssetStore::Mount(Tests::Assets());
        client.SetActiveSession(&*rig);
        client.Race = 1;
        client.ClassId = 101;
    }
    ~OwnAppearance() override {
        FrameLoop::Reset();
        AssetStore::Reset();
        client.SetActiveSession(nullptr);
        client.EquippedItemIds.reset();
    }
    GameSession& client = GameSession::Current();
};

TEST_F(OwnAppearance, WhatItWoreBeforeTheWorldCameIsOnIt) {
    ASSERT_TRUE(rig->Items().Inventory().Loaded());
    SceneObject& actor = PlayerAppearance::EnsureLocalPlayer();
    actor.Get<PlayerAppearance>()->RefreshEquipment();  // as its record does, before its first frame
    client.EquippedItemIds.reset();
    FrameLoop::Step();
    EXPECT_TRUE(client.EquippedItemIds);
}

TEST_F(OwnAppearance, AHiddenHelmetShowsTheHair) {
    constexpr int HeadSlot = 1;
    rig->Items().Inventory().Slot(HeadSlot).Id = ZoNewCharSet::EquipmentFor(101)->front();
    SceneObject& actor = PlayerAppearance::EnsureLocalPlayer();
    FrameLoop::Step();
    auto hair = [&] { return !actor.FindBelow("Hair")->Get<Renderer>()->Hidden(); };
    EXPECT_FALSE(hair());
    rig.Receive(WizHelmet, u8(1), u8(0), u32(321));
    EXPECT_TRUE(hair());
    rig.Receive(WizHelmet, u8(0), u8(0), u32(321));
    EXPECT_FALSE(hair());
}

TEST_F(OwnAppearance, ItTakesThePlaceOfWhatASceneBrought) {
    SceneObject& made = SceneObject::Make("ScenePlayer");
    made.SetTag("Player");
    SceneObject::Make("OldBody", &made).Add<SkinnedRenderer>();
    SceneObject::Make("Weapon_Sword_1_0001", &SceneObject::Make("Hand", &made));
    EXPECT_EQ(&PlayerAppearance::EnsureLocalPlayer(), &made);
    FrameLoop::Step();
    EXPECT_TRUE(made.Child("CleanCharacterModel") && made.Child("Hand"));
    EXPECT_FALSE(made.Child("OldBody") || made.FindBelow("Weapon_Sword_1_0001"));
}

}  // namespace ZoMobile
