/*
 * Tests how the map options reach the things in a scene: renderers, textures, animators,
 * reflection probes, the sky and the values given to shaders. Each test builds objects under
 * telling root names, changes options through Choose() and checks the result, mostly without a
 * frame because a change of options is applied at once. Several tests go back to full quality to
 * prove that original values were kept.
 */
#include "quality/map_quality.h"
#include "engine/draw/passes/reflection_probe.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/platform/device.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "quality/weather_values.h"
#include "tests/engine/scene/scene_rig.h"

namespace ZoMobile {

namespace {

class MapOptions : public SceneTest {
protected:
    MapOptions() {
        ZoPerformanceSettings::ResetStatics();
        ZoMapQuality::ResetStatics();
        Choose([](auto&) {});
        ZoPerformanceManager::Ensure(SceneObject::Make("Client"));
    }
    // One test turns the current device into a phone, and that device outlives the fixture.
    ~MapOptions() override { Device::Current().phone = false; }

    template <class Change>
    static void Choose(Change change) {
        ZoPerformanceOptions options = ZoPerformanceSettings::Defaults();
        change(options);
        ZoPerformanceSettings::Set(options, false);
    }
    // The root's name is what the map quality goes by, so the renderer sits on a child of it. The
    // shader is registered once and found again by later calls.
    static Renderer& Thing(const char* root, const char* shader = "Unlit") {
        if (!Shader::Named(shader)) Shader::Register({.name = shader});
        auto& thing = SceneObject::Make("Thing", &SceneObject::Make(root)).Add<MeshRenderer>();
        thing.SetMaterial(Material::Make(shader));
        return thing;
    }
    // The value must exist and be a float; a missing one would be dereferenced here.
    static float Value(Property name) {
        return std::get<float>(*WeatherValue::Of(World::Current()).Find(name));
    }
};

// The shader matches whatever its letter case. Watermill has the word in its root name too and
// must stay, so a plain search for it would hide too much.
TEST_F(MapOptions, WaterIsKnownByItsShaderOrItsRoot) {
    Renderer &byShader = Thing("Lake", "Test/DeepWATER"), &byRoot = Thing("Havelmere_water"),
             &mill = Thing("Watermill");
    Choose([](auto& options) { options.mapWater = ZoDetail::Low; });
    EXPECT_TRUE(byShader.Hidden() && byRoot.Hidden());
    EXPECT_FALSE(mill.Hidden());
    EXPECT_EQ(Value("_ZoMapWaterQuality"), 0);

    Renderer& later = Thing("Farholt_Water");
    Frame(1);
    EXPECT_FALSE(later.Hidden()) << "nothing is searched without a change of scenes";
    ZoMapQuality::MarkDirty();
    Frame(1);
    EXPECT_TRUE(later.Hidden());

    // The switched-off options win over the low water: everything is shown and the quality reads
    // 2, as at full detail.
    Choose([](auto& options) { options.mapWater = ZoDetail::Low, options.enabled = false; });
    EXPECT_FALSE(byShader.Hidden() || byRoot.Hidden());
    EXPECT_EQ(Value("_ZoMapWaterQuality"), 2);
}

// High gives back -0.5 and 8, the wall's own values, even after Low and Medium have overwritten
// them, so they must be kept from before the first change. The town's texture is never touched.
TEST_F(MapOptions, TheWarZoneGetsBlurredAndItsOwnSharpnessBack) {
    const auto wall = Texture::Make(1, 1, Bytes(4)), other = Texture::Make(1, 1, Bytes(4));
    wall->mipBias = -0.5f;
    wall->anisotropy = 8;
    Renderer& prop = Thing("Farholt_Grestan_Props");
    prop.Materials()[0]->Set("_MainTex", wall);
    Thing("Town").Materials()[0]->Set("_MainTex", other);
    auto& animator = prop.Owner().Add<MapDecorAnimator>();
    for (const auto& [detail, bias, anisotropy] :
         {std::tuple(ZoDetail::Low, 2.25f, 0), {ZoDetail::Medium, 0.75f, 2}, {ZoDetail::High, -0.5f, 8}}) {
        Choose([detail = detail](auto& options) { options.mapObjectHd = detail; });
        EXPECT_EQ(std::pair(wall->mipBias, wall->anisotropy), std::pair(bias, anisotropy));
        EXPECT_EQ(other->mipBias, 0);
        EXPECT_EQ(animator.Enabled(), detail == ZoDetail::High);
    }
    // Detail is still high here; being a phone is enough to stop the animator.
    Device::Current().phone = true;
    Frame(1);
    EXPECT_FALSE(animator.Enabled());

    Choose([](auto& options) { options.mapObjectHd = ZoDetail::Low; });
    // With its renderer gone the texture is no longer found by a search, yet it must get its own
    // values back from what was remembered.
    prop.Owner().Destroy();
    ZoMapQuality::MarkDirty();
    ZoMapQuality::Apply();
    EXPECT_EQ(std::pair(wall->mipBias, wall->anisotropy), std::pair(-0.5f, 8)) << "the town may use it too";
}

TEST_F(MapOptions, ReflectionsShadowsAndSun) {
    auto &ofScene = SceneObject::Make("Probe").Add<ReflectionProbe>(),
         &ofRain = SceneObject::Make("Rain").Add<ReflectionProbe>();
    ofRain.temporary = true;
    auto& around = World::Current().Part<Surroundings>();
    // This reference keeps the original sky at hand after a copy has taken its place in the
    // surroundings, so both sun disks can be compared: 1 in the copy, 2 untouched.
    const Ref<Material> sky = around.sky = Material::Make("Skybox/Procedural");
    sky->Set("_SunDisk", 2.0f);
    around.shaderValues.Set(WeatherValue::EnvironmentReady, 1.0f);
    Choose([](auto& options) { options.mapReflections = options.shadows = false; });
    EXPECT_FALSE(ofScene.Enabled() || RenderPipeline::RealtimeProbes);
    EXPECT_TRUE(ofScene.onRequest && ofRain.Enabled());
    EXPECT_EQ(Value(WeatherValue::EnvironmentReady), 0);
    EXPECT_EQ(RenderPipeline::Current().shadowDistance, 0);
    EXPECT_EQ(std::pair(around.sky->Number("_SunDisk"), sky->Number("_SunDisk")), std::pair(1.0f, 2.0f));
    // This change meets the copy made by the one before. Copying again would put the suffix into
    // the name twice.
    Choose([](auto&) {});
    EXPECT_TRUE(ofScene.Enabled());
    EXPECT_EQ(RenderPipeline::Current().shadowDistance, 50);
    EXPECT_EQ(around.sky->name, " (ZO Simple Sun)") << "the copy is not copied";
}

}  // namespace

}  // namespace ZoMobile
