#pragma once

#include "engine/draw/renderers/particle_system.h"
#include "quality/visual_part.h"

namespace ZoMobile {

/// Particles that thin out as the player's choice and their distance say.
class BudgetedParticles final : public ParticleSystem, public VisualPart {
public:
    static BudgetedParticles& Make(SceneObject& object, Ref<Material> material, Ref<Texture> picture) {
        auto& system = object.Add<BudgetedParticles>();
        system.SetMaterial(std::move(material));
        system.picture = std::move(picture);
        system.castsShadows = system.receivesShadows = false;
        return system;
    }
    void SetVisualBudget(const VisualBudget& budget) override { density = budget.particleDensity; }
};

}  // namespace ZoMobile
