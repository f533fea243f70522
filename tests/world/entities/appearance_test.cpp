/*
 * Checks how the own character gets its body and clothes from the session's race, class and
 * inventory. A test fills the inventory, calls EnsureLocalPlayer, steps a frame and looks at the
 * objects below the actor. Changes of race or class are picked up by a later frame or by
 * RefreshEquipment, and a new figure then takes the old one's place.
 */
#include "world/entities/players/player_appearance.h"

#include <gmock/gmock.h>

#include "base/files.h"
#include "catalogs/new_character_set.h"
#include "character/rig/character_rig.h"
#include "engine/assets/asset_store.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "session/items/items.h"
#include "tests/folders.h"
#include "tests/world/entities/world_rig.h"

namespace ZoMobile {

using testing::HasSubstr;

struct OwnAppearance : CharacterTest {
    OwnAppearance() {
        FrameLoop::Reset();
        Drawing::Register();
        AssetStore::Mount(Tests::Assets());
        client.SetActiveSession(&*rig);
        client.Race = 1;
        client.ClassId = 101;
    }
    // The client outlives a single test, so the session and the worn items must be taken out
    // again.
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
    // Throws away what the early refresh wrote. The first frame has to write it again, or the
    // client would not know what its character wears.
    client.EquippedItemIds.reset();
    FrameLoop::Step();
    EXPECT_TRUE(client.EquippedItemIds);
}

TEST_F(OwnAppearance, AHiddenHelmetShowsTheHair) {
    constexpr int HeadSlot = 1;
    // The set's list begins with the head, so its first item goes into slot 1.
    rig->Items().Inventory().Slot(HeadSlot).Id = ZoNewCharSet::EquipmentFor(101)->front();
    SceneObject& actor = PlayerAppearance::EnsureLocalPlayer();
    FrameLoop::Step();
    auto hair = [&] { return !actor.FindBelow("Hair")->Get<Renderer>()->Hidden(); };
    EXPECT_FALSE(hair());
    // A first byte of 1 hides the helmet and 0 shows it again; the inventory stays as it is.
    rig.Receive(WizHelmet, u8(1), u8(0), u32(321));
    EXPECT_TRUE(hair());
    rig.Receive(WizHelmet, u8(0), u8(0), u32(321));
    EXPECT_FALSE(hair());
}

TEST_F(OwnAppearance, AnotherRaceWearsTheSame) {
    constexpr int HeadSlot = 1, RightHandSlot = 6, WingSlot = 42;
    const auto worn = *ZoNewCharSet::EquipmentFor(101);
    ZoInventory& inventory = rig->Items().Inventory();
    inventory.Slot(HeadSlot).Id = worn[0];
    inventory.Slot(RightHandSlot).Id = worn[6];
    inventory.Slot(WingSlot).Id = 810178000;
    SceneObject& actor = PlayerAppearance::EnsureLocalPlayer();
    FrameLoop::Step();
    // A Ref turns false when its object is destroyed, which is how the test learns that the old
    // model has gone.
    const Ref<SceneObject> before = actor.Child("CleanCharacterModel");
    client.Race = 11;
    client.ClassId = 205;
    FrameLoop::Step();
    EXPECT_FALSE(before);
    // Joins the names of the whole new model, since only the beginnings of the part names are
    // checked.
    std::string parts;
    for (const SceneObject* part : TreeOf(*actor.Child("CleanCharacterModel"))) parts += part->Name() + " ";
    for (const char* part : {"CleanArmor_0_", "CleanWeapon_", "ZoWing_"}) EXPECT_THAT(parts, HasSubstr(part));
}

TEST_F(OwnAppearance, ABrokenFigureLeavesTheOldOneAsItWas) {
    Files::TemporaryFolder folder;
    // Stands in for the figure of race 11 and class 203, but has nothing except an empty root. The
    // first figure, race 1 and class 101, is not touched by it.
    Files::Replace(folder.Path() / "CharacterCleanPrefabs/r11_c203.object.json",
                   R"({"children": [{"name": "ModelRoot"}]})");
    AssetStore::Mount(folder.Path());
    SceneObject& actor = PlayerAppearance::EnsureLocalPlayer();
    FrameLoop::Step();
    auto& figure = *actor.Get<ZoCleanCharacterRig>();
    // Puts the figure into the same pose each time, so equal positions mean that the old skeleton
    // still moves as before.
    auto strike = [&] {
        figure.TrySampleAction("attack_sword0_A", 0.3f);
        return figure.TryResolveVisibleJoint(11)->Position();
    };
    const Vec3 wrist = strike();
    client.Race = 11;
    client.ClassId = 203;
    actor.Get<PlayerAppearance>()->RefreshEquipment();
    // Must hold before the next strike, which uses the joint unchecked.
    ASSERT_TRUE(figure.IsReady());
    EXPECT_LT(glm::distance(strike(), wrist), 0.001f);
}

TEST_F(OwnAppearance, ItTakesThePlaceOfWhatASceneBrought) {
    SceneObject& made = SceneObject::Make("ScenePlayer");
    made.SetTag("Player");
    SceneObject::Make("OldBody", &made).Add<SkinnedRenderer>();
    // Only the weapon has to go; the hand that holds it belongs to the scene's object and stays.
    SceneObject::Make("Weapon_Sword_1_0001", &SceneObject::Make("Hand", &made));
    // Found by its tag, so no second player is made beside it.
    EXPECT_EQ(&PlayerAppearance::EnsureLocalPlayer(), &made);
    FrameLoop::Step();
    EXPECT_TRUE(made.Child("CleanCharacterModel") && made.Child("Hand"));
    EXPECT_FALSE(made.Child("OldBody") || made.FindBelow("Weapon_Sword_1_0001"));
}

}  // namespace ZoMobile
