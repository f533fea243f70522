// Runs across the whole war zone and back, four times, and prints the usual and the worst frame and the
// memory in use afterwards.
#include <malloc.h>

#include <bitset>
#include <cstdio>
#include <glm/common.hpp>

#include "actors/local_player.h"
#include "base/clock.h"
#include "core/client_context.h"
#include "engine/draw/graphics.h"
#include "login/loading/loading_screen.h"
#include "realm/realm.h"
#include "tests/driver/visit.h"
#include "world/streaming/chunk_streamer.h"
#include "world/terrain/ground.h"

namespace ZoMobile::Driver {
namespace {

constexpr Vec3 Start{150, 12, 150}, Goal{1900, 12, 1900};

/// Those that were ever there; their templates stay until the scene goes.
using Met = std::bitset<GrestanChunkStreamer::Cells>;

Routine RunAndReturn(const char* name, Met& met, Vec3 goal = Goal) {
    constexpr int Steps = 500;  // each way; many times as fast as anybody runs
    std::vector<double> times;
    std::size_t chunks = 0;
    for (int step = -Steps; step <= Steps; ++step) {
        Vec3 place = glm::mix(goal, Start, float(std::abs(step)) / Steps);
        WorldGround::TryGetHeight(place.x, place.z, place.y);
        Visit::Player().PlaceAt(place);
        const double start = Clock::ThreadSeconds();
        co_await NextFrame();
        times.push_back((Clock::ThreadSeconds() - start) * 1e3);
        const auto& streamer = *ZoClientContext::Find<GrestanChunkStreamer>();
        chunks = std::max(chunks, streamer.Owner().Children().size());
        for (std::size_t cell = 0; cell < met.size(); ++cell)
            if (streamer.Chunk(int(cell))) met.set(cell);
    }
    co_await Seconds(2);
    std::ranges::sort(times);
    const double usual = times[times.size() / 2];
    std::printf(
        "%s: usual frame %.2f ms, worst %.2f, %td of %zu more than 4 over the usual; at most %zu chunks, "
        "%zu met so far; %.1f MB in use\n",
        name, usual, times.back(), times.end() - std::ranges::upper_bound(times, usual + 4), times.size(),
        chunks, met.count(), double(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6);
}

Routine Measure(Visit& visit) {
    co_await visit.Enter();
    visit.realm.SendEverybody(71, Start);
    co_await Await("the war zone", [] {
        const auto* streamer = ZoClientContext::Find<GrestanChunkStreamer>();
        return streamer && streamer->Chunk(0) && !ZoLoadingScreen::Visible();
    });
    // Without a graphics card the triangles would hide all else.
    Graphics::Watched = Graphics::DrawsEmpty = true;
    co_await Seconds(2);
    Met met;
    co_await RunAndReturn("standing", met, Start);  // what the machine does to frames by itself
    for (const char* name : {"first run", "second run", "third run", "fourth run"})
        co_await RunAndReturn(name, met);
}

}  // namespace
}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "war_zone_costs", ZoMobile::Driver::Measure);
}
