#pragma once

#include <cstdint>
#include <string>

#include "engine/scene/scene_object.h"

namespace ZoMobile {

/// The effect that an item has of its own: a shell around the blade, and tails.
class ZoFarholtWeaponFx final : public Component {
public:
    int HitId = 0;  ///< the skill effect that its blows show; 0 for the usual one

    static bool HasSourceRow(std::uint32_t item);
    /// The effect's object, below the plug, or null. `fallbackEffect` is for an item without a row.
    static SceneObject* TryAttach(SceneObject& plug, const std::string& stem, std::uint32_t item,
                                  int fallbackEffect = 0);
};

}  // namespace ZoMobile
