/*
 * Compares a frame of one running figure with the animators' step when that figure is gone, and
 * times the registration of the rig.
 */
#include <fmt/format.h>

#include <chrono>

#include "tests/character/legacy/older_rig.h"

namespace ZoMobile {
namespace {

template <class Work>
double Microseconds(int times, Work work) {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i) work();
    return std::chrono::duration<double, std::micro>(std::chrono::steady_clock::now() - start).count() /
           times;
}

TEST_F(OlderRig, CostsWithAndWithoutAFigure) {
    Hold(Samples::SampleSword, Samples::SampleShield);
    Go(1);
    const double running = Microseconds(600, [&] { Pass(Step, 4.5f); });
    // The figure has to go before the idle step is timed. That step is so short that it is
    // averaged over 100,000 calls.
    actor->Destroy();
    const double idle = Microseconds(100'000, Animator::AdvanceAll);
    const double start = Microseconds(1, RegisterLegacyRig);
    fmt::print(
        "a frame with one running figure: {:.1f} us; without any, the animators' step: {:.4f} us; "
        "at the start: {:.1f} us\n",
        running, idle, start);
}

}  // namespace
}  // namespace ZoMobile
