#pragma once

#include "engine/draw/renderers/particle_system.h"

namespace ZoMobile {

/// Drops around the player, and their splashes on the ground; none under a roof.
class LocalRain {
public:
    void Create(const SceneObject& player);
    /// `amount` is 0 to 1.
    void Update(const SceneObject& player, float cameraHeight, float amount);
    void Dispose();
    /// Below the player.
    float GroundHeight() const { return groundHeight_; }

private:
    void Splash(Vec3 around);

    Ref<SceneObject> root_;
    Ref<ParticleSystem> rain_, splashes_;
    float groundHeight_ = 0;
    bool sheltered_ = false;
    float nextGround_ = 0, nextShelter_ = 0, nextSplash_ = 0;
};

/// True when the time has come; it then comes again after so many seconds.
bool IsDue(float& next, float every);

}  // namespace ZoMobile
