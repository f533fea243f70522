#pragma once

#include <optional>

#include "base/vectors.h"
#include "engine/scene/component.h"

namespace ZoMobile {
inline namespace Engine {

enum class Tonemap : std::uint8_t { None, Neutral, Aces };

/// What is done to a camera's finished picture. `Value` is how each number is held.
template <template <class> class Value>
struct PostValues {
    Value<Tonemap> tonemap;
    // Light above the threshold glows; scatter, 0 to 1, is how far.
    Value<float> bloomThreshold, bloomIntensity, bloomScatter;
    Value<Color> bloomTint;
    Value<float> exposure;              ///< each step doubles the light
    Value<float> contrast, saturation;  ///< -100 to 100
    Value<Color> filter;
    Value<float> vignette, vignetteSmoothness;
    Value<Color> vignetteColor;
};
using PostLook = PostValues<std::type_identity_t>;

/// Sets some of those values for all cameras of its world that have post-processing. For each value the
/// running volume of the highest priority that sets it wins.
class PostVolume final : public Component, public PostValues<std::optional> {
public:
    int priority = 0;

    /// What the volumes of a world agree on; without any, a look that changes nothing.
    static PostLook LookOf(World& world);

    void OnEnabled() override;
    void OnDisabled() override;
};

}  // namespace Engine
}  // namespace ZoMobile
