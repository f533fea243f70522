#pragma once

#include <algorithm>
#include <cstdio>

#include "base/clock.h"
#include "base/measuring/skill_trace.h"
#include "diagnostics/capture/recorder.h"
#include "quality/performance_manager.h"

namespace ZoMobile::Driver {

/// Of work timers or of the trace, while neither runs.
template <class Open>
double SecondsOfAScope(Open open) {
    constexpr int count = 1'000'000;
    const double start = Clock::ThreadSeconds();
    for (int i = 0; i < count; ++i) {
        const auto scope = open();
        asm volatile("" : : "r"(&scope) : "memory");
    }
    return (Clock::ThreadSeconds() - start) / count;
}

/// What measuring costs a frame in which `play` is called, and what the capture found to be dearest.
inline Routine MeasureCapture(std::function<void()> play) {
    constexpr int rounds = 4, frames = 30;
    std::vector<double> plain, captured;
    std::int64_t scopes = 0, traces = 0;
    // In turns, so that both meet the same machine.
    for (int round = 0; round < 2 * rounds; ++round) {
        const bool captures = round % 2;
        if (captures) ZoPerformanceRecorder::Begin(ZoPerformanceManager::Instance()->Owner());
        for (int frame = 0; frame < frames; ++frame) {
            const double start = Clock::ThreadSeconds();
            play();
            co_await NextFrame();
            (captures ? captured : plain).push_back(Clock::ThreadSeconds() - start);
        }
        if (!captures) continue;
        for (std::size_t kind = 0; kind < ZoRuntimeTiming::Size; ++kind)
            scopes += ZoRuntimeTiming::Of(WorkKind(kind)).calls;
        // The engine's markers: one in each pose and each look at the ground, and a handful more.
        scopes += ZoRuntimeTiming::Of(WorkKind::Pose).calls + ZoRuntimeTiming::Of(WorkKind::Ground).calls;
        traces += std::int64_t(ZoSkillPerformanceTrace::Entries().size());
        ZoPerformanceRecorder::StopCapture();
    }
    auto median = [](std::vector<double>& times) {
        return std::ranges::sort(times), times[times.size() / 2];
    };
    const double idle =
        (double(scopes) * SecondsOfAScope([] { return ZoRuntimeTiming::Measure(WorkKind::Pose); }) +
         double(traces) * SecondsOfAScope([] { return ZoSkillPerformanceTrace::Fx(1); })) /
        (rounds * frames);
    std::printf("with effects: %.2f ms; %d scopes a frame cost %.2f %% of it at rest, a capture %.1f %%\n",
                median(plain) * 1e3, int((scopes + traces) / (rounds * frames)), idle / median(plain) * 100,
                (median(captured) / median(plain) - 1) * 100);
    const std::string& report = ZoPerformanceRecorder::LastReport();
    const std::size_t from = report.find("VANTOR / EDITOR");
    std::puts(report.substr(from, report.find("SKILL / FX") - from).c_str());
}

}  // namespace ZoMobile::Driver
