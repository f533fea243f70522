// Prints what a frame of the town costs at each preset, on the square and in the fields.
#include <cstdio>
#include <ctime>

#include "actors/local_player.h"
#include "base/clock.h"
#include "control/walking/camera_rig.h"
#include "engine/draw/graphics.h"
#include "engine/draw/passes/pipeline.h"
#include "quality/performance_settings.h"
#include "tests/driver/visit.h"

namespace ZoMobile::Driver {
namespace {

double Median(std::vector<double> times) {
    std::ranges::sort(times);
    return times[times.size() / 2] * 1e3;
}

Routine Measure(const char* place, const char* name, ZoPerformanceOptions options) {
    // The ladders that follow the frame rate would answer to drawing in software.
    options.dynamicResolution = options.smoothMode = false;
    ZoPerformanceSettings::Set(options, false);
    Graphics::Watched = Graphics::DrawsEmpty = true;
    co_await Seconds(4);
    std::vector<double> main, drawn;
    for (int frame = 0; frame < 40; ++frame) {
        const double start = Clock::ThreadSeconds();
        co_await NextFrame();
        main.push_back(Clock::ThreadSeconds() - start);
    }
    const auto counts = Graphics::LastFrame;
    // The work of all threads, which tells more than the clock of a busy machine.
    Graphics::DrawsEmpty = false;
    for (int frame = 0; frame < 5; ++frame) {
        const std::clock_t start = std::clock();
        co_await NextFrame();
        Graphics::ReadScreen();
        drawn.push_back(double(std::clock() - start) / CLOCKS_PER_SEC);
    }
    std::printf(
        "%-7s %-12s %5.2f ms main thread, %4lld draw calls, %5.2f M triangles, %5.0f ms of processor in "
        "software\n",
        place, name, Median(main), static_cast<long long>(counts.calls), double(counts.triangles) / 1e6,
        Median(drawn));
}

Routine MeasureAll(Visit& visit) {
    using enum ZoPerformancePreset;
    co_await visit.Enter();
    RenderPipeline::MostSamples = 16;  // as a player has them; plays draw one
    ZoPerformanceOptions lightest = ZoPerformanceSettings::PresetValues(Performance);
    lightest.groundFast = lightest.msaaOff = true;
    for (const auto& [place, at] : {std::pair("square", Visit::At()), {"fields", Vec3(818, 5, 370)}}) {
        Visit::Player().PlaceAt(at);
        Visit::View().SetYaw(0);
        co_await Measure(place, "lightest", lightest);
        for (const auto& [name, preset] : {std::pair("Performance", Performance),
                                           {"Balanced", Balanced},
                                           {"FullHd", FullHd},
                                           {"Quality", Quality}})
            co_await Measure(place, name, ZoPerformanceSettings::PresetValues(preset));
    }
}

}  // namespace
}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "preset_costs", ZoMobile::Driver::MeasureAll);
}
