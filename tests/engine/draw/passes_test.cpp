/*
 * Runs whole frames through the render pipeline and checks shadows, multisampling, bloom, colour
 * grading, mirrored views, reflection probes and graphics timing. The fixture builds a camera and
 * a screen; a test adds cubes, lights or volumes, calls Frame and then reads colours, which belong
 * to the frame drawn last. Several tests change RenderPipeline::Current() between two frames to
 * compare one scene with and without a feature.
 */
#include "engine/draw/drawing.h"
#include "engine/draw/gpu/gpu.h"
#include "engine/draw/light.h"
#include "engine/draw/passes/graphics_time.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/draw/passes/post_volume.h"
#include "engine/draw/passes/reflection_probe.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/draw/shapes.h"
#include "engine/draw/surroundings.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"
#include "tests/engine/draw/screen.h"

namespace ZoMobile {

namespace {

const Color Red(1, 0, 0, 1), Green(0, 1, 0, 1), Black(0, 0, 0, 1);

/// A camera at the origin that looks north into the dark, on a screen of 320 x 240.
class Passes : public testing::Test {
protected:
    Passes() {
        camera = &SceneObject::Make("Camera").Add<Camera>();
        camera->clear = ClearTo::Color;
        Drawing::Start();
    }
    // The body runs before the members are destroyed, so the frame loop is reset while the screen
    // still exists.
    ~Passes() override { FrameLoop::Reset(); }

    // Gives each cube a material of its own, so that a test can change the colour or keywords of
    // one without touching the others. The cube is one unit wide with its middle at place.
    MeshRenderer& Cube(Vec3 place, Color color, const char* shader = "Unlit") {
        auto& renderer = SceneObject::Make("Cube").Add<MeshRenderer>();
        renderer.Owner().SetPosition(place);
        renderer.mesh = Shapes::Cube();
        renderer.SetMaterial(Material::Make(shader));
        renderer.Materials()[0]->Set("_BaseColor", color);
        return renderer;
    }
    // Projects with the camera as it is now but reads the frame drawn last, so a change to the
    // scene needs a call of Frame first.
    Color At(Vec3 place) { return screen.At(int(camera->ToScreen(place).x), int(camera->ToScreen(place).y)); }
    void Frame(const std::string& name = "frame") {
        FrameLoop::Step();
        screen.Save(name);
    }

