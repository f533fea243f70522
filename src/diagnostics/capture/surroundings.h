#pragma once

#include "base/measuring/skill_trace.h"
#include "diagnostics/capture/capture.h"

namespace ZoMobile {

// What a capture notes of the current client.

/// Device, build and settings, without samples.
Capture DescribeSurroundings(const std::string& scene);
/// Crowd and network, as they are now.
void SampleClient(CaptureSample& sample);
/// Who is who in the skill trace.
ZoSkillPerformanceTrace::Actors TracedActors();

}  // namespace ZoMobile
