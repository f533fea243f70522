#pragma once

#include <cstdint>

#include "engine/draw/renderers/sprite.h"

namespace ZoMobile {

/// The marks that tell a character's rank by national points, for nameplates and windows.
class RankMarks {
public:
    struct Mark {
        Ref<Sprite> sprite;     ///< none without a rank
        bool animated = false;  ///< with Frame over it
    };
    /// Ranks are 1 to 200, others count as none. The better one is shown, and the total one on a tie.
    static Mark Resolve(std::uint8_t total, std::uint8_t monthly);
    static constexpr int Frames = 10;
    static Ref<Sprite> Frame(int index);
    /// The emblem of nation 1 or 2; none of any other.
    static Ref<Sprite> Nation(int nation);
    /// The wing over those who were reborn; with a glow from level 6 on.
    static Ref<Sprite> RebirthWing();
    static Ref<Sprite> RebirthGlow(int index);
    /// A drawn crown.
    static Ref<Sprite> PartyLeader();

    /// 0 the best to 5; for ranks from 1 to 200.
    static int Tier(int rank);
};

}  // namespace ZoMobile
