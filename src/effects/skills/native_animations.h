#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "engine/draw/models/clip.h"

namespace ZoMobile {

/// When things happen in the motions of each race, by the motion's id, from "UI/ZO/animation_2383"; and the
/// clips of those motions, for figures that have no rig of their own.
class ZoNative2383AnimationCatalog {
public:
    struct Entry {
        std::string Name;
        float StartFrame = 0, EndFrame = 0, Fps = 0;
        float StrikeFrame = 0;  ///< of the hit or the release
        float Blend = 0;        ///< seconds in which it fades in

        float Duration() const;  ///< in seconds
        float StrikeTime() const;
    };
    /// Null when the race has no such motion.
    static const Entry* TryGet(std::uint8_t race, int motion);

    struct ShotRelease {
        bool insideDraw = false;  ///< drawing the bow already ends with the shot
        float seconds = 0;        ///< from the start of the draw
    };
    /// Nothing when that cannot be told.
    static std::optional<ShotRelease> TryGetShotRelease(std::uint8_t race, int draw, int shot);

    /// The clip whose name fits the motion best, or none.
    static Ref<AnimationClip> Resolve(std::uint8_t race, int motion);

    /// Reads everything again at the next use; a new run of the client starts so.
    static void Reset();
};

}  // namespace ZoMobile
