// Prints what a frame costs the main thread while one client hunts, and while two more do so behind it.
#include <cstdio>

#include "tests/bench/hunt/hunting_party.h"

namespace ZoMobile::Driver {
namespace {

// Lets five seconds pass first, so that the bustle of a login stays out of the average. The result
// is written only at the end: 1.5 s of thread time over 750 frames gives 2 ms.
Routine Measure(double& milliseconds) {
    co_await Seconds(5);
    const double start = Clock::ThreadSeconds();
    constexpr int frames = 750;
    for (int frame = 0; frame < frames; ++frame) co_await NextFrame();
    milliseconds = (Clock::ThreadSeconds() - start) / frames * 1e3;
}

Routine Play(Visit& visit) {
    HuntingParty party(visit);
    double one = 0, three = 0;
    co_await party.Add({"Selvora", "deneme", "liman42"});
    co_await Measure(one);
    co_await party.Add({"Ildemar", "deneme2", "cinar17"});
    co_await party.Add({"Orvane", "deneme3", "sahil99"});
    // Add leaves the newest client in front. Going back to the first one keeps the same client in
    // the foreground for both measurements, so that the ratio shows what the two behind it add.
    ZoMultiClient::Ensure().Select(ZoMultiClient::Ensure().Slots().front().Get());
    party.Refresh();
    co_await Measure(three);
    std::printf("one hunter %.2f ms a frame, three %.2f ms: %.2f times\n", one, three, three / one);
    for (std::size_t i = 0; i < party.names.size(); ++i)
        std::printf("%s: %d kills\n", party.names[i].c_str(), party.Kills(i));
}

}  // namespace
}  // namespace ZoMobile::Driver

int main(int count, char** arguments) {
    return ZoMobile::Driver::Run(count, arguments, "hunt_costs", ZoMobile::Driver::Play);
}
