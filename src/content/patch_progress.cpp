/*
 * Turns the raw numbers of a patch run into what the screen shows: a fraction, a label, a rate and
 * an estimate. The meter is reset once for a run and told of each new request, then fed with the
 * running byte count of that request. It keeps the total over all requests while its rate starts
 * afresh with each.
 */
#include "content/patch_progress.h"

#include <algorithm>
#include <cmath>

#include "base/numbers.h"

namespace ZoMobile {

static constexpr double SampleSeconds = 0.25;
static constexpr double SmoothingSeconds = 1.25;
static constexpr double StalledSeconds = 3;

const char* NameOf(ZoPatchStage stage) {
    // Indexed by the value of the stage, so the names must keep the order of the enum.
    static const char* const names[] = {"Checking",   "Validating", "Downloading", "Retrying",
                                        "Installing", "Mounting",   "Completed",   "Failed"};
    return names[static_cast<int>(stage)];
}

float ZoPatchProgress::Normalized() const {
    if (BytesTotal < 1) return 0;
    return Clamp01(static_cast<float>(BytesDone) / static_cast<float>(BytesTotal));
}

std::string ZoPatchProgress::Label() const {
    if (BytesTotal < 1) return Message;
    auto megabytes = [](std::int64_t bytes) { return Fixed(bytes / 1048576.0, 1, NumberStyle::Turkish); };
    return megabytes(BytesDone) + " / " + megabytes(BytesTotal) + " MB · %" + Fixed(Normalized() * 100, 0);
}

void ZoPatchTransferMeter::Reset(double now) {
    *this = {};
    sampleTime_ = lastReceived_ = now;
}

void ZoPatchTransferMeter::BeginRequest(double now) {
    // Only the total survives. Moving the sample's start to now keeps the pause between two
    // requests out of the rate.
    requestBytes_ = 0;
    rate_ = 0;
    sampleBytes_ = downloaded_;
    sampleTime_ = lastReceived_ = now;
}

void ZoPatchTransferMeter::Observe(std::int64_t requestBytes, double now) {
    // requestBytes is the count since the request began, not an increment. A count that falls from
    // 1000 to 400 adds nothing but becomes the new base, so a following 600 adds 200.
    std::int64_t fresh = std::max<std::int64_t>(0, requestBytes - requestBytes_);
    requestBytes_ = std::max<std::int64_t>(0, requestBytes);
    downloaded_ += fresh;
    if (fresh > 0) lastReceived_ = now;
    double interval = now - sampleTime_;
    // Shorter spans are left to gather, since a few milliseconds would give a jumpy rate and zero
    // would divide by nothing.
    if (interval < SampleSeconds) return;
    double sample = static_cast<double>(downloaded_ - sampleBytes_) / interval;
    // The first sample counts in full. Later ones weigh by their span: 0.25 s gives 1 - exp(-0.2),
    // about 0.18, so a rate of 1000 that meets a sample of 2000 becomes about 1181.
    rate_ = rate_ <= 0 ? sample : rate_ + (1 - std::exp(-interval / SmoothingSeconds)) * (sample - rate_);
    sampleBytes_ = downloaded_;
    sampleTime_ = now;
}

double ZoPatchTransferMeter::BytesPerSecond(double now) const {
    // Observe may not be called while nothing arrives, so the silence is measured here at the time
    // of asking.
    return now - lastReceived_ >= StalledSeconds ? 0 : std::max(0.0, rate_);
}

double ZoPatchTransferMeter::RemainingSeconds(std::int64_t done, std::int64_t total, double rate) {
    if (total < 1 || rate <= 0 || !std::isfinite(rate)) return -1;
    return static_cast<double>(std::max<std::int64_t>(0, total - done)) / rate;
}

}  // namespace ZoMobile