    TestScreen screen;
    Camera* camera;
};

TEST_F(Passes, TheSunCastsShadowsWhereAllAgree) {
    World::Current().Part<Surroundings>().SetAmbient(Color(0.2f));
    auto& sun = SceneObject::Make("Sun").Add<Light>();
    sun.Owner().SetRotation(FromEuler({90, 0, 0}));
    sun.strength = 0.6f;
    sun.castsShadows = true;
    // The floor's top lies at -2.5 + 0.5 = -2, the height at which the colours are read.
    MeshRenderer& floor = Cube({0, -2.5f, 8}, Color(1), "SimpleLit");
    floor.Owner().SetLocalScale({20, 1, 20});
    MeshRenderer& overhead = Cube({0, 20, 6}, Red);  // out of the camera's sight
    // Draws a new frame and then reads the shaded spot, so changed settings show at once. Fully
    // lit it has 0.2 + 0.6 = 0.8, in full shadow the ambient 0.2, and at shadow strength 0.5 it
    // has 0.2 + 0.6 * 0.5 = 0.5.
    auto below = [&] { return Frame("shadows"), At({0, -2, 6}).g; };
    EXPECT_NEAR(below(), 0.2f, 0.02f);
    EXPECT_NEAR(At({1.5f, -2, 6}).g, 0.8f, 0.02f);
    sun.shadowStrength = 0.5f;
    EXPECT_NEAR(below(), 0.5f, 0.02f);
    // One flag alone has to be enough to remove the shadow, so each is switched off by itself and
    // restored before the next.
    for (bool* flag : {&sun.castsShadows, &overhead.castsShadows, &floor.receivesShadows}) {
        *flag = false;
        EXPECT_NEAR(below(), 0.8f, 0.02f);
        *flag = true;
    }
    overhead.Materials()[0]->Set("_BaseColor", Color(1, 0, 0, 0.1f));
    overhead.Materials()[0]->SetKeyword("_ALPHATEST_ON", true);
    EXPECT_NEAR(below(), 0.8f, 0.02f) << "what is cut out casts none";
    overhead.Materials()[0]->SetKeyword("_ALPHATEST_ON", false);
    // The spot lies 6 in front of the camera, beyond this distance, so it counts as lit.
    RenderPipeline::Current().shadowDistance = 3;
    EXPECT_NEAR(below(), 0.8f, 0.02f);
}

TEST_F(Passes, SamplesSmoothAnEdge) {
    Cube({0, 0, 3}, Red).Owner().SetRotation(FromEuler({0, 0, 10}));
    // Counts pixels that are neither clearly red nor clearly black in a strip that holds one
    // slanted edge of the cube. With one sample a pixel is wholly one or the other; with four an
    // edge pixel can lie between.
    auto mixedPixels = [&] {
        Frame("samples");
        int count = 0;
        for (int y = 100; y < 140; ++y)
            for (int x = 160; x < 320; ++x) count += screen.At(x, y).r > 0.1f && screen.At(x, y).r < 0.9f;
        return count;
    };
    EXPECT_EQ(mixedPixels(), 0);
    RenderPipeline::Current().samples = 4;
    EXPECT_GT(mixedPixels(), 20);
}

TEST_F(Passes, WhatCoversSomeSamplesLeavesNoHoleInTheScreen) {
    Cube({0, 0, 3}, {1, 0, 0, 0.5f}).Materials()[0]->Set("_AlphaToMask", 1.0f);
    Frame();
    EXPECT_THAT(screen.At(160, 120), IsColor(Red));
    RenderPipeline::Current().samples = 4;
    Frame();
    // An opacity of 0.5 covers two of the four samples, and their mean with the two black ones is
    // half red. The alpha has to stay 1, or the screen itself would have a hole.
    EXPECT_THAT(screen.At(160, 120), IsColor(Color(0.5f, 0, 0, 1)));
}

TEST_F(Passes, OnlyLightAboveTheThresholdGlows) {
    Cube({-3, 0, 8}, {4, 0, 0, 1});
    Cube({3, 0, 8}, {0, 0.6f, 0, 1});
    auto& volume = SceneObject::Make("Volume").Add<PostVolume>();
    volume.bloomThreshold = 1.5f;
    volume.bloomIntensity = 0.5f;
    // The camera asks for HDR, but the pipeline does not offer it in the first frame, so the red
    // of 4 is cut to 1 and stays under the threshold of 1.5.
    camera->postProcessing = camera->hdr = true;
    Frame();
    EXPECT_THAT(At({-3, 1, 8}), IsColor(Black)) << "without HDR nothing is brighter than white";
    RenderPipeline::Current() = {.renderScale = 0.75f, .samples = 4, .hdr = true};
    Frame("bloom");
    // The spot is half a unit above the cube's top, so red can come there only from the glow.
    EXPECT_GT(At({-3, 1, 8}).r, 0.3f);
    EXPECT_LT(At({3, 1, 8}).g, 0.02f);
    EXPECT_NEAR(At({3, 0, 8}).g, 0.6f, 0.02f);
}

TEST_F(Passes, TheHighestVolumeWinsForEachValue) {
    camera->background = {0.5f, 0.25f, 0.25f, 1};
    camera->postProcessing = true;
    auto &high = SceneObject::Make("High").Add<PostVolume>(),
         &low = SceneObject::Make("Low").Add<PostVolume>();
    high.priority = 1;
    high.exposure = 2.2f;  // twice the value on the screen
    low.exposure = -5;
    low.filter = Color(0.5f, 1, 0, 1);
    auto middle = [&] { return Frame("graded"), screen.At(160, 120); };
    // Exposure comes from high, the filter from low because high sets none: (0.5, 0.25, 0.25)
    // doubled is (1, 0.5, 0.5), times (0.5, 1, 0) is (0.5, 0.5, 0).
    EXPECT_THAT(middle(), IsColor(Color(0.5f, 0.5f, 0, 1)));
    low.SetEnabled(false);
    high.saturation = -100;
    EXPECT_NEAR(middle().r, screen.At(160, 120).b, 0.01f);
    high.saturation = 0;
    // Without low's filter the doubled red is 1; both curves have to pull it a little below white.
    for (Tonemap curve : {Tonemap::Neutral, Tonemap::Aces}) {
        high.tonemap = curve;
        EXPECT_THAT(middle().r, testing::AllOf(testing::Gt(0.75f), testing::Lt(0.95f)));
    }
    high.vignette = 0.4f;
    EXPECT_GT(middle().r - 0.1f, screen.At(2, 2).r);
}

TEST_F(Passes, AMirroredViewKeepsFrontsAndCutsOffWhatIsBehindTheMirror) {
    Cube({-1, 0, 6}, Red).mesh = Shapes::Quad();
    Cube({1, -2, 6}, Green);
    // Maps y to -2 - y, a mirror lying at y = -1: the red quad at 0 appears at -2, and the green
    // cube at -2 would appear at 0.
    const Mat4 view = Placement({0, -2, 0}, Quat(1, 0, 0, 0), {1, -1, 1});
    // Projected before the camera gets its own view and projection, because these places are
    // already the mirrored ones.
    const Vec3 image = camera->ToScreen({-1, -2, 6}), sunken = camera->ToScreen({1, 0, 6});
    // The plane keeps points where -y - 1 is above 0. The red image at -2 gives 1 and stays; the
    // green one at 0 gives -1 and is cut off.
    camera->ownProjection = camera->CutOffAt({0, -1, 0, -1});
    camera->ownView = view;
    Frame("mirrored");
    EXPECT_THAT(screen.At(int(image.x), int(image.y)), IsColor(Red));
    EXPECT_THAT(screen.At(int(sunken.x), int(sunken.y)), IsColor(Black));
}

TEST_F(Passes, AProbeShowsInEachDirectionWhatLiesThere) {
    // Each way has one component of size 5 that outweighs the others, so the six cubes fall on six
    // different faces. They sit off the middle, so a turned or mirrored face would show the wrong
    // colour. All of it lies 500 behind the camera, out of its sight.
    const Vec3 far(0, 0, -500),
        ways[] = {{5, 2, 3}, {-5, 2, 3}, {2, 5, 3}, {2, -5, 3}, {3, 2, 5}, {3, 2, -5}};
    for (const Vec3& way : ways) Cube(far + way, Color(way * 0.1f + 0.5f, 1));
    auto& probe = SceneObject::Make("Probe").Add<ReflectionProbe>();
    probe.Owner().SetPosition(far);
    probe.onRequest = true;
    probe.Render();
    // The picture is still missing after five frames and is ready for use after the sixth.
    for (int face = 0; face < 6; ++face) {
        EXPECT_FALSE(probe.Picture());
        Frame();
    }
    Shader::Register({.name = "Test/Around",
                      .properties = {{"_Faces", Ref<Texture>()}, {"_Way", Vec4(0)}},
                      .code = std::string(ReflectionProbe::Code) +
                              "vec4 Surface() { return vec4(Around(_Faces, _Way.xyz), 1); }"});
    Material& shown = *Cube({0, 0, 3}, Black, "Test/Around").Materials()[0];
    shown.Set("_Faces", Ref<Texture>(probe.Picture()));
    for (const Vec3& way : ways) {
        shown.Set("_Way", Vec4(way, 0));
        Frame();
        // For the way (5, 2, 3) the colour is (1, 0.7, 0.8), the same as that of the cube placed
        // there.
        EXPECT_THAT(screen.At(160, 120), IsColor(Color(way * 0.1f + 0.5f, 1)));
    }
}

TEST_F(Passes, GraphicsTimeComesOnlyWhenAskedFor) {
    Cube({0, 0, 3}, Red);
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_FALSE(GraphicsTime::Latest());
    // The request is repeated before each frame. A result may appear only where the driver offers
    // the timer extension, so the check below expects a value exactly then.
    for (int i = 0; i < 6; ++i) {
        GraphicsTime::Capture();
        Frame();
        Graphics::ReadScreen();  // waits for the drawing
    }
    EXPECT_EQ(GraphicsTime::Latest().has_value(), Gpu::Offers("GL_EXT_disjoint_timer_query"));
}

}  // namespace

}  // namespace ZoMobile
