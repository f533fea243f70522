#pragma once

#include <cstdint>

#include "engine/draw/texture.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

struct ZoTransformVisual final : Component {
    /// Lower values are states such as a giant's size.
    static bool IsTransformSkill(std::uint32_t value) { return value >= 8; }
    /// Any value that is no such skill ends the transformation.
    static void Apply(SceneObject& actor, std::uint32_t value) {
        const bool transformed = IsTransformSkill(value);
        if (transformed || actor.Get<ZoTransformVisual>())
            actor.GetOrAdd<ZoTransformVisual>().SkillId = transformed ? value : 0;
    }
    std::uint32_t SkillId = 0;
};

}  // namespace ZoMobile
