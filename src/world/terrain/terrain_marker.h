#pragma once

#include "engine/scene/component.h"

namespace ZoMobile {

/// Stands on the root object of a world's terrain: the mesh colliders below it are the ground.
class WorldTerrainMarker final : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnChildrenChanged() override;
};

}  // namespace ZoMobile
