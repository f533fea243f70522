#pragma once

#include <cstdint>
#include <string_view>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

// Effects that stay with a map, a model or a rank. The world asks for them here; none is drawn yet.

struct ZoMapFx {
    /// `replaced` names an object of the scene whose place they take.
    static void Ensure(std::string_view /*map*/, std::string_view /*replaced*/ = {}) {}
};

struct ZoQ5FxPlayer {
    static void Create(SceneObject& /*parent*/, std::string_view /*name*/, std::string_view /*bundle*/) {}
};

struct ZoRankAura {
    static void Apply(SceneObject& /*actor*/, std::uint8_t /*monthlyRank*/) {}
};

}  // namespace ZoMobile
