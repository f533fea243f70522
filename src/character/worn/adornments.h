#pragma once

#include <cstdint>

#include "engine/draw/texture.h"
#include "engine/scene/scene_object.h"

namespace ZoMobile {

// What figures wear beyond armour and weapons, and what they turn into. The world tells all of it here; none
// of it is drawn yet.

struct ZoCapeAppearance {
    static void Apply(SceneObject& /*actor*/, std::int16_t /*cape*/, std::uint8_t /*red*/,
                      std::uint8_t /*green*/, std::uint8_t /*blue*/, std::uint8_t /*race*/) {}
    static void ApplyClanMark(SceneObject& /*actor*/, const Ref<Texture>& /*mark*/) {}
};

struct ZoClanArmbandAppearance {
    static void Apply(SceneObject& /*actor*/, std::uint16_t /*clan*/, std::uint8_t /*grade*/,
                      std::uint8_t /*race*/, std::uint8_t /*flag*/, std::uint8_t /*ranking*/) {}
};

struct ZoPathosAppearance {
    static void Apply(SceneObject& /*actor*/, std::uint32_t /*leftItem*/, std::uint32_t /*rightItem*/) {}
};

struct ZoCosmeticAppearance {
    static bool TryPrepare(std::uint32_t /*fairyItem*/, std::uint32_t /*tattooItem*/) { return true; }
    static void Apply(SceneObject& /*actor*/, std::uint32_t /*fairyItem*/, std::uint32_t /*tattooItem*/) {}
};

struct ZoWingAppearance final : Component {
    static void Apply(SceneObject& /*actor*/, std::uint32_t /*item*/) {}
    /// Its wearer rests in the air.
    bool SupportsHoverRest = false;
};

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
