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

/// Whoever brings the parts of a map one by one derives from it, stands on a root object, and tells
/// ZoTerrainHd::MapRootLoaded of each.
class MapStreamer {
public:
    virtual ~MapStreamer() = default;
};

}  // namespace ZoMobile
