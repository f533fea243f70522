#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// Ends the fog where the camera's view ends, however far the player chose to see, so that the land fades and
/// is never cut off.
class ZoneHaze final : public Component {
public:
    float start = 0.3f;  ///< where it begins, as a share of the view

    template <class Visitor>
    void Fields(Visitor& field) {
        field("start", start);
    }
    void OnAfterAnimation() override;
};

}  // namespace ZoMobile
