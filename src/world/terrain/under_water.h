#pragma once

namespace ZoMobile {

/// Who looks from below the surface of a map's water sees a few metres, and the colour of the deep beyond.
struct UnderWater {
    static void Bootstrap();
};

}  // namespace ZoMobile
