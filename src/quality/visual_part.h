#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// What an actor or effect may spend on its looks right now.
struct VisualBudget {
    bool visible = true;
    float sampleInterval = 0;   ///< seconds between two poses; 0 poses it each frame
    float particleDensity = 1;  ///< as a share of what was planned

    friend bool operator==(const VisualBudget&, const VisualBudget&) = default;
};

/// A component that can spare work while nobody looks closely: a rig, an animation, a nameplate, particles.
/// The ZoPerformanceVisual above it finds it by itself.
class VisualPart {
public:
    virtual ~VisualPart() = default;
    /// Called when it changes, and once for each new part.
    virtual void SetVisualBudget(const VisualBudget& budget) = 0;
    virtual int AnimatedSkeletonCount() const { return 0; }
};

/// One that has nothing to do while nobody sees it: it is disabled for that time.
class OnlyWhileSeen : public Component, public VisualPart {
public:
    void SetVisualBudget(const VisualBudget& budget) override { SetEnabled(budget.visible); }
};

}  // namespace ZoMobile
