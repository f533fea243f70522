#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// What items show beyond their models, such as flames and glow; the room of effects fills it in.
struct ItemLooks {
    /// A weapon's model was put on its plug.
    static inline void (*OnWeapon)(SceneObject& plug, SceneObject& model, const std::string& stem,
                                   std::uint32_t item) = nullptr;
    /// A piece of armour was put on, or stands for another item now.
    static inline void (*OnArmor)(SceneObject& piece, std::uint32_t item) = nullptr;
};

}  // namespace ZoMobile
