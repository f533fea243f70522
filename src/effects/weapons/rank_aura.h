#pragma once

#include <cstdint>
#include <vector>

#include "effects/on_slope.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

inline namespace Engine {
class BoardRenderer;
}

/// Discs on the ground and rings around the chest of the month's ten best players, for those who have
/// switched "ZO.RankAura" on.
class ZoRankAura final : public Component {
public:
    static void Apply(SceneObject& actor, std::uint8_t monthlyRank);

    void OnAfterAnimation() override;
    void OnDestroyed() override { Clear(); }

private:
    struct Layer {
        Ref<BoardRenderer> renderer;
        float spin;
        bool ground;
        float height;
    };
    void SetTier(int tier);
    void Clear();
    void RefreshVisibility();

    int tier_ = -1;
    Ref<SceneObject> root_;
    std::vector<Layer> layers_;
    OnSlope slope_;
    float startedAt_ = 0;
};

}  // namespace ZoMobile
