#pragma once

#include "character/worn/weapon_mount.h"

namespace ZoMobile {

/// Shows a player sit down, rest and stand up again as the server tells. Some wings let it rest in the air.
class ZoRemoteRestPose final : public Component, public Sitter {
public:
    void SetRestState(bool sitting);
    bool IsSitting() const override { return sitting_; }
    void OnFrame() override;

private:
    enum class Pose { Standing, Seated, Hovering };
    Pose Wanted() const;

    bool sitting_ = false;
    Pose shown_ = Pose::Standing;
};

}  // namespace ZoMobile
