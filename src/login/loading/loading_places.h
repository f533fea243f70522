#pragma once

#include <string>
#include <vector>

#include "base/object.h"

namespace ZoMobile {

inline namespace Engine {
class Texture;
}

/// What the loading screen says about the world that it covers.
struct LoadingPlace {
    int zone = 0;  ///< zones that share a world have one number
    std::string name, region;

    static LoadingPlace Of(const std::string& scene);
    /// One picture, or the frames of a moving one; none when there is no art at all.
    std::vector<Ref<Texture>> Art() const;
};

}  // namespace ZoMobile
