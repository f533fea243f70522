#pragma once

#include <string>

namespace ZoMobile {

/// The war zone exists twice: as one whole scene, and as a light one whose ground and props arrive in chunks.
class WarZoneScenes {
public:
    static constexpr const char* StreamedSceneName = "World_Grestan_Zone71_Streamed";
    static constexpr const char* OriginalSceneName = "World_Grestan_Zone71";

    /// The one to load. Phones never load the whole scene.
    static std::string ResolveSceneName();
};

}  // namespace ZoMobile
