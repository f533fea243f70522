#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// Boots do not all end where a figure's bare feet do. Once, when its player first stands at ease, this lifts
/// or lowers the figure so that they meet the ground.
class ZoFootSettle final : public Component {
public:
    /// More than that, at a size of 1, is no matter of boots.
    static constexpr float MaxShiftMetres = 0.5f;

    void OnStarted() override { Start(Settle()); }

private:
    Routine Settle();
};

}  // namespace ZoMobile
