/*
 * Supplies the weather values with two pictures: the player mirrored at the ground, filmed by a
 * camera of its own, and the surroundings as a probe sees them. Each Tick asks the option first,
 * keeps its own timer and publishes through Values. The second component of ReflectionPlane and
 * EnvironmentReady tell whether a picture is ready for use, so they are set after the picture
 * itself and cleared when it is withdrawn.
 */
#include "world/atmosphere/weather/reflections.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/drawing.h"
#include "engine/physics/physics.h"
#include "engine/platform/device.h"
#include "quality/performance_manager.h"
#include "quality/performance_settings.h"
#include "quality/weather_values.h"

namespace ZoMobile {

namespace {

constexpr int InterfaceLayer = 5;

// Looked up at each call, so the values go to the world that is current at that moment.
PropertySet& Values() { return WeatherValue::Of(World::Current()); }

}  // namespace

// With the performance options off as a whole, mapReflections is not asked and the reflections are
// allowed.
bool MapReflectionsAllowed() {
    const ZoPerformanceOptions& options = ZoPerformanceSettings::Current();
    return !options.enabled || options.mapReflections;
}

// Without a manager, or with a rate still at 0, frames do not count as slow.
bool FramesAreSlow() {
    const auto* manager = ZoPerformanceManager::Instance();
    return manager && manager->FramesPerSecond() > 0 && manager->FramesPerSecond() < 25;
}

// ---- The mirrored player

void ZoWeatherReflection::Tick(const Camera& camera, SceneObject& player, float groundHeight) {
    const float now = Clock::UnscaledTime();
    // A failed shot sets unavailable_, which ends the captures here, so the same failure is not
    // logged again at each one.
    if (unavailable_ || now < nextCapture_) return;
    // Cleared before anything can end the capture early, so that neither a switched-off option nor
    // a failed shot leaves an old picture in use. Success sets it again at the end.
    Values().Set(WeatherValue::ReflectionPlane, Vec4(0));
    if (!MapReflectionsAllowed()) return;
    // About 15 pictures a second, or 5 when frames are slow.
    nextCapture_ = now + (FramesAreSlow() ? 0.2f : 0.067f);
    // The list is renewed every second as well as for another player, so that renderers added
    // below the same player are found.
    if (player_ != &player || now >= nextRefresh_) {
        player_ = &player;
        nextRefresh_ = now + 1;
        const auto renderers = player.AllBelow<Renderer>();
        renderers_.assign(renderers.begin(), renderers.end());
    }
    EnsureCamera(camera);
    Mirror(camera, groundHeight);
    unavailable_ = !FilmPlayer();
    if (unavailable_) return;
    Values().Set(WeatherValue::Reflection, Ref<Texture>(texture_));
    Values().Set(WeatherValue::ReflectionVP, camera_->ToClip());
    Values().Set(WeatherValue::ReflectionPlane, Vec4(groundHeight, 1, 0, 0));
}

void ZoWeatherReflection::EnsureCamera(const Camera& source) {
    if (!camera_) {
        camera_ = &SceneObject::Make("Weather Local Item Reflection").Add<Camera>();
        // Switched off, because Drawing::Film draws it when a picture is wanted.
        camera_->SetEnabled(false);
    }
    const Rect pixels = source.Pixels();
    const int height = Device::Current().phone ? 192 : 256;
    // Keeps the shape of the source's picture: 1920 by 1080 at height 256 gives a width of 455.
    // The lower limit on the height avoids a division by 0.
    const int width =
        Clamp(RoundToInt(pixels.width / std::max(pixels.height, 1.0f) * float(height)), 128, 512);
    if (RenderTexture::Fit(texture_, Vec2(width, height), {.halfFloat = true}))
        texture_->name = "Weather Local Reflection";
    // Sees nothing but CaptureLayer, to which FilmPlayer moves the player's renderers for the
    // shot.
    camera_->Use({.fieldOfView = source.fieldOfView,
                  .nearest = source.nearest,
                  .farthest = source.farthest,
                  .layers = LayerBit(CaptureLayer),
                  .clear = ClearTo::Color,
                  .background = Color(0),
                  .target = texture_});
}

void ZoWeatherReflection::Mirror(const Camera& source, float groundHeight) {
    // A height y becomes 2 * groundHeight - y: with the ground at 10, an eye at 13 goes to 7.
    const Mat4 mirror = Placement({0, 2 * groundHeight, 0}, Quat(1, 0, 0, 0), {1, -1, 1});
    const SceneObject& eye = source.Owner();
    camera_->Owner().SetPosition(TransformPoint(mirror, eye.Position()));
    camera_->Owner().SetRotation(
        LookRotation(TransformDirection(mirror, eye.Forward()), TransformDirection(mirror, eye.Up())));
    const Mat4 view = source.ToView() * mirror;
    // What reaches into the ground must not come out of it.
    const Vec3 point = TransformPoint(view, {0, groundHeight + 0.025f, 0});
    // Together with the point this describes the ground plane in view space: the expression passed
    // on below is 0 on the plane and positive above it.
    const Vec3 normal = Normalized(TransformDirection(view, {0, 1, 0}));
    // Mirroring swaps left and right, which the position and rotation set above cannot express, so
    // the matrix is given directly.
    camera_->ownView = view;
    camera_->ownProjection = source.CutOffAt(Vec4(normal, -glm::dot(point, normal)));
}

bool ZoWeatherReflection::FilmPlayer() {
    for (const Ref<Renderer>& renderer : renderers_) {
        if (!renderer || !renderer->Running() || renderer->Hidden()) continue;
        SceneObject& object = renderer->Owner();
        // An object with two renderers is met twice. Without the first test its second entry would
        // save CaptureLayer as its layer, and the object would be left there.
        if (object.Layer() == CaptureLayer || object.GetAbove<Canvas>()) continue;
        savedLayers_.emplace_back(&object, object.Layer());
        object.SetLayer(CaptureLayer);
    }
    std::optional<std::string> failure;
    // An exception must not leave from here, because the layers still have to be put back below.
    try {
        if (!Drawing::Film(*camera_)) failure = "Aktif renderer yansima istegini desteklemiyor.";
    } catch (const std::exception& error) {
        failure = error.what();
    }
    // An object may be gone by now, hence the check of each reference.
    for (const auto& [object, layer] : savedLayers_)
        if (object) object->SetLayer(layer);
    savedLayers_.clear();
    if (failure) Log::Warn("ZO_WEATHER_REFLECTION: {}", *failure);
    return !failure;
}

void ZoWeatherReflection::Dispose() {
    // The picture is withdrawn from the values before the camera that films it is destroyed.
    WeatherValue::ClearReflection(World::Current());
    if (camera_) camera_->Owner().Destroy();
    *this = {};
}

// ---- The surroundings

void ZoWeatherEnvironment::Tick(const SceneObject& player) {
    // The probe and its timer are kept. Once the option is back, the flag returns with the next
    // finished picture.
    if (!MapReflectionsAllowed()) return Values().Set(WeatherValue::EnvironmentReady, 0.0f);
    if (!probe_) {
        probe_ = &SceneObject::Make("Weather Local Reflection").Add<ReflectionProbe>();
        probe_->onRequest = probe_->temporary = true;
        probe_->farthest = 55;
        probe_->layers = ~(LayerBit(InterfaceLayer) | LayerBit(UnseenLayer));
    }
    // A picture may take more than one frame; until it is finished, none is published and no other
    // is begun.
    if (probe_->Rendering()) return;
    // The exchange lets each finished picture be published once.
    if (std::exchange(rendering_, false) && probe_->Picture()) {
        Values().Set(WeatherValue::Environment, Ref<Texture>(probe_->Picture()));
        Values().Set(WeatherValue::EnvironmentHDR, Vec4(1, 1, 0, 0));  // its values count as they are
        Values().Set(WeatherValue::EnvironmentReady, 1.0f);
    }
    const float now = Clock::UnscaledTime();
    if (now < nextRender_) return;
    // Puts a new picture off for 2 seconds, while the last one stays in use.
    if (FramesAreSlow()) {
        nextRender_ = now + 2;
        return;
    }
    probe_->Owner().SetPosition(player.Position() + Vec3(0, 2, 0));
    probe_->Render();
    rendering_ = true;
    nextRender_ = now + (Device::Current().phone ? 10 : 6);
}

void ZoWeatherEnvironment::Dispose() {
    // The flag and the picture are both withdrawn before the probe that made the picture goes.
    Values().Set(WeatherValue::EnvironmentReady, 0.0f);
    Values().Remove(WeatherValue::Environment);
    if (probe_) probe_->Owner().Destroy();
    *this = {};
}

}  // namespace ZoMobile
