#pragma once

#include "effects/skills/fx_part.h"

namespace ZoMobile {

inline namespace Engine {
class ParticleSystem;
struct Particle;
}  // namespace Engine

/// A part that emits particles. It stays until the last of them has gone.
class ZoSkillParticleRenderer final : public FxPart {
public:
    /// For a part with a particle spec. Null when it has no pictures.
    static ZoSkillParticleRenderer* Spawn(const PartLaunch& launch);
    /// Of the picture that has so many frames in one row.
    static std::string AtlasPath(const std::string& prefix, int count);

    void OnAfterAnimation() override;

private:
    void Init(const PartLaunch& launch);
    void OnBorn(Particle& particle) const;

    Ref<ParticleSystem> emitter_;
    Quat baseRotation_ = NoTurn;
};

}  // namespace ZoMobile
