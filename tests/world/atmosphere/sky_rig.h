/*
 * Builds a fresh world for tests of the sky: static settings are reset, a scene is entered, and a
 * camera and a sun are put in it. A test then picks options with Choose, lets time run with Pass
 * and reads the outcome through Around and ShaderValue. The scene's world stays the current one
 * from the constructor until the destructor drops the scope.
 */
#pragma once

#include "core/game_session.h"
#include "engine/draw/camera.h"
#include "engine/draw/surroundings.h"
#include "engine/scene/frame_loop.h"
#include "quality/performance_settings.h"
#include "tests/session/session_rig.h"
#include "world/atmosphere/zone_profile.h"
#include "world/register.h"

namespace ZoMobile {

/// A client's world in zone 21, with a camera and a sun.
class SkyRig : public testing::Test {
protected:
    SkyRig() {
        ZoPerformanceSettings::ResetStatics();
        ZoneVisualProfile::ResetStatics();
        RegisterWorld();
        Choose([](auto&) {});
        Scene& scene = Scenes::Create("World_Test");
        GameSession::Enter(scene, std::make_shared<GameSession>());
        scope_.emplace(scene.InWorld());
        GameSession::Current().SetActiveSession(&*rig);
        camera = &SceneObject::Make("Eye").Add<Camera>();
        camera->Owner().SetTag("MainCamera");
        sun = &SceneObject::Make("Sun").Add<Light>();
        sun->Owner().SetRotation(FromEuler({40, 30, 0}));
    }
    ~SkyRig() override {
        scope_.reset();
        FrameLoop::Reset();
    }

    template <class Change>
    static void Choose(Change change) {
        // Starts from the defaults on each call, so changes from an earlier Choose do not add up.
        ZoPerformanceOptions options = ZoPerformanceSettings::Defaults();
        change(options);
        ZoPerformanceSettings::Set(options, false);
    }
    static Surroundings& Around() { return World::Current().Part<Surroundings>(); }
    // Gives 0 for a value that was not set, so a test cannot tell that from a stored 0. A T other
    // than the stored type throws.
    template <class T>
    static T ShaderValue(Property name) {
        const PropertyValue* value = Around().shaderValues.Find(name);
        return value ? std::get<T>(*value) : T(0);
    }
    /// In frames of a sixteenth of a second, which floats add up exactly.
    void Pass(float seconds) {
        // Rounds up to whole frames: 0.1 s takes two, as 0.0375 s is left after the first.
        for (; seconds > 0; seconds -= 0.0625f) {
            rig.clock.Pass(0.0625);
            FrameLoop::Step();
        }
    }

    SessionRig rig;
    Ref<Camera> camera;
    Ref<Light> sun;

private:
    std::optional<World::Scope> scope_;
};

}  // namespace ZoMobile
