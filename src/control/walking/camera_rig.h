#pragma once

#include <vector>

#include "control/walking/gyro_look.h"
#include "engine/scene/component.h"
#include "engine/scene/space.h"

namespace ZoMobile {

inline namespace Engine {
class Renderer;
}
class CameraDragArea;
class FreeLookEye;
class LocalPlayer;

/// Keeps a world's camera behind the own character, in front of walls and above the ground, and turns it by
/// drags, the free-look stick and the tilt of the phone. Tells the character where forward is.
class ThirdPersonCameraRig final : public Component {
public:
    static constexpr int AfterAnimationOrder = CameraOrder;

    void SetTarget(Ref<SceneObject> target);
    // Flat, as the character walks: while the user looks around, its way stays.
    Vec3 GetForward() const;
    Vec3 GetRight() const;
    void SetYaw(float yaw) { yaw_ = yaw; }
    /// The layers that stop the camera, and that are hidden where they cover the character.
    void SetCollisionMask(std::uint32_t layers) { collisionMask_ = layers; }
    /// Of the point that it turns around, over the character's feet.
    void SetPivotHeight(float height) { pivotHeight_ = height; }
    float Yaw() const { return yaw_; }
    float Pitch() const { return pitch_; }

    void OnAfterAnimation() override;
    void OnFocus(bool focused) override;
    void OnDisabled() override;

private:
    static const std::uint32_t MapObjects;

    void Turn();
    void TurnBy(float yaw, float pitch);
    float FreeDistance(Vec3 pivot, Vec3 backwards, float wanted) const;
    static Vec3 AboveGround(Vec3 pivot, Vec3 backwards, float distance);
    Vec3 OffTheWater(Vec3 place) const;
    void HideWhatCovers(Vec3 pivot);
    bool IsTarget(const SceneObject& object) const;

    Ref<SceneObject> target_;
    Ref<CameraDragArea> drag_;
    Ref<FreeLookEye> eye_;
    float yaw_ = 0, pitch_ = 24;
    float pivotHeight_ = 1.4f;
    std::uint32_t collisionMask_ = MapObjects;
    bool wayLocked_ = false;
    float wayYaw_ = 0;  ///< of the way that stays
    GyroLook gyro_;
    std::vector<Ref<Renderer>> hidden_;
};

}  // namespace ZoMobile
