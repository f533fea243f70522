#pragma once

#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

/// Moves one piece of a gate's effect: through a ring of turns, with a steady spin and a sliding picture.
class FarholtGateFxMotion final : public Component {
public:
    std::vector<Quat> RotationKeys;
    float KeyRate = 0;              ///< keys a second
    Quat BaseRotation{1, 0, 0, 0};  ///< without keys or rate
    Vec3 RotationVelocityRadians{0};
    Vec2 TextureVelocity{0};

    template <class Visitor>
    void Fields(Visitor& field) {
        field("RotationKeys", RotationKeys);
        field("KeyRate", KeyRate);
        field("BaseRotation", BaseRotation);
        field("RotationVelocityRadians", RotationVelocityRadians);
        field("TextureVelocity", TextureVelocity);
    }
    void OnCreated() override;
    void OnFrame() override;

private:
    Quat KeyedRotation(float seconds) const;

    Ref<Renderer> renderer_;
    float start_ = 0;
};

}  // namespace ZoMobile
