/*
 * Runs the section probe on a small made-up scene, stepping frames by hand until the probe reaches
 * the state a test looks for. The tests check three things: which sections are found and ranked,
 * what is switched off meanwhile, and that each switched setting comes back after a finished run
 * or a broken one. Probe status, report and frame cap are read through static members, so the
 * assertions look at them directly between frames.
 */
#include "actors/local_player.h"
#include "diagnostics/diagnostics_window.h"
#include "engine/draw/camera.h"
#include "engine/draw/passes/pipeline.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/physics/collider.h"
#include "engine/platform/device.h"
#include "engine/platform/frame_pace.h"
#include "tests/diagnostics/diagnostics_rig.h"

namespace ZoMobile {

using Probe = ZoDeviceFpsProbe;

struct SectionTest : DiagnosticsTest {
    // Steps at most 20,000 frames of 0.03 s, which is 600 s of simulated time. The condition is
    // asked before each frame and once more by the assertion, so one with side effects must bear
    // being repeated. A failure here ends only this helper, and the calling test goes on.
    void Until(const std::function<bool()>& condition) {
        for (int frame = 0; frame < 20'000 && !condition(); ++frame) Frames(1, 0.03);
        ASSERT_TRUE(condition());
    }
};

TEST_F(SectionTest, RanksWhatCostsTimeAndGivesEverythingBack) {
    Burden(Make("Fountain"), [] { return 0.02; });
    SceneObject &stays = Make("NetEntity_1"), &leaves = Make("NetEntity_2");
    auto& camera = Make("Eye").Add<Camera>();
    camera.Owner().SetTag("MainCamera");
    camera.postProcessing = camera.hdr = true;
    auto& pipeline = scene->InWorld().Part<RenderPipeline>();
    // Assigning the whole aggregate also puts the members not named here back to their defaults.
    // That is why a shadowDistance of 50 can be expected at the end.
    pipeline = {.renderScale = 0.8f, .samples = 4, .hdr = true};
    FramePace::SetCap(45);
    Probe::Begin(*host);
    Frames(1);
    // Goes off after the probe has begun, so giving back must not simply turn everything on: this
    // object has to stay off.
    leaves.SetActive(false);

    Until([] { return Probe::Status.find("%50") != std::string::npos; });
    // The comma draws the worlds before each comparison. The awaited scale of 0.4 is half of the
    // 0.8 set above.
    Until([&] { return Drawing::DrawWorlds(), pipeline.renderScale == 0.4f; });
    EXPECT_EQ(FramePace::Cap(), 1000);
    Until([] { return !Probe::Running(); });
    ASSERT_TRUE(Probe::Completed);
    // Each frame lasts 30 ms and the fountain's burden adds 20 ms. With it on a frame takes 50.0
    // ms, without it 30 ms, and the difference is the +20.0 ms ranked here.
    EXPECT_THAT(*Probe::LastReport,
                HasSubstr("gürültü):\n  +20.0 ms  Fountain  | açık 50.0 ms (GPU -, p95 50.0"));
    EXPECT_THAT(*Probe::LastReport, HasSubstr("Pelerin simülasyonu / mesh: 18."));
    EXPECT_THAT(*Probe::LastReport, AllOf(HasSubstr("MSAA kapalı (şu an 4x)"), HasSubstr("Yalnız HDR"),
                                          HasSubstr("Oyuncu/NPC/mob (2)")));
    EXPECT_EQ(Files::ReadText(Files::PersistentFolder() / "fps_probe.txt"), Probe::LastReport);
    EXPECT_EQ(Device::Current().Clipboard(), *Probe::LastReport);
    EXPECT_TRUE(stays.Active() && !leaves.Active());
    EXPECT_EQ(std::tuple(pipeline.renderScale, pipeline.samples, pipeline.shadowDistance, camera.farthest,
                         FramePace::Cap()),
              std::tuple(0.8f, 4, 50.0f, 1000.0f, 45));
    EXPECT_TRUE(pipeline.hdr && camera.hdr && camera.postProcessing && camera.clear == ClearTo::Sky);
}

TEST_F(SectionTest, LeavesItsHostAloneAndLooksIntoMiddlingObjects) {
    // The leaf goes below the second child, Part1. Three children are too few to look into and 41
    // too many; with four, only Part1, the one with something below it, gets its own section.
    for (const auto& [name, children] : {std::pair("Few", 3), {"Some", 4}, {"Many", 41}})
        SceneObject::Make("Leaf", Make(name, children).Children()[1]);
    Make("Statues", 1);
    Make("EventSystem");
    SceneObject& plates = Make("ZoNameplates");
    // Nameplates are grouped by what stands before the underscore: Nick_a and Nick_b become Nick
    // (2), and Mark stays alone as Mark (1).
    for (const char* name : {"Nick_a", "Mark", "Nick_b"}) SceneObject::Make(name, &plates);
    Sections sections;
    // The probe's object sits below the host, and the host must not turn up as a section, or the
    // test would switch itself off. EventSystem is left out of the expected names as well.
    AddObjectSections(sections, *scene, SceneObject::Make("Inner", host.Get()));
    std::vector<std::string> names;
    for (const Section& section : sections) names.push_back(section.Name);
    EXPECT_THAT(names, ElementsAre("Few", "Some", "Some/Part1", "Many", "Statues", "Statues/Part0",
                                   "Nick yazıları/Nick (2)", "Nick yazıları/Mark (1)"));
}

TEST_F(SectionTest, SwitchesWhatTheGroundUsesWhereverItIsDrawn) {
    static const Shader& look =
        Shader::Register({.name = "Test/Ground",
                          .properties = {{"_SeamBlend", 0.0f}, {"_TileMipLimit", 0.0f}},
                          .code = "vec4 Surface() { return vec4(1); }\n"});
    const auto fast = MakeAsset<Material>(look);
    // Differs from the shader's default of 0, so the test can tell a restored value from a default
    // one. _SeamBlend stays 0, which is why only one section is offered.
    fast->Set("_TileMipLimit", 4.0f);
    Make("ZoGroundFast", 1).Children()[0]->Add<MeshRenderer>().SetMaterial(fast);
    Sections sections;
    AddTerrainSections(sections, *scene);
    ASSERT_EQ(sections.size(), 1u) << "no seams are blended";
    EXPECT_THAT(sections[0].Name, HasSubstr("mip hesabı"));
    sections[0].Off();
    EXPECT_EQ(fast->Number("_TileMipLimit"), 0);
    sections[0].On();
    EXPECT_EQ(fast->Number("_TileMipLimit"), 4);
}

TEST_F(SectionTest, TheCharacterRestsWhileItsGroundIsAway) {
    // Fills in the movement functions with empty bodies, so that only the component's enabled
    // state matters.
    struct Walker final : LocalPlayer {
        bool IsMoving() const override { return false; }
        void FaceImmediately(float) override {}
        void StopGenieMovement() override {}
        void PlaceAt(Vec3) override {}
    };
    const SceneObject& ground = Make("Ground").Add<BoxCollider>().Owner();
    Walker& walker = Make("Self").Add<Walker>();
    walker.Owner().SetTag("Player");
    Probe::Begin(*host);
    // The walker is checked in the very frame in which the ground is first seen off, and again
    // when it is back, so both must change together.
    Until([&] { return !ground.Active(); });
    EXPECT_FALSE(walker.Enabled());
    Until([&] { return ground.Active(); });
    EXPECT_TRUE(walker.Enabled());
}

TEST_F(SectionTest, AWorldThatGoesInTheMiddleOfAStepLeavesNothingOff) {
    Canvas& elsewhere = Canvas::Make("Accounts", 5);
    FramePace::SetCap(45);
    Probe::Begin(*host);
    Until([&] { return !elsewhere.Enabled(); });
    // Unloading comes while the canvas is switched off. The checks follow without another frame,
    // so the unload itself has to bring back the canvas and the cap of 45, and the broken run must
    // not count as completed.
    Scenes::Unload(*scene);
    EXPECT_TRUE(elsewhere.Enabled());
    EXPECT_EQ(FramePace::Cap(), 45);
    EXPECT_FALSE(Probe::Running() || Probe::Completed || ZoRuntimeTiming::Active());
}

TEST_F(SectionTest, NeedsAWorldAndNoCapture) {
    Probe::Begin(SceneObject::Make("Login"));
    Frames(1);
    EXPECT_EQ(Probe::Status, "Dünya sahnesi yok; oyuna girince tekrar dene.");
    ZoPerformanceRecorder::Begin(*host);
    // The refusal is expected at once, with no frame in between, and the probe must not be left
    // running.
    Probe::Begin(*host);
    EXPECT_EQ(Probe::Status, "Önce 30 sn kaydı bitmeli.");
    EXPECT_FALSE(Probe::Running());
}

TEST_F(SectionTest, AWindowOpensAgainAfterItsOwnTestOnly) {
    SpoilDataFolder();
    const World::Scope scope(scene->InWorld());
    Canvas& canvas = Canvas::Make("HUD", 0);
    ZoFpsDiagnosticsWindow::Open(*host);
    SceneObject& panel = *canvas.Owner().Child("FPSDiagnostics");
    panel.Child("Otomatik bölüm testi (~7 dk, telefona dokunma)")->Get<Button>()->Click();
    EXPECT_FALSE(panel.Active());
    Until([&] { return panel.Active(); });
    EXPECT_EQ(panel.FindBelow("Report")->Get<Label>()->Text(), Probe::LastReport);

    panel.Child("X")->Get<Button>()->Click();
    // This run was not started from the window, and the window was closed by hand before it. Its
    // end must therefore not open the panel again.
    Probe::Begin(*host);
    host->Get<Probe>()->Destroy();
    EXPECT_FALSE(panel.Active());
}

TEST(FrameStats, TakeTheUpperMiddleAndCountWhatIsAboveFifty) {
    std::vector<float> frames, gpu;
    // Gives 40 values from 52 down to 13. In ascending order the two middle ones are 32 and 33,
    // and the upper is taken; 95 percent of 40 is index 38, which holds 51; only 51 and 52 exceed
    // 50. Without GPU times the result is -1.
    for (int ms = 52; ms > 12; --ms) frames.push_back(float(ms));
    const FrameStats stats = FrameStats::Compute(frames, gpu);
    EXPECT_EQ(std::tuple(stats.Median, stats.P95, stats.Spikes, stats.Gpu), std::tuple(33.0, 51.0, 2, -1.0));
}

}  // namespace ZoMobile
