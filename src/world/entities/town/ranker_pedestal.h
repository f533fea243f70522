#pragma once

#include <optional>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// A throne for a statue, where the map has none. Its meshes and materials go with its parts.
class ZoRankerPedestal final : public Component {
public:
    /// Gives the height of the seat, in the root's units. Nothing, and the root is as it was, when the
    /// shape's file is missing or broken.
    static std::optional<float> TryBuild(SceneObject& root, std::uint8_t nation, std::uint8_t rank);
};

}  // namespace ZoMobile
