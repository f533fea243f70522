#pragma once

#include <cstdint>
#include <functional>

#include "engine/draw/sprite.h"

namespace ZoMobile {

/// Pictures of items. Who knows the items says how to find them.
class ZoItemIcons {
public:
    /// None for item 0, and when there is no picture.
    static Ref<Sprite> Get(std::uint32_t itemId) { return itemId && source ? source(itemId) : nullptr; }
    static void SetSource(std::function<Ref<Sprite>(std::uint32_t)> icons) { source = std::move(icons); }

private:
    static inline std::function<Ref<Sprite>(std::uint32_t)> source;
};

}  // namespace ZoMobile
