/*
 * Puts the whole figure through its paces in the scene: holding weapons, sitting, walking,
 * running, and wearing armour and stored looks. Each test equips the figure, lets some frames pass
 * until the pose has settled, and then measures bones and items or reads the log. Pictures can be
 * saved along the way, but no check depends on them.
 */
#include "character/legacy/looks/armor_variants.h"
#include "character/legacy/looks/race12_avatar.h"
#include "character/legacy/looks/site_look.h"
#include "character/rig/character_rig.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "tests/character/legacy/older_rig.h"
#include "tests/engine/draw/screen.h"

namespace ZoMobile {
namespace {

using enum ZoGripHand;

class OlderScene : public OlderRig {
protected:
    /// From the front and from the side, for whoever has set ZO_PICTURES to a folder.
    void Picture(const std::string& name) {
        if (!std::getenv("ZO_PICTURES")) return;
        // Made at the first picture and kept for the rest of the test, so a run without pictures
        // needs no screen.
        if (!screen) screen.emplace(720, 560);
        SceneObject& camera = *World::Current().FindTagged("MainCamera");
        for (const auto& [side, yaw] : {std::pair("front", 25.0f), {"side", -90.0f}}) {
            // The turn comes first, because the place is worked out from the camera's new forward
            // direction: 6.2 back from a point 1 above the actor's origin, which keeps the figure
            // in the middle.
            camera.SetRotation(FromEuler({2, 180 + yaw, 0}));
            camera.SetPosition(actor->Position() + Vec3(0, 1, 0) - camera.Forward() * 6.2f);
            Drawing::DrawWorlds();
            screen->Save("older_" + name + "_" + side);
        }
    }
    float Height(std::string_view bone) const { return Bone(bone).Position().y; }

    /// How far the left ankle strays over the ground while it is down, in the worst of some steps.
    float Slide(float speed) {
        float worst = 0;
        std::optional<Vec3> planted;
        for (int frame = 0; frame < 150; ++frame) {
            Pass(Step, speed);
            const Vec3 ankle = Bone("LeftAnkle").Position();
            const float ahead = ankle.z - actor->Position().z;
            // An ankle above 0.11, or more than 0.15 before or behind the actor, counts as lifted
            // or rolling. The spot is forgotten then, so that one step is not measured against the
            // next.
            if (ankle.y > 0.11f || std::abs(ahead) > 0.15f) {
                planted.reset();
                continue;
            }
            if (!planted) planted = ankle;
            worst = std::max(worst, PlanarDistance(*planted, ankle));
        }
        return worst;
    }

