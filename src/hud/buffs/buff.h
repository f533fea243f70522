#pragma once

#include <cmath>

#include "base/clock.h"
#include "base/numbers.h"
#include "engine/canvas/elements.h"

namespace ZoMobile {

/// What works on the own character for a while, and its card. Times are on the game clock.
struct Buff {
    std::uint32_t skillId = 0;
    int buffType = 0;
    bool transform = false;
    bool untimed = false;  ///< neither the table nor the server says how long it lasts
    bool extended = false;
    float startedAt = 0, endsAt = 0, cancelPendingUntil = 0;

    Ref<UiGroup> card{};
    Ref<Image> icon{};
    Ref<Label> time{};

    float Remaining() const { return endsAt - Clock::Time(); }
    int SecondsLeft() const { return std::max(RoundToInt(std::ceil(Remaining())), 0); }
};

}  // namespace ZoMobile
