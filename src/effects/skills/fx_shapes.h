#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/async/routine.h"
#include "effects/fx_drawing.h"
#include "effects/fx_numbers.h"

namespace ZoMobile {

/// Textured meshes that are placed and moved together, by the key that parts of effects name.
struct FxShape {
    struct Part {
        Ref<Mesh> Geometry;
        ZoMobile::Frames Frames;
        float Fps = 0;
        Vec3 Pivot{0};
        FxLook Look;
    };
    std::vector<Part> parts;  ///< those that can be drawn
    std::optional<KeyedPlacement> motion;

    /// Null when nothing of it can be drawn; why is logged once.
    static std::shared_ptr<const FxShape> Of(const std::string& key);
    /// Loads what Of needs, a little with each step.
    static Routine Prepare(std::string key);
};

}  // namespace ZoMobile
