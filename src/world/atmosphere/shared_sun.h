#pragma once

#include <array>
#include <optional>

#include "engine/draw/light.h"

namespace ZoMobile {

/// The high-detail ground and the zone's atmosphere both change the sun's shadows and direction, and end in
/// any order. Here the sun's own values are saved once, and each of the two says only what it wishes.
class SharedSun final : public Component {
public:
    enum By { Ground, Atmosphere };  ///< the later one wins
    struct Wish {
        std::optional<bool> softShadows;  ///< either way it casts some
        std::optional<float> shadowStrength;
        std::optional<Quat> rotation;
    };
    /// An empty wish gives back what that one had changed.
    static void Ask(Light& sun, By who, const Wish& wish);

private:
    std::array<Wish, 2> wishes_;
    Wish own_;  ///< each value, while somebody wishes another
    bool ownCasts_ = false;
};

}  // namespace ZoMobile
