#pragma once

#include "effects/skills/fx_part.h"
#include "effects/skills/fx_shapes.h"

namespace ZoMobile {

inline namespace Engine {
class BoardRenderer;
}

/// A part of an effect that is a shape: it spins, plays the shape's tracks, grows and fades.
class LiveShape final : public FxPart {
public:
    /// Null when nothing of the shape can be drawn.
    static LiveShape* Spawn(const PartLaunch& launch);
    void OnAfterAnimation() override;

private:
    void Init(const PartLaunch& launch);
    void PlayMotion(const KeyedPlacement& motion, float age, const Quat& spin);

    std::shared_ptr<const FxShape> shape_;
    std::vector<Ref<BoardRenderer>> renderers_;  ///< one for each of its parts
    Ref<SceneObject> motionRoot_;
    Vec3 keyedOffset_{0};  ///< what its position keys hold already
};

}  // namespace ZoMobile
