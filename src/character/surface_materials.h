#pragma once

#include <vector>

#include "engine/draw/material.h"
#include "engine/scene/component.h"

namespace ZoMobile {

/// Gives figures and armour solid materials that are drawn from both sides and never blended. All models
/// share one converted copy of a material, which goes with its last user.
class ZoCleanSurfaceMaterials final : public Component {
public:
    /// Once for each model.
    static void Apply(SceneObject* model);
    /// Makes a material solid in place: what was see-through is cut out instead.
    static void Configure(Material& material);
    static int SharedCount();

    void OnDestroyed() override;

private:
    Ref<Material> Retain(const Ref<Material>& source);

    std::vector<std::uint64_t> sources_;  ///< each once
    bool applied_ = false;
};

}  // namespace ZoMobile
