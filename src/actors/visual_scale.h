#pragma once

#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {

/// Makes a player as large as the user wants to see players. What it collides with keeps its size.
class ZoVisualScaleApplier final : public Component {
public:
    /// Of a giant or a dwarf, on top of the user's choice.
    void SetStateScale(float scale);
    /// How much larger an actor stands than it was made, by the user's choice and by its state.
    static float SizeOf(const SceneObject& actor);
    /// For a figure that came in a size that cannot be meant.
    void NormalizeImportedPlayerScale();

    void OnCreated() override;
    void OnEnabled() override { Apply(); }

private:
    float Size() const;
    void Apply();

    Vec3 baseScale_{1};
    float stateScale_ = 1;
    float baseHeight_ = 2, baseRadius_ = 0.3f;
    Vec3 baseCenter_{0, 1, 0};
};

}  // namespace ZoMobile
