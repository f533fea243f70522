#pragma once

#include <vector>

#include "engine/draw/texture.h"

namespace ZoMobile {

inline namespace Engine {
class Material;
}

/// The light behind a weapon in the kill feed, taken from the weapon's own effect.
class ZoKillFeedFx {
public:
    struct Glow {
        std::vector<Ref<Texture>> frames{};  ///< none for a weapon that does not glow
        float fps = 0;
    };
    static Glow TryGet(std::uint32_t itemId);
    /// Adds its picture to what lies behind.
    static Ref<Material> MakeMaterial();
};

}  // namespace ZoMobile
