#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// Leaves out small things that are far from the camera, by the player's choice of quality.
class ZoLayerCullDistances final : public Component {
public:
    void OnCreated() override;
    void OnEnabled() override { Apply(); }

private:
    void Apply();
};

}  // namespace ZoMobile
