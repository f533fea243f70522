#pragma once

#include "base/measuring/timing.h"
#include "diagnostics/section_test/probe_report.h"
#include "diagnostics/section_test/sections.h"

namespace ZoMobile {

/// The section test: switches each feature of its owner's world off and on again in turn, and ranks them by
/// the time that a frame saves without them. It takes minutes, and one runs at a time. However it ends, the
/// world is as it was.
class ZoDeviceFpsProbe final : public Component {
public:
    // In seconds.
    static constexpr float Settle = 0.8f, Measure = 2, IdleNeeded = 3, IdleTimeout = 60;

    /// The object of the client's performance manager is the best owner.
    static void Begin(SceneObject& owner);
    static bool Running() { return Measuring::SectionTest; }
    static void ResetStatics();

    static inline std::string Status;
    static inline std::optional<std::string> LastReport;
    /// The last test that was begun has written its report.
    static inline bool Completed = false;
    /// A test has gone, finished or not.
    static inline Event<> Finished;

    void OnStarted() override;
    void OnDisabled() override { Destroy(); }
    void OnDestroyed() override;

private:
    Routine Run();
    Routine AwaitQuiet();
    /// Lets the frames settle first.
    Routine Sample(FrameStats& stats);
    void Publish();

    Sections sections_;
    ProbeReport report_;
    const Section* switchedOff_ = nullptr;
    std::vector<float> frameMs_, gpuMs_;
    float baseScale_ = 1, holdScale_ = 1;
    bool holding_ = false;  ///< frame cap and render scale
};

}  // namespace ZoMobile
