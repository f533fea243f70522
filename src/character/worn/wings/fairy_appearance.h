#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/component.h"

namespace ZoMobile {

class ZoWingModel;

/// A companion that floats at its actor's shoulder and needs no rig. The fairies of players are cosmetics
/// instead.
class ZoFairyAppearance final : public Component {
public:
    static constexpr int AfterAnimationOrder = WornThingsOrder;
    struct Entry {
        std::string File;
    };

    /// Item 0 is none. The same again costs nothing.
    static void Apply(SceneObject& actor, std::uint32_t item);
    /// Null for an item that is no fairy.
    static const Entry* TryGetEntry(std::uint32_t item);

    void Set(std::uint32_t item);
    /// Builds it anew.
    void Refresh();
    ZoWingModel* Model() const { return model_.Get(); }

    void OnAfterAnimation() override { PlaceBeside(); }
    void OnDestroyed() override;

private:
    void ApplyScale();
    void PlaceBeside();

    std::uint32_t itemId_ = 0;
    Ref<ZoWingModel> model_;
    float bobPhase_ = 0;
};

}  // namespace ZoMobile
