/*
 * Dresses the older figure and checks what comes of it: which slot a part's name stands for, when
 * bare body parts are put in, whether plain materials return, and what a stored look writes into
 * the client's session. The tests act on the actor that OlderRig loads and read the result from
 * the scene, the renderers, the session or the log.
 */
#include "character/legacy/looks/armor_variants.h"
#include "character/legacy/looks/site_look.h"
#include "core/game_session.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/character_controller.h"
#include "tests/character/legacy/older_rig.h"
#include "world/entities/players/player_appearance.h"

namespace ZoMobile {
namespace {

using OlderLooks = OlderRig;

TEST_F(OlderLooks, NamesTellSlotsAndBones) {
    for (const auto& [name, slot] : {std::pair("2_1001_30_0", 0),
                                     {"1_1001_30_0", 4},
                                     {"Item_216002_Legs", 3},
                                     {"x_hair_y", 0},
                                     {"Face", -1}})
        EXPECT_EQ(ZoRebirthArmorAppearance::SlotOf(name), slot) << name;
    SceneObject* bone = actor;
    // Each pass hangs the new object under the last one, so the chain ends at End_Site.002. The
    // path expected below loses the number prefixes, the .002 ending and the Bip01 step.
    for (const char* name : {"1-Bip01", "2-Hips", "3-Spine", "End_Site.002"})
        bone = &SceneObject::Make(name, bone);
    EXPECT_EQ(Legacy::BonePath(*actor, *bone), "Hips/Spine/End_Site");
}

TEST_F(OlderLooks, BarePartsShowWhereNothingIsWorn) {
    const auto plate = AssetStore::Load<ObjectTemplate>("ZoAvatars/Race12_Plate"),
               basic = AssetStore::Load<ObjectTemplate>("ZoAvatars/Race12_Drevik");
    // Entries 1 and 2 are zero, which means nothing is worn there. The basic upper part has to
    // come in and the plate's own top has to go dark, but no basic lower part may appear.
    const std::array<std::uint32_t, 6> worn = {1, 0, 0, 1, 1, 1};
    ZoArmorAppearance::Apply(actor, plate.Get(), basic.Get(), worn);
    EXPECT_EQ(Bone("ZoBasic_upper").Get<SkinnedRenderer>()->Bones()[0], &Bone("Hips"));
    EXPECT_FALSE(Bone("2_1112_10_0").Get<Renderer>()->Enabled() || actor->FindBelow("ZoBasic_lower"));
    Bone("Neck").Destroy();
    ZoArmorAppearance::Apply(actor, plate.Get(), basic.Get(), worn);
    EXPECT_TRUE(log.Has("ZOMOBILE_ARMOR: basic upper rig does not match"));
}

TEST_F(OlderLooks, RebornArmourGlows) {
    const Renderer& top = *Bone("2_1112_10_0").Get<Renderer>();
    // A copy of the list, so it still holds the plain materials after the armour has changed the
    // renderer.
    const auto plain = top.Materials();
    ZoRebirthArmorAppearance::Apply(actor, std::array<std::uint32_t, 6>{0, 216001010});
    EXPECT_NE(top.Materials(), plain);
    ZoRebirthArmorAppearance::Apply(actor, Hands(0));
    EXPECT_EQ(top.Materials(), plain);
}

TEST_F(OlderLooks, OnlyTheOwnCharactersLookChangesItsClient) {
    GameSession& client = GameSession::Current();
    // Nine different numbers show which entries were written. The look fills eight, so the 9 at
    // the end has to survive.
    client.EquippedItemIds = {1, 2, 3, 4, 5, 6, 7, 8, 9};
    ASSERT_TRUE(ZoSiteCharacterLook::ApplyDefaultLook(&SceneObject::Make("Other")));
    EXPECT_EQ(client.EquippedItemIds->at(6), 7u);

    Hold(Samples::SampleSword);
    actor->Add<PlayerAppearance>();
    ASSERT_TRUE(ZoSiteCharacterLook::ApplyDefaultLook(actor));
    EXPECT_THAT(*client.EquippedItemIds, testing::ElementsAre(256003071, 256001071, 0, 256002071, 256004071,
                                                              256005071, 111311041, 1111110041, 9));
    EXPECT_EQ(client.Race, 2);
    EXPECT_FALSE(actor->Get<ZoWeaponAppearance>() || actor->Get<ZoSourceLocomotionPose>())
        << "today's figure has come";
    client.EquippedItemIds.reset();

    // Thirteen zeros are sound JSON but no usable look, so this one is refused without a parse
    // failure. Just the second file adds to that count.
    Write("short.json", R"({"inventoryEquipment": [0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0]})");
    Write("broken.json", "{");
    EXPECT_FALSE(ZoSiteCharacterLook::TryLoad("short") || ZoSiteCharacterLook::TryLoad("broken"));
    EXPECT_EQ(Logged("parse fail"), 1);
}

TEST_F(OlderLooks, ProportionsLeaveTheCapsuleItsSize) {
    auto& body = actor->Add<CharacterController>();
    ZoCharacterProportions::ApplyToLocalPlayer(actor);
    EXPECT_LT(actor->LocalScale().y, 1);
    // The capsule's height is scaled along with the actor, so it has to grow as the actor shrinks:
    // at a scale of 0.8 it would be 2.5, and 0.8 * 2.5 = 2.
    EXPECT_FLOAT_EQ(body.Height() * actor->LocalScale().y, 2);
}

}  // namespace
}  // namespace ZoMobile
