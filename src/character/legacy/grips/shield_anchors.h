#pragma once

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// On a shield's plug: keeps it part of the way from its socket to the wrist, and away from the body.
class ZoShieldForearmAnchor final : public Component {
public:
    static constexpr int AfterAnimationOrder = HeldThingsOrder;

    void Initialize(SceneObject* shieldSocket, SceneObject* leftWrist, Vec3 plugPosition, float fraction,
                    SceneObject* owner, float clearanceMeters);
    void SetGripBase(Vec3 position);
    void Align();
    void OnAfterAnimation() override { Align(); }

    template <class Visitor>
    void Fields(Visitor& field) {
        field("socket", socket_);
        field("wrist", wrist_);
        field("clientLocalPosition", base_);
        field("forearmFraction", forearmFraction_);
        field("actorRoot", actor_);
        field("outwardMeters", outwardMeters_);
    }

private:
    Ref<SceneObject> socket_, wrist_, actor_;
    Vec3 base_{0};
    float forearmFraction_ = 0, outwardMeters_ = 0;
};

/// On a shield's plug: tilts it so that its lower edge clears the legs.
class ZoShieldLowerClearance final : public Component {
public:
    static constexpr int AfterAnimationOrder = HeldThingsOrder;

    /// From the turn that the plug has now.
    void Initialize(SceneObject* owner, float degrees);
    void SetGripBase(const Quat& rotation);
    void Align();
    void OnAfterAnimation() override { Align(); }

    template <class Visitor>
    void Fields(Visitor& field) {
        field("actorRoot", actor_);
        field("clientLocalRotation", base_);
        field("angleDegrees", degrees_);
    }

private:
    Ref<SceneObject> actor_;
    Quat base_{1, 0, 0, 0};
    float degrees_ = 0;
};

}  // namespace ZoMobile
