/*
 * Checks how bloom and zone atmosphere change the look of a scene and give it back, and how gate
 * pieces move. The fixture fixes the scene's own look first, then adds both effects; tests switch
 * them or change the zone, let time pass, and compare light, fog, shader values and
 * post-processing. Both effects share the camera's flags, and the atmosphere shares the sun with
 * the ground, so the order in which users begin and end is tested as well.
 */
#include <cmath>

#include "engine/assets/asset_store.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "session/self/zones.h"
#include "tests/world/atmosphere/sky_rig.h"
#include "world/atmosphere/gate_fx_motion.h"
#include "world/atmosphere/screen_bloom.h"
#include "world/atmosphere/shared_sun.h"
#include "world/atmosphere/zone_atmosphere.h"

namespace ZoMobile {

namespace {

class Atmosphere : public SkyRig {
protected:
    Atmosphere() {
        // Set before the effects are added, so that these values are the look they have to return
        // to. IsTheScenes compares with the same numbers.
        Around().fog = FogKind::Linear;
        Around().SetAmbient(Color(0.1f));
        SceneObject& hud = SceneObject::Make("HUD");
        hud.Add<ZoScreenBloom>();
        hud.Add<ZoneAtmosphereManager>();
        Pass(0.125f);
    }
    static void Switch(bool bloom, bool atmosphere) {
        Choose([&](auto& options) { options.screenBloom = bloom, options.zoneAtmosphere = atmosphere; });
    }
    void GoTo(std::uint8_t zone) { rig->Zones().PlaceAt(zone, {}); }
    static PostLook Look() { return PostVolume::LookOf(World::Current()); }
    // Adds three switches, so 3 means all are on and 0 none; a 1 or 2 shows that they have come
    // apart.
    int Flags() const { return camera->postProcessing + camera->hdr + RenderPipeline::Current().hdr; }
    // Covers only what the atmosphere changes. Bloom, saturation and exposure are left out, so
    // this can hold while the bloom is running.
    bool IsTheScenes() const {
        return sun->strength == 1 && sun->shadowStrength == 1 && Around().fog == FogKind::Linear &&
               Around().fogDensity == 0.01f && Around().ambientSky == Color(0.1f) &&
               Around().heightFog.z == 0 && ShaderValue<Vec4>("_ZoAtmoFogColor") == Vec4(0) &&
               Look().tonemap == Tonemap::None;
    }
};

TEST_F(Atmosphere, BloomIsTunedByTheZone) {
    for (const auto& [zone, expected] : {std::pair(40, Vec4(0.569f, 2, 15, 0.023f)),
                                         {200, {0.89f, 0.44f, 20, 0}},
                                         {27, {0.818f, 1.1375f, 0, -0.667f}},
                                         {71, {0.95f, 0.45f, 25, 0.076f}},
                                         {95, {0.784f, 0.55f, -25, 0.434f}}}) {
        GoTo(std::uint8_t(zone));
        Pass(0.1f);
        const PostLook look = Look();
        // One distance over all four values, so their errors together have to stay under 0.002.
        EXPECT_LT(
            glm::distance(Vec4(look.bloomThreshold, look.bloomIntensity, look.saturation, look.exposure),
                          expected),
            0.002f)
            << zone;
    }
    EXPECT_TRUE(IsTheScenes()) << "no preset has the atmosphere";
}

TEST_F(Atmosphere, HdrStaysUntilTheLastOfTheTwoEndsInAnyOrder) {
    // In the first run the bloom ends before the atmosphere; in the second the atmosphere begins
    // first and also ends first. Both orders must leave the flags on until the last one is gone.
    for (const auto& [bloom, atmosphere] : {std::pair(true, true),
                                            {false, true},
                                            {false, false},
                                            {false, true},
                                            {true, true},
                                            {true, false},
                                            {false, false}}) {
        Switch(bloom, atmosphere);
        Pass(0.1f);
        EXPECT_EQ(Flags(), bloom || atmosphere ? 3 : 0);
    }
    Switch(true, false);
    const Ref<Camera> old = camera;
    old->SetEnabled(false);
    // The flags have to move to the new main camera and be taken off the old one, which is still
    // held in order to check that.
    camera = &SceneObject::Make("Another").Add<Camera>();
    camera->Owner().SetTag("MainCamera");
    Pass(0.1f);
    EXPECT_EQ(Flags(), 3);
    EXPECT_FALSE(old->postProcessing);
}

TEST_F(Atmosphere, BlendsInAndOnFromWhatIsShown) {
    const Quat direction = sun->Owner().Rotation();
    Switch(true, true);
    Pass(0.625f);
    // The blend lasts 2.5 s, so 0.625 s is a quarter. Eased, that is 3 × 0.0625 - 2 × 0.015625 =
    // 0.15625 of the way from 1 to 1.3.
    EXPECT_NEAR(sun->strength, 1 + 0.3f * 0.15625f, 0.001f) << "a quarter of the time, eased";
    EXPECT_EQ(Look().exposure, 0.75f);
    Pass(0.625f);
    GoTo(12);
    Pass(1.25f);
    // The zone changed halfway, at 1.15, and half of a new blend has passed since. Starting again
    // from 1 or from 1.3 would miss this value.
    EXPECT_NEAR(sun->strength, (1.15f + 0.8f) / 2, 0.001f);
    Pass(1.5f);
    EXPECT_EQ(Around().fog, FogKind::ExponentialSquared);
    EXPECT_LT(glm::distance(ShaderValue<Vec4>("_ZoAtmoFogParams"), Vec4(0.0058f, -4, 0.1f, 0.55f)), 1e-5f);
    EXPECT_NEAR(Look().saturation, -14, 0.001f) << "over that of the bloom";
    EXPECT_EQ(sun->Owner().Rotation(), direction);
}

TEST_F(Atmosphere, TheSceneGetsItsLookBack) {
    // The loss of the session comes last because it is not undone: the loop brings back only the
    // zone and the switches.
    const std::function<void()> ends[] = {[] { Switch(true, false); }, [&] { GoTo(71); },
                                          [] { GameSession::Current().SetActiveSession(nullptr); }};
    for (const auto& end : ends) {
        GoTo(21);
        Switch(true, true);
        Pass(3);
        EXPECT_FALSE(IsTheScenes());
        end();
        Pass(0.1f);
        EXPECT_TRUE(IsTheScenes());
    }
}

TEST_F(Atmosphere, WaitsForASunOfItsOwnWorldAndSurvivesItsLoss) {
    Switch(true, true);
    Pass(3);
    sun->Owner().Destroy();
    Ref<Light> foreign;
    {
        // Makes the other world current for this block only, so the light named Sun is created
        // there and must stay untouched at 1.
        World::Scope other(Scenes::Create("World_Other").InWorld());
        foreign = &SceneObject::Make("Sun").Add<Light>();
    }
    Pass(3);
    EXPECT_EQ(foreign->strength, 1);
    sun = &SceneObject::Make("Sun").Add<Light>();
    // Longer than the 2.5 s blend, which has to begin anew with the new sun.
    Pass(3.5f);
    EXPECT_FLOAT_EQ(sun->strength, 1.3f);
    Switch(true, false);
    EXPECT_TRUE(IsTheScenes());
}

TEST_F(Atmosphere, AProfileMayTurnTheSunAndDoWithoutFog) {
    // Edits the profile that Resolve hands out, not a copy, so the changes reach the running
    // atmosphere. With no blend time the whole look is there after one frame.
    ZoneLook& look = *ZoneVisualProfile::Resolve(25);
    look.blendSeconds = 0;
    look.fog = false;
    look.overrideSunRotation = true;
    const Quat own = sun->Owner().Rotation(), ofGround = FromEuler({45, 203, 0});
    // The ground begins first and ends first.
    SharedSun::Ask(*sun, SharedSun::Ground,
                   {.softShadows = true, .shadowStrength = 0.9f, .rotation = ofGround});
    Switch(true, true);
    Pass(0.0625f);
    EXPECT_EQ(Around().fog, FogKind::None);
    EXPECT_EQ(ShaderValue<Vec4>("_ZoAtmoFogParams"), Vec4(0, 0, 0.08f, 0));
    EXPECT_TRUE(sun->castsShadows);
    // The ground withdraws while the atmosphere still holds the sun, so the profile's direction
    // shows. If each user simply put back what it had found, the atmosphere would later restore
    // the ground's 45, 203 instead of the sun's own direction.
    SharedSun::Ask(*sun, SharedSun::Ground, {});
    EXPECT_LT(AngleBetween(sun->Owner().Rotation(), FromEuler({50, -30, 0})), 0.1f);
    Switch(true, false);
    EXPECT_LT(AngleBetween(sun->Owner().Rotation(), own), 0.1f);
    EXPECT_TRUE(IsTheScenes() && !sun->castsShadows);
}

TEST_F(Atmosphere, TheContentsProfileComesBeforeTheBuiltInOne) {
    const std::filesystem::path folder = rig.folder.Path() / "ZoAtmosphere";
    std::filesystem::create_directories(folder);
    Files::Replace(folder / "Zone_Aurenth.atmosphere.json", R"({"sunIntensity": 2, "tonemap": 1})");
    // Cut off after the colon, so it cannot be parsed and the built-in profile has to be used.
    Files::Replace(folder / "Zone_Brackwold.atmosphere.json", R"({"sunIntensity": )");
    AssetStore::Mount(rig.folder.Path());
    EXPECT_EQ(ZoneVisualProfile::Resolve(2)->sunIntensity, 2);
    EXPECT_EQ(ZoneVisualProfile::Resolve(2)->tonemap, ZoneTonemap::Neutral);
    EXPECT_EQ(ZoneVisualProfile::Resolve(1)->name, "Zone_Brackwold (kod)");
    AssetStore::Reset();
}

TEST_F(Atmosphere, AGatesPiecesGoRoundTheirKeysAtAnyRate) {
    SceneObject& piece = SceneObject::Make("Piece");
    const auto& renderer = piece.Add<MeshRenderer>();
    auto& motion = piece.Add<FarholtGateFxMotion>();
    for (float yaw : {0, 20, 40, 60}) motion.RotationKeys.push_back(FromEuler({0, yaw, 0}));
    motion.KeyRate = 2;
    // Each call first lets time pass, so the seconds of all calls add up.
    auto yaw = [&](float seconds) { return Pass(seconds), ToEuler(piece.LocalRotation()).y; };
    // 0.75 s at 2 keys a second is 1.5 keys, halfway from 20 to 40.
    EXPECT_NEAR(yaw(0.75f), 30, 0.1f);
    // Now 1.875 s, or 3.75 keys: three quarters of the way from 60 back to 0.
    EXPECT_NEAR(yaw(1.125f), 15, 0.1f) << "from the last key back to the first";
    EXPECT_TRUE(renderer.overrides.Empty());
    motion.TextureVelocity = {0.5f, 0};
    motion.RotationVelocityRadians.y = glm::radians(5.0f);
    // At 2 s the four keys have gone round once and give 0. The rotation counts from the start, 5
    // degrees × 2 s = 10, and so does the texture, 0.5 × 2 = 1.
    EXPECT_NEAR(yaw(0.125f), 10, 0.1f);
    EXPECT_EQ(std::get<Vec4>(*renderer.overrides.Find("_MainTex_ST")), Vec4(1, 1, 1, 0));
    motion.RotationVelocityRadians.y = 0;
    // Rates without a usable key position have to give the first key. 3e38 is finite itself, but
    // times more than 2 s it overflows a float.
    for (float rate : {-3.0f, INFINITY, NAN, 3e38f}) {
        motion.KeyRate = rate;
        EXPECT_NEAR(yaw(0.0625f), 0, 0.1f) << rate;
    }
}

}  // namespace

}  // namespace ZoMobile
