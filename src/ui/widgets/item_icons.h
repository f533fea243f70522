#pragma once

#include <cstdint>

#include "engine/draw/renderers/sprite.h"

namespace ZoMobile {

inline namespace Engine {
class Label;
}

/// The number that ZoItemTooltipCatalog::CountLabel gives, as all slots show it: readable over any picture.
void StyleCount(Label& label, float scale);

/// Pictures of items: cells of the sheets in "UI/ItemIcons", found by what the item looks like.
class ZoItemIcons {
public:
    /// None for item 0, and when there is no picture.
    static Ref<Sprite> Get(std::uint32_t itemId);
    /// Three times as large, for large buttons.
    static Ref<Sprite> GetSharp(std::uint32_t itemId);

    /// Forgets all pictures; a new run of the client starts so.
    static void Reset();
};

}  // namespace ZoMobile
