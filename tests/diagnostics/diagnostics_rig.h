/*
 * Gives the diagnostics tests a world in which time passes only as they say. Frames moves the
 * clock and then steps the loop; a Labour component may use up more of the clock within the step,
 * under a timing scope. Static state of the recorder, the probe and the settings is cleared before
 * each test, so captures do not leak from one to the next.
 */
#pragma once

#include "base/settings.h"
#include "diagnostics/capture/recorder.h"
#include "diagnostics/section_test/fps_probe.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/drawing.h"
#include "engine/scene/frame_loop.h"
#include "tests/session/session_rig.h"

namespace ZoMobile {

using testing::HasSubstr;
using testing::Not;

/// Takes so many seconds of the test's clock in each frame, as work of one kind.
struct Labour final : Component {
    std::function<double()> seconds;
    // Set by Burden and needed before the first frame; it points into the rig of the fixture.
    Clock::Manual* clock = nullptr;
    void OnFrame() override {
        // Must stand before the clock moves and last to the end of the method, or the time would
        // not be booked.
        const auto measured = ZoRuntimeTiming::Measure(WorkKind::CapeCloth);
        clock->Pass(seconds());
    }
};

/// A world whose frames take 10 ms, and what its labour adds.
struct DiagnosticsTest : testing::Test {
    DiagnosticsTest() {
        FrameLoop::Reset();
        Settings::Reset();
        StartCanvases();
        ZoPerformanceRecorder::ResetStatics();
        ZoDeviceFpsProbe::ResetStatics();
        scene = &Scenes::Create("World_Test");
        host = &Make("Client");
    }
    ~DiagnosticsTest() override { FrameLoop::Reset(); }

    SceneObject& Make(std::string name, int children = 0) {
        // Without the scope the object would not land in the test's scene.
        const World::Scope scope(scene->InWorld());
        SceneObject& object = SceneObject::Make(std::move(name));
        for (int i = 0; i < children; ++i) SceneObject::Make("Part" + std::to_string(i), &object);
        return object;
    }
    void Burden(SceneObject& object, std::function<double()> seconds) {
        auto& labour = object.Add<Labour>();
        labour.clock = &rig.clock;
        labour.seconds = std::move(seconds);
    }
    void Frames(int count, double seconds = 0.01) {
        while (count--) {
            // Time passes before the step, so what labour adds during the step shows when the next
            // one begins.
            rig.clock.Pass(seconds);
            FrameLoop::Step();
        }
    }
    /// Nothing can be written below a file.
    void SpoilDataFolder() {
        Files::Replace(rig.folder.Path() / "file", "");
        Files::SetPersistentFolder(rig.folder.Path() / "file");
    }

    SessionRig rig;
    Ref<Scene> scene;
    Ref<SceneObject> host;
};

}  // namespace ZoMobile
