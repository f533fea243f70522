/*
 * Works out distances, pose intervals, effect limits and frame rates from the values handed in.
 * Nothing is kept between calls, so what has to be remembered from frame to frame, such as former
 * visibility or the time of the next pose, comes in as an argument. ZoPerformanceSettings uses it
 * to bring the view distance into range and to find the frame cap.
 */
#include "quality/performance_policy.h"

#include <cmath>

#include "base/numbers.h"

namespace ZoMobile {

namespace {

constexpr float AlwaysSharp = 30;  ///< nearer figures are posed each frame

template <class T>
T ByDetail(ZoDetail detail, T low, T medium, T high) {
    return detail == ZoDetail::Low ? low : detail == ZoDetail::Medium ? medium : high;
}

// 59.94 / 60 is 0.999 and passes; 144 / 60 is 2.4 and does not.
bool NearWhole(double ratio) { return std::abs(ratio - RoundEven(ratio)) <= 0.03; }

}  // namespace

// The check for finite values comes first, because a NaN fails every comparison and could slip
// through the clamp.
float ZoPerformancePolicy::Distance(float value) {
    return std::isfinite(value) ? Clamp(value, 50.0f, 500.0f) : 150.0f;
}

bool ZoPerformancePolicy::InRange(float distanceSquared, float limit, bool wasVisible) {
    // With a limit of 150 a visible thing stays until 157.5; with 60 the margin is the least one,
    // 5, so it stays until 65.
    const float reach = limit + (wasVisible ? std::max(5.0f, 0.05f * limit) : 0.0f);
    return distanceSquared <= reach * reach;
}

float ZoPerformancePolicy::SampleInterval(float distance, bool visible, bool enabled, ZoDetail detail) {
    // Distance is asked before visibility, so a hidden figure within 30 metres is still posed each
    // frame.
    if (distance <= AlwaysSharp || !enabled) return 0;
    if (!visible) return 0.2f;
    const float near = ByDetail(detail, 35.0f, 55.0f, 80.0f);
    // At High the near range is 80: each frame up to 80 metres, 30 times a second up to 160, and
    // 15 times beyond.
    return distance <= near ? 0 : distance <= 2 * near ? 1 / 30.0f : 1 / 15.0f;
}

float ZoPerformancePolicy::EffectRange(float view, ZoDetail detail) {
    return std::max(35.0f, ByDetail(detail, 0.4f, 0.7f, 1.0f) * view);
}

float ZoPerformancePolicy::SkillVisualRange(float view, ZoDetail detail) {
    return std::max(28.0f, ByDetail(detail, 0.32f, 0.55f, 0.85f) * view);
}

int ZoPerformancePolicy::RemoteSkillVisualBudget(ZoDetail detail) { return ByDetail(detail, 6, 14, 28); }

bool ZoPerformancePolicy::AllowRemoteSkillVisual(bool performanceEnabled, bool isLocal, float distanceSquared,
                                                 float maxRange, int spawnedThisFrame, int budget) {
    if (!performanceEnabled || isLocal) return true;
    // The range has to be positive by itself, since squaring would make a negative one look valid.
    // A budget of 6 lets counts 0 to 5 through, which is six skills.
    return maxRange > 0 && maxRange * maxRange >= distanceSquared && spawnedThisFrame < budget;
}

float ZoPerformancePolicy::ParticleScale(ZoDetail detail) { return ByDetail(detail, 0.35f, 0.65f, 1.0f); }

bool ZoPerformancePolicy::ShouldSamplePose(bool looping, bool playedFrame, float blendElapsed,
                                           float blendDuration, float interval, float now, float nextSample) {
    if (!looping || !playedFrame) return true;
    // A blend is posed each frame for its whole length, and for at least 0.05 seconds, whatever
    // the interval says.
    return now >= nextSample || blendElapsed < std::max(0.05f, blendDuration) || interval <= 0;
}

bool ZoPerformancePolicy::SupportsFps(int fps, bool mobile, double refreshRate) {
    if (!mobile) {
        for (int offered : {-1, 30, 60, 90, 120, 144, 165, 240})
            if (fps == offered) return true;
        return false;
    }
    if (fps != 60 && fps != 90 && fps != 120) return false;
    // Below 1 the display's rate counts as unknown, and only 60 is offered.
    if (refreshRate < 1) return fps == 60;
    const double ratio = refreshRate / fps;
    // A 120 Hz display takes 60 and 120 but not 90, as 120 / 90 is 1.33. The lower bound refuses
    // rates above the display's own and still lets 59.94 Hz pass for 60.
    return ratio >= 0.99 && NearWhole(ratio);
}

int ZoPerformancePolicy::FrameCap(int fps, bool mobile, double refreshRate) {
    if (fps < 1 || !mobile || refreshRate < 1) return fps;
    // On a 90 Hz phone a choice of 60 gives 1.5, which is not whole, so the cap becomes 90. A
    // choice at or above the display's rate is handed on as it is.
    if (refreshRate <= fps || NearWhole(refreshRate / fps)) return fps;
    return RoundToInt(refreshRate);
}

}  // namespace ZoMobile
