#pragma once

#include "base/object.h"
#include "engine/scene/component.h"

namespace ZoMobile {

class ZoCleanCharacterRig;

/// Shows a player sit down, rest and stand up again as the server tells.
class ZoRemoteRestPose final : public Component {
public:
    void SetRestState(bool sitting);
    void OnFrame() override;

private:
    void Apply(ZoCleanCharacterRig& rig);

    Ref<ZoCleanCharacterRig> rig_;
    bool sitting_ = false;
    bool seated_ = false;  ///< what the figure shows
};

}  // namespace ZoMobile
