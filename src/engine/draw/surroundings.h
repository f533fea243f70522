#pragma once

#include <functional>
#include <optional>

#include "engine/draw/light.h"
#include "engine/draw/material.h"

namespace ZoMobile {
inline namespace Engine {

enum class FogKind : std::uint8_t { None, Linear, ExponentialSquared };

/// What an eye is in that sees a few metres only, as under water. Beyond them is this colour, lit as all
/// else, also where the sky would be.
struct Veil {
    Vec3 color{0};
    float farthest = 30;
    float top = 0;  ///< the height where it ends, above the eye
};

/// What a world looks like where nothing stands: world.Part<Surroundings>().
struct Surroundings {
    // Light from everywhere: from above, from the sides, from below.
    Color ambientSky{0.42f, 0.45f, 0.5f, 1}, ambientSide{0.36f, 0.38f, 0.4f, 1},
        ambientGround{0.25f, 0.24f, 0.22f, 1};
    float ambientStrength = 1;
    float reflectionStrength = 1;  ///< of the surroundings in what shines
    void SetAmbient(Color color) { ambientSky = ambientSide = ambientGround = color; }

    FogKind fog = FogKind::None;
    Color fogColor{0.5f, 0.5f, 0.5f, 1};
    float fogStart = 0, fogEnd = 300;  ///< of linear fog
    float fogDensity = 0.01f;          ///< of exponential fog
    float hazeEnd = 0;                 ///< where exponential fog hides all, however thin it is; 0 for nowhere
    /// More fog in what lies low: the height where it begins to thin, how quickly, and its strength.
    Vec3 heightFog{0};

    /// Drawn by cameras that clear to the sky; none is the engine's own.
    Ref<Material> sky;
    /// None means the strongest directional light.
    Ref<Light> sun;

    /// Asked for each picture, with the place of the eye; may be none.
    std::function<std::optional<Veil>(Vec3)> veilAt;

    /// Read by every shader in this world that knows the name and has no value of its own.
    PropertySet shaderValues;
};

/// Gives its world its look when a scene is loaded: the fields of Surroundings, for scene files.
class WorldLook final : public Component {
public:
    Surroundings look;

    template <class Visitor>
    void Fields(Visitor& field) {
        field("ambientSky", look.ambientSky);
        field("ambientSide", look.ambientSide);
        field("ambientGround", look.ambientGround);
        field("ambientStrength", look.ambientStrength);
        field("fog", look.fog);
        field("fogColor", look.fogColor);
        field("fogStart", look.fogStart);
        field("fogEnd", look.fogEnd);
        field("fogDensity", look.fogDensity);
        field("sky", look.sky);
        field("sun", look.sun);
        field("shaderValues", look.shaderValues);
    }
    void OnEnabled() override;
};

}  // namespace Engine
}  // namespace ZoMobile
