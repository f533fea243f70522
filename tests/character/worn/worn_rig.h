/*
 * Sets up a scene with character figures for tests of worn items and lets them run frame by frame
 * under a manual clock. The constructor registers drawing and effects and mounts the test assets,
 * then the temporary folder that Deliver writes into. A test typically builds an actor with
 * Figure, reaches its rig through RigOf, and moves time on with Frames. Told then counts what was
 * logged on the way.
 */
#pragma once

#include <gmock/gmock.h>

#include "base/clock.h"
#include "base/files.h"
#include "base/log.h"
#include "base/settings.h"
#include "catalogs/lazy_table.h"
#include "character/character_prefabs.h"
#include "character/rig/character_rig.h"
#include "content/async_cache.h"
#include "effects/weapons/worn_effects.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/draw/renderers/mesh_renderer.h"
#include "engine/scene/frame_loop.h"
#include "engine/scene/scene.h"
#include "engine/scene/world.h"
#include "quality/performance_settings.h"
#include "quality/visual_sizes.h"
#include "tests/folders.h"

namespace ZoMobile {

/// The client's own content, and before it a folder for what a test delivers.
class WornTest : public testing::Test {
protected:
    static constexpr std::uint32_t Dawn = 810178000, Ember = 810179000, Fairy = 810180000, Tattoo = 810181000;

    WornTest() {
        Drawing::Register();
        WornEffects::Wire();
        AssetStore::Mount(Tests::Assets());
        AssetStore::Mount(folder.Path());
    }
    // Scene, caches and settings are shared by the whole process, so they are put back here for
    // the next test. The body runs before the members are destroyed, so the mounted folder still
    // exists while the stores let go of it.
    ~WornTest() override {
        FrameLoop::Reset();
        World::Shared().SetShown(true);
        LazyTables::ResetAll();
        ZoCleanMotionSource::Reset();
        ZoAsyncResourceCache::Reset();
        AssetStore::Reset();
        Settings::Reset();
        ZoVisualSizeSettings::ResetStatics();
        ZoPerformanceSettings::ResetStatics();
    }

    template <class Content>
    void Deliver(const std::string& path, const Content& content) {
        Files::Replace(folder.Path() / path, content);
    }
    static SceneObject& Figure(int race = 12, int classId = 201) {
        SceneObject& actor = SceneObject::Make("Actor");
        std::string error;
        EXPECT_TRUE(ZoCleanCharacterPrefabs::TryInstantiate(&actor, std::uint8_t(race),
                                                            std::uint16_t(classId), error))
            << error;
        return actor;
    }
    static ZoCleanCharacterRig& RigOf(SceneObject& actor) { return *actor.Get<ZoCleanCharacterRig>(); }
    /// As when the character gets another race.
    static void ExchangeModel(SceneObject& actor) {
        // The parent of the old model has to be looked up before the new one is instantiated,
        // because afterwards the rig may lead to the new model. Race 13 differs from Figure's
        // default of 12.
        SceneObject& old = *RigOf(actor).ModelRoot()->Parent();
        std::string error;
        EXPECT_TRUE(ZoCleanCharacterPrefabs::TryInstantiate(&actor, 13, 201, error)) << error;
        old.Destroy();
    }
    static SceneObject& Part(SceneObject& parent, std::string name, Vec3 place = Vec3(0)) {
        SceneObject& part = SceneObject::Make(std::move(name), &parent);
        part.SetLocalPosition(place);
        return part;
    }
    /// It looks along z.
    static SceneObject& Eye(Vec3 place) {
        SceneObject& eye = SceneObject::Make("Eye");
        eye.SetTag("MainCamera");
        eye.SetPosition(place);
        eye.Add<Camera>();
        return eye;
    }

    // The clock moves before the step, so each step already sees its new time. Frames(30) passes
    // 30 / 60 = 0.5 seconds.
    void Frames(int count = 1, double seconds = 1.0 / 60) {
        for (int frame = 0; frame < count; ++frame) {
            clock.Pass(seconds);
            FrameLoop::Step();
        }
    }
    /// How many lines of the log have these words.
    std::ptrdiff_t Told(std::string_view words) const {
        // Counts lines, not hits: a line that has the words twice counts once.
        return std::ranges::count_if(log.Lines(),
                                     [&](const std::string& line) { return line.find(words) != line.npos; });
    }

    Files::TemporaryFolder folder;
    Clock::Manual clock;
    Log::Capture log;
};

}  // namespace ZoMobile
