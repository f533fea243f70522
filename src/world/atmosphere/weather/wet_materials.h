#pragma once

#include <map>
#include <optional>
#include <unordered_set>

#include "engine/draw/renderers/renderer.h"

namespace ZoMobile {

/// Gives renderers wet copies of their materials, and their own back at the end.
class ZoWeatherMaterials {
public:
    /// All at and below the root; actors only within 35 metres of the view's origin, if there is one.
    void Add(const SceneObject& root, std::optional<Vec3> viewOrigin);
    void UpdateWetness(float wetness);
    /// What others have exchanged meanwhile stays.
    void Dispose();

private:
    /// None for a material that stays as it is.
    Ref<Material> WetCopy(const Material& source, bool actor, bool ground);

    struct WetMaterial {
        Ref<Material> copy;
        Property property;
        float dry, soaked;
    };
    struct Assignment {
        Ref<Renderer> renderer;
        std::vector<Ref<Material>> before, swapped;
    };
    std::vector<WetMaterial> wet_;
    std::vector<Assignment> assignments_;
    std::map<std::pair<std::uint64_t, bool>, Ref<Material>> copies_;  ///< by source, and whether for ground
    std::unordered_set<std::uint64_t> swapped_;
};

}  // namespace ZoMobile
