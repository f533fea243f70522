/*
 * Runs the weather preview in a small world and checks what it changes and what it gives back. The
 * fixture adds the preview to a HUD; a test switches it with Toggle, lets frames pass and then
 * reads materials, light, fog, particles and log lines. The preview takes the place of things that
 * others own, so much of the checking is about putting them back, also when it ends early or
 * somebody changes them meanwhile.
 */
#include "actors/local_player.h"
#include "base/log.h"
#include "engine/canvas/elements.h"
#include "engine/draw/drawing.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/shapes.h"
#include "engine/physics/physics.h"
#include "engine/scene/component_types.h"
#include "quality/layers.h"
#include "quality/player_focus.h"
#include "quality/weather_values.h"
#include "tests/engine/draw/screen.h"
#include "tests/world/atmosphere/sky_rig.h"
#include "world/atmosphere/weather/weather_preview.h"
#include "world/terrain/terrain_marker.h"

namespace ZoMobile {

namespace {

// Stands still for good. The tests add it to objects to see that the preview treats walkers
// otherwise than plain scenery.
struct Walker final : Component, IWalker {
    bool IsMoving() const override { return false; }
    void FaceImmediately(float) override {}
};

/// A scene that carries the preview: flat ground, and a red figure on it with the camera behind.
class Weather : public SkyRig {
protected:
    Weather() {
        camera->Owner().SetPosition({0, 1.6f, -4});
        camera->Owner().SetRotation(FromEuler({18, 0, 0}));
        camera->clear = ClearTo::Color;
        ground = &Thing("Unlit", {0, -0.5f, 0}, {0.5f, 0.5f, 0.5f, 1});
        ground->Owner().SetLocalScale({60, 1, 60});
        ground->Owner().Add<WorldTerrainMarker>();
        // The quad lies at local height 0.5 and the object at -0.5, so the ground is at world
        // height 0.
        ground->Owner().Add<MeshCollider>().SetMesh(CollisionMesh::Make(
            {{-1, 0.5f, -1}, {-1, 0.5f, 1}, {1, 0.5f, 1}, {1, 0.5f, -1}}, {0, 1, 2, 0, 2, 3}));
        player = &Thing("Lit", {0, 0.5f, 0}, {4, 0, 0, 1});
        player->Materials()[0]->Set("_Smoothness", 0.2f);
        player->Owner().Add<Walker>();
        PlayerFocus::Of(World::Current()).self = &player->Owner();
        SceneObject& hud = AddElement(Canvas::Make("HUD", 0), "HUD", Place::Fill()).Owner();
        // Made by its type name with no members set, so it runs on its own defaults. The cast
        // relies on that name giving this type.
        preview = &static_cast<ZoWeatherPreview&>(
            ComponentTypes::Add(hud, "ZoWeatherPreview", JsonValue::Members{}));
    }
    static MeshRenderer& Thing(const char* shader, Vec3 place, Color color = Color(1)) {
        auto& thing = SceneObject::Make("Thing").Add<MeshRenderer>();
        thing.Owner().SetPosition(place);
        thing.mesh = Shapes::Cube();
        thing.SetMaterial(Material::Make(shader));
        thing.Materials()[0]->Set("_BaseColor", color);
        return thing;
    }
    static bool IsWet(const Renderer& thing) {
        // The preview puts a material of its own, known by this ending, in place of the one the
        // renderer had.
        return thing.Materials()[0]->name.ends_with(" (Weather Preview)");
    }
    // The system must exist: both lookups are used unchecked, so call this only while the preview
    // runs.
    static std::size_t Particles(const char* system) {
        return World::Current().FindNamed(system)->Get<ParticleSystem>()->Particles().size();
    }
    static std::string Caption() { return World::Current().Find<Label>()->Text(); }

