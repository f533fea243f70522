#pragma once

#include <span>

#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {
inline namespace Engine {

enum class LightKind : std::uint8_t { Directional, Point, Spot };

/// Shines on what stands in its world and on its layers; a directional one and a spot along their object's
/// forward direction. A renderer takes the eight that matter most to it.
class Light final : public Component {
public:
    LightKind kind = LightKind::Directional;
    Color color{1};
    float strength = 1;
    float range = 10;                           ///< of point and spot lights, in metres
    float innerAngle = 21.8f, outerAngle = 30;  ///< of a spot's whole cone, in degrees
    std::uint32_t layers = ~0u;
    bool castsShadows = false;  ///< only the sun can
    bool softShadows = true;
    float shadowStrength = 1;  ///< the share of its light that they take

    template <class Visitor>
    void Fields(Visitor& field) {
        field("kind", kind);
        field("color", color);
        field("strength", strength);
        field("range", range);
        field("innerAngle", innerAngle);
        field("outerAngle", outerAngle);
        field("layers", layers);
        field("castsShadows", castsShadows);
        field("softShadows", softShadows);
        field("shadowStrength", shadowStrength);
    }
    void OnEnabled() override;
    void OnDisabled() override;
    /// All that run, in every world.
    static std::span<Light* const> All();
};

}  // namespace Engine
}  // namespace ZoMobile
