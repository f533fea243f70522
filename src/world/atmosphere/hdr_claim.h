#pragma once

#include "engine/draw/camera.h"

namespace ZoMobile {

/// Keeps a camera, and the pipeline of its world, in HDR with post-processing. Bloom and atmosphere each have
/// a claim: the flags are saved for the first, and given back after the last.
class HdrClaim {
public:
    HdrClaim() = default;
    HdrClaim(const HdrClaim&) = delete;

    /// Switches the flags on, also when it holds that camera already.
    void Hold(Camera& camera);
    void Release();

private:
    Ref<Camera> camera_;
};

}  // namespace ZoMobile
