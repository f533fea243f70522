/*
 * Photographs one spot under different looks and checks that the chosen options reach the camera.
 * Play changes an option through Choose, waits where the effect needs time, and takes the picture
 * through Show. Bloom stays on once it has been switched on, so the atmosphere and the rain are
 * pictured with it.
 */
#include "base/log.h"
#include "control/walking/camera_rig.h"
#include "core/client_context.h"
#include "engine/draw/passes/pipeline.h"
#include "quality/performance_settings.h"
#include "tests/driver/visit.h"
#include "ui/hud_parts.h"
#include "world/atmosphere/weather/weather_preview.h"
#include "world/atmosphere/zone_atmosphere.h"

namespace ZoMobile::Driver {

// The town's square with bloom and smooth edges, with its atmosphere and in the rain.

namespace {

// Changes a copy of the current options and sets it as a whole, so options that the callback
// leaves alone keep their values from earlier steps.
template <class Change>
void Choose(Change change) {
    ZoPerformanceOptions options = ZoPerformanceSettings::Current();
    change(options);
    ZoPerformanceSettings::Set(options, true);
}

Routine Show(Visit& visit, std::string name) {
    // Two frames go by, so that a change made just before is drawn before the picture is taken.
    co_await NextFrame();
    co_await NextFrame();
    visit.Picture("sky-" + name);
}

Routine Play(Visit& visit) {
    // Made before Enter and kept to the end of the coroutine, so the last check also covers
    // messages from the entry.
    const Log::Capture log;
    co_await visit.Enter();
    Visit::View().SetYaw(20);
    const Ref<Camera> camera = ZoClientContext::Camera();
    Choose([](auto& options) { options.screenBloom = false; });
    // No frame passes in between, so setting the options has to reach the camera directly.
    Check(!camera->postProcessing, "the picture is still post-processed");
    Choose([](auto& options) { options.screenBloom = true; });
    RenderPipeline::MostSamples = 4;
    co_await Show(visit, "bloom");
    // The value is static and would otherwise carry over to the later pictures.
    RenderPipeline::MostSamples = 1;

    Choose([](auto& options) { options.zoneAtmosphere = true; });
    // The tone mapping shows that the atmosphere has taken hold, and the end of blending that it
    // is there in full; a picture before that would show a mixture.
    co_await Await("the atmosphere", [&] {
        return PostVolume::LookOf(camera->InWorld()).tonemap == Tonemap::Aces &&
               !HudParts::Current<ZoneAtmosphereManager>()->Blending();
    });
    co_await Show(visit, "atmosphere");
    Choose([](auto& options) { options.zoneAtmosphere = false; });

    ZoWeatherPreview::Ensure(*ZoClientContext::Find<HudHost>());
    co_await visit.Do("tap WeatherPreviewButton");
    // Wetness builds up over time, so the wait is for a level that shows and not for the first
    // drops.
    co_await Await(
        "the rain", [] { return ZoClientContext::Find<ZoWeatherPreview>()->Wetness() > 0.4f; }, 120);
    co_await Show(visit, "rain");
    Check(!log.Has("ZOMOBILE_DRAW") && !log.Has("ZO_WEATHER"), "something could not be drawn");
}

}  // namespace

}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "sky_tour", ZoMobile::Driver::Play);
}
