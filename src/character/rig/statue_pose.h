#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/mesh.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// Turns a dressed figure into a statue, which costs no animation any more.
struct ZoRankerStatuePose {
    /// The nearest to a way of standing with weapons that a figure has; empty when it has none.
    static std::string SelectAction(std::string_view weaponIdle, bool staff,
                                    const std::function<bool(std::string_view)>& hasAction);
    /// Poses it with its weapons, puts its feet at that height and freezes it. False leaves it as it was.
    static bool Apply(SceneObject& actor, std::span<const std::uint32_t> equipment, float platformHeight);
    /// Puts a still copy in the place of each skin, but for weapons that move by themselves.
    static void Freeze(SceneObject& actor);
};

/// What was made for a statue, and goes with it.
class ZoStatueBakedMeshes final : public Component {
public:
    std::vector<Ref<Mesh>> Meshes;
    void OnDestroyed() override { Meshes.clear(); }
};

}  // namespace ZoMobile