    std::optional<TestScreen> screen;
};

TEST_F(OlderScene, HoldsEachWeaponInItsHandAndTheRightWayRound) {
    Hold(Samples::SampleSword, Samples::SampleShield);
    Pass(0.5);
    Picture("sword_and_shield");
    EXPECT_LT(glm::distance(Held(Right).Position(), Bone("RightWrist").Position()), 0.15f);
    EXPECT_TRUE(Held(Right).Up().z > 0 && Held(Right).Up().y > 0)
        << "the blade points away, and not to the ground";
    // The shield belongs to the forearm: it hangs below the elbow but must not follow the wrist.
    EXPECT_TRUE(Held(Left).IsBelow(Bone("LeftElbow")) && !Held(Left).IsBelow(Bone("LeftWrist")));

    Hold(Samples::SampleTwoHandSword);
    Pass(0.5);
    Picture("two_hands");
    // A two-handed sword takes up the right grip alone. The left hand is judged in the sword's own
    // space instead: below the grip's origin and within 0.1 of the blade's axis.
    EXPECT_FALSE(appearance->TryGetGrip(Left));
    const Vec3 leftHand = TransformPoint(Held(Right).ToLocal(), Bone("End_Site").Position());
    EXPECT_TRUE(leftHand.y < 0 && glm::length(leftHand) < 0.3f && std::hypot(leftHand.x, leftHand.z) < 0.1f)
        << "on the hilt";

    Hold(0, Samples::SampleBow);
    Pass(0.5);
    Picture("bow");
    // The bow has to sit at the tip of the left hand, and not at the wrist as the sword does.
    EXPECT_LT(glm::distance(Held(Left).Position(), Bone("End_Site").Position()), 0.01f);
    EXPECT_TRUE(log.Has(
        "ZOMOBILE_BOW_NATIVE_READY: actor=PreviewCharacter_Older race=12 frames=24 socket=ZO_BOW_SOCKET_7"));

    Hold(Samples::SampleStaff);
    Pass(0.5);
    Picture("staff");
    EXPECT_TRUE(log.Has("ZOMOBILE_NATIVE_WEAPON: playing breath duration=2.00s on ClientMesh_1_3001_00_0"));
    EXPECT_TRUE(
        log.Has("ZOMOBILE_GRIP_PROFILE: item=135950000 stem=1_3001_00_0 hand=Right mode=ClientPlugOffset"));
    // Comes last so that it covers each weapon held above. On failure it prints the whole log.
    EXPECT_FALSE(log.Has("missing") || log.Has("ZOMOBILE_SCENE")) << testing::PrintToString(log.Lines());
}

TEST_F(OlderScene, SitsWalksAndRuns) {
    Hold(Samples::SampleSword, Samples::SampleShield);
    Pass(0.5);
    const float standing = Height("Hips");
    locomotion->SetSitting(true);
    Pass(0.5);
    Picture("sitting");
    // Sitting lowers the hips by a fixed 0.38 from the height measured while standing.
    EXPECT_NEAR(Height("Hips"), standing - 0.38f, 0.02f);
    EXPECT_GT(Bone("LeftKnee").Position().z, 0.3f);
    EXPECT_LT(Height("LeftAnkle"), 0.15f) << "the feet stay on the ground";
    locomotion->SetSitting(false);

    for (const auto& [name, gait, speed, cape] :
         {std::tuple("walking", 0.5f, 1.6f, 1), {"running", 1.0f, 5.5f, 2}}) {
        Go(gait);
        // 33 frames, so that the change of gait is over before the feet are measured.
        Pass(0.55, speed);
        Picture(name);
        EXPECT_EQ(locomotion->CapeMovementState(), cape);
        // It goes faster than the motion was made for.
        const float locked = Slide(speed);
        // The same gait is measured again without the foot lock. With the lock the slide has to
        // stay under 60 percent of this: if the free foot slides 0.10, the locked one must stay
        // below 0.06. The lock is switched on again for the next gait.
        locomotion->stabilizeStanceFoot = false;
        EXPECT_LT(locked, Slide(speed) * 0.6f) << name;
        locomotion->stabilizeStanceFoot = true;
    }
}

TEST_F(OlderScene, WearsAnArmourVariantAndAWeaponThatGlows) {
    constexpr std::uint32_t burning = 149901000, drevikTop = 217001000;
    // One list serves both calls below: the armour is read from the front entries, the burning
    // weapon from entry 6.
    const std::array<std::uint32_t, 8> worn = {216003000, drevikTop, 0,       216002000,
                                               216004000, 216005000, burning, 0};
    const auto plate = AssetStore::Load<ObjectTemplate>("ZoAvatars/Race12_Plate");
    ZoExactArmorAppearance::Apply(&animator->Owner(), plate, 12, 1, worn);
    WeaponAttachmentManager::Apply(actor, worn, 12, 201);
    Pass(0.5);
    Picture("variant");
    EXPECT_TRUE(actor->FindBelow("ZoOfficial_fire_FX"));
    // The plate's plain top is hidden, not destroyed, so that it can be shown again when the
    // variant is taken off.
    EXPECT_FALSE(Bone("2_1112_10_0").Get<Renderer>()->Enabled());
    // A Ref turns false once its object is destroyed. That tells below whether the variant's top
    // was kept or made anew.
    const Ref<SceneObject> top = &Bone("2_1412_10_0");
    EXPECT_EQ(top->Get<SkinnedRenderer>()->Bones()[0], &Bone("Hips"));

    auto other = worn;
    // Only the weapon changes, so the armour must not be rebuilt.
    other[6] = 0;
    ZoExactArmorAppearance::Apply(&animator->Owner(), plate, 12, 1, other);
    EXPECT_TRUE(top) << "the hands are no armour";
    ZoExactArmorAppearance::Apply(&animator->Owner(), plate, 12, 1, Hands(0));
    EXPECT_FALSE(top);
    EXPECT_TRUE(Bone("2_1112_10_0").Get<Renderer>()->Enabled());

    Hold(Samples::SampleSword, Samples::SampleShield);
    // These two glows are for the picture. Which element wins is checked in the weapon tests.
    appearance->ApplyElementGlow(Held(Right), {.ResourceId = 19990000, .Ice = 120});
    appearance->ApplyElementGlow(Held(Left), {.ItemId = Samples::SampleShield, .Poison = 120});
    Pass(0.6);
    Picture("plain_glow");
}

TEST_F(OlderScene, TheWarriorOfRace12ShowsWhatItWears) {
    const std::array<std::uint32_t, 8> worn = {0, 216001011, 0, 0, 216004011, 216005011, 121101007, 0};
    // One item alone, and in entry 0, matches no ready-made figure.
    EXPECT_FALSE(ZoRace12AvatarAppearance::MatchingPrefab(12, 1, std::array<std::uint32_t, 8>{216004001}));
    // The old body has to go before the new one is copied in, as both have bones of the same names
    // and Bone would not tell them apart. The fixture's animator went with it and must not be used
    // any more.
    animator->Owner().Destroy();
    ZoRace12AvatarAppearance::MatchingPrefab(12, 1, worn)->Copy(actor);
    ZoRace12AvatarAppearance::Apply(actor, worn);
    WeaponAttachmentManager::Apply(actor, worn, 12, 201);
    Pass(0.5);
    Picture("race12");
    // Entry 1 is filled, so the item's chest replaces the default one. Entry 3 is zero, so the
    // default legs stay.
    EXPECT_TRUE(Bone("Item_216001_Chest").Active() && Bone("Default_Legs").Active());
    EXPECT_FALSE(Bone("Default_Chest").Active() || Bone("Item_216002_Legs").Active());
    EXPECT_TRUE(log.Has("ZOMOBILE_RACE12_TEXTURES: applied=12/12"));
    EXPECT_TRUE(actor->FindBelow("FarholtWeaponFX_12020"));
}

TEST_F(OlderScene, ASecondFigureIsDressedFromAStoredLook) {
    // The stored model brings a figure of its own as the child Imported. It has to be gone once
    // the second figure is dressed.
    Write("ZoSiteCharacters/Models/upc_dorvak_tu_rog.object.json",
          R"({"children": [{"name": "Imported", "template": "ZoAvatars/Race12_Plate"}]})");
    Hold(Samples::SampleDagger, Samples::SampleDagger);
    SceneObject* second =
        ZoSiteCharacterLook::SpawnPanelPreview(ZoSiteCharacterLook::DefaultLookResource, {0.6f, 0, -0.9f});
    ASSERT_TRUE(second);
    Pass(0.5);
    Picture("stored_look");
    EXPECT_EQ(second->Name(), "PreviewCharacter_Site_Tuvarin");
    EXPECT_TRUE(second->Get<ZoCleanCharacterRig>()->IsReady() &&
                second->FindBelow("CleanWeapon_1_1101_00_0"));
    EXPECT_FALSE(log.Has("ZO_SITE_LOOK_"));
    EXPECT_FALSE(second->Child("Imported")) << "two figures in one place";
}

}  // namespace
}  // namespace ZoMobile
