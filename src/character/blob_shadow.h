#pragma once

#include "engine/draw/material.h"
#include "engine/draw/mesh.h"
#include "quality/visual_part.h"

namespace ZoMobile {

/// A soft round shadow under an actor, as wide for a giant as for everyone.
class ZoBlobShadow final : public OnlyWhileSeen {
public:
    static constexpr int AfterAnimationOrder = WornThingsOrder;

    static void Attach(SceneObject* actor);
    /// Shared by all actors.
    static Ref<Material> SharedMaterial();
    static Ref<Mesh> Quad();

    void OnCreated() override;
    void OnAfterAnimation() override;
    void OnDestroyed() override;

private:
    Ref<SceneObject> blob_;
    Vec3 scale_{0};  ///< of the actor, when it was last fitted
    bool upright_ = false;
};

}  // namespace ZoMobile
