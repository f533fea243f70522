#pragma once

#include "quality/performance_options.h"

namespace ZoMobile {

/// The rules that follow from the player's choice: metres, seconds, frames a second.
class ZoPerformancePolicy {
public:
    static float Distance(float value);
    /// What is visible stays so a little beyond the limit, so that nothing flickers at it.
    static bool InRange(float distanceSquared, float limit, bool wasVisible);
    /// The time between two poses of a figure; 0 poses it each frame.
    static float SampleInterval(float distance, bool visible, bool enabled, ZoDetail detail);
    static float EffectRange(float view, ZoDetail detail);
    static float SkillVisualRange(float view, ZoDetail detail);
    /// Skills of others that may show in one frame.
    static int RemoteSkillVisualBudget(ZoDetail detail);
    static bool AllowRemoteSkillVisual(bool performanceEnabled, bool isLocal, float distanceSquared,
                                       float maxRange, int spawnedThisFrame, int budget);
    static float ParticleScale(ZoDetail detail);
    static bool ShouldSamplePose(bool looping, bool playedFrame, float blendElapsed, float blendDuration,
                                 float interval, float now, float nextSample);
    /// Whether a frame rate is offered on a display; phones only show rates that divide their own evenly.
    static bool SupportsFps(int fps, bool mobile, double refreshRate);
    /// The frame rate to ask of the engine for a choice.
    static int FrameCap(int fps, bool mobile, double refreshRate);
};

}  // namespace ZoMobile
