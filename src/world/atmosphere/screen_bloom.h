#pragma once

#include "engine/draw/passes/post_volume.h"
#include "world/atmosphere/followed_zone.h"
#include "world/atmosphere/hdr_claim.h"
#include "world/atmosphere/hdr_zone_table.h"

namespace ZoMobile {

/// Lets bright parts of a world's picture glow, and corrects its colours by the zone, while the option is on.
class ZoScreenBloom final : public Component {
public:
    /// Whether the device can post-process.
    static bool Supported();
    void Tune(const Hdr& values);

    void OnStarted() override;
    void OnFrame() override;
    void OnDestroyed() override;

private:
    void Apply();
    void Attach();
    void Detach();

    Ref<PostVolume> volume_;
    Ref<Camera> camera_;
    HdrClaim claim_;
    FollowedZone zone_;
    bool active_ = false;
};

}  // namespace ZoMobile