    Ref<MeshRenderer> ground, player;
    Ref<ZoWeatherPreview> preview;
    Log::Capture log;
};

TEST_F(Weather, SoaksDriesAndPutsAllBack) {
    // Kept to show two things: the preview leaves this material's values alone while it is on, and
    // hands back the very same one afterwards.
    const Ref<Material> own = player->Materials()[0];
    const Color ambient = Around().ambientSky;
    preview->Toggle();
    Pass(3.5f);
    EXPECT_EQ(Caption(), "Hava • Kapat");
    EXPECT_NEAR(player->Materials()[0]->Number("_Smoothness"), 0.52f, 0.01f);
    EXPECT_EQ(own->Number("_Smoothness"), 0.2f);
    EXPECT_EQ(ground->Materials()[0]->Number("_WeatherGround"), 1);
    EXPECT_FLOAT_EQ(sun->strength, 0.24f);
    EXPECT_FLOAT_EQ(Around().fogDensity, 0.006f);
    // The middle is 950 * (0.632 + 0.15), about 742; the drops fall by chance, hence the margin of
    // 70.
    EXPECT_NEAR(Particles("Local Rain"), 950 * (12 / 19.0 + 0.15), 70);
    EXPECT_GT(Particles("Ground Splashes"), 0u);
    // Said once, though 56 frames have passed by now.
    EXPECT_EQ(std::ranges::count(log.Lines(),
                                 "ZO_WEATHER_REFLECTION: Aktif renderer yansima istegini desteklemiyor."),
              1)
        << "there is no screen";

    preview->Toggle();
    // Drying takes time: after 14.5 s the preview still holds the scene, and one second later it
    // has let go.
    Pass(14.5f);
    EXPECT_TRUE(preview->Captured());
    const Ref<Material> others = Material::Make("Lit");
    // Somebody else changes the ground while it is still held. Putting back must leave this newer
    // material, not bring back the one from before.
    ground->SetMaterial(others);
    Pass(1);
    EXPECT_FALSE(preview->Captured() || World::Current().FindNamed("Local Rain") || Around().sky);
    EXPECT_EQ(player->Materials()[0], own);
    EXPECT_EQ(ground->Materials()[0], others);
    EXPECT_TRUE(sun->strength == 1 && Around().fog == FogKind::None && Around().ambientSky == ambient);
    EXPECT_EQ(camera->clear, ClearTo::Color);
    EXPECT_EQ(Caption(), "Yağmur • Dene");
}

TEST_F(Weather, WetsOnlyWhatItMayAndOnlyItsOwnWorld) {
    // Each differs from the wet player in one or two ways: see-through, another shader, or a
    // walker far off. The house is farther still but no walker, so it does get wet.
    Renderer &glass = Thing("Lit", {}), &dull = Thing("SimpleLit", {}), &far = Thing("Lit", {40, 0, 0}),
             &painted = Thing("Unlit", {}), &farHouse = Thing("Lit", {90, 0, 0});
    glass.Materials()[0]->MakeTransparent();
    far.Owner().Add<Walker>();
    painted.Owner().Add<Walker>();
    Ref<Renderer> foreign;
    {
        // Things made inside this block belong to the other world; the scope's end makes the
        // fixture's world current again.
        World::Scope other(Scenes::Create("World_Other").InWorld());
        foreign = &Thing("Lit", {});
    }
    preview->Toggle();
    EXPECT_FALSE(IsWet(glass) || IsWet(dull) || IsWet(far) || IsWet(painted) || IsWet(*foreign));
    EXPECT_TRUE(IsWet(farHouse));
    // Registering wets it at once, without another Toggle or a frame in between.
    far.Owner().SetPosition({30, 0, 0});
    ZoWeatherPreview::RegisterMapRoot(far.Owner());
    EXPECT_TRUE(IsWet(far));
}

TEST_F(Weather, ARoofKeepsTheRainOffAndAJumpLeavesItBehind) {
    SceneObject& roof = SceneObject::Make("Roof");
    roof.SetLayer(MapObjectLayer);
    // Hangs around height 6, right over the player at the origin.
    roof.Add<BoxCollider>().Set({0, 6, 0}, {4, 1, 4});
    preview->Toggle();
    Pass(2);
    EXPECT_EQ(Particles("Local Rain") + Particles("Ground Splashes"), 0u);
    player->Owner().SetPosition({10, 0, 0});
    Pass(2);
    EXPECT_GT(Particles("Local Rain"), 500u);
    // A jump of 35 m. One frame later fewer than 70 drops are left of more than 500, so the old
    // ones are not carried along.
    player->Owner().SetPosition({-25, 0, 0});
    Pass(0.0625f);
    EXPECT_LT(Particles("Local Rain"), 70u);
}

TEST_F(Weather, EndsAtOnceInTheBackgroundOrWithoutAPlayer) {
    preview->Toggle();
    World::Current().SetShown(false);
    // Two frames. The player's material is back without the slow drying that a second Toggle
    // brings.
    Pass(0.1f);
    EXPECT_FALSE(preview->Captured() || IsWet(*player));
    World::Current().SetShown(true);
    preview->Toggle();
    // The preview ends by itself once its player is gone, and the next Toggle only logs why it
    // cannot start.
    player->Owner().Destroy();
    Pass(0.1f);
    EXPECT_FALSE(preview->Captured());
    preview->Toggle();
    EXPECT_TRUE(log.Has("ZO_WEATHER: Oyuncu ve oyun kamerasi hazir olmali."));
}

TEST_F(Weather, WetGroundMirrorsThePlayerIfTheOptionsAllow) {
    TestScreen screen(504, 240);
    auto belowThePlayer = [&](const char* picture) {
        // Without the drops, which fall by chance.
        World::Current().FindNamed("Rainy Evening Preview")->SetActive(false);
        Drawing::DrawWorlds();
        screen.Save(picture);
        // The figure's middle is 0.5 above the ground, so its mirror image is 0.5 below; this is
        // the near side of that image.
        const Vec3 pixel = camera->ToScreen({0, -0.5f, -0.5f});
        const Color color = screen.At(int(pixel.x), int(pixel.y));
        // It is switched off by now, so the search has to include inactive objects.
        World::Current().FindNamed("Rainy Evening Preview", Among::All)->SetActive(true);
        // The figure is pure red and the ground is grey, with red equal to green, so a clear
        // surplus of red means a reflection.
        return color.r - color.g;
    };
    preview->Toggle();
    Pass(7);
    EXPECT_GT(belowThePlayer("wet_ground"), 0.05f);
    EXPECT_EQ(player->Owner().Layer(), 0);
    EXPECT_EQ(std::get<Ref<Texture>>(*Around().shaderValues.Find(WeatherValue::Reflection))->Size(),
              Vec2(512, 256));
    EXPECT_EQ(ShaderValue<float>(WeatherValue::EnvironmentReady), 1);
    Choose([](auto& options) { options.mapReflections = false; });
    Pass(0.1f);
    EXPECT_LT(belowThePlayer("wet_ground_without_mirror"), 0);
    EXPECT_FALSE(log.Has("ZOMOBILE_DRAW"));
}

}  // namespace

}  // namespace ZoMobile
