#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// A bonus that the server grants by levels.
class BurningFamily {
public:
    static constexpr std::uint8_t HighestLevel = 3;

    explicit BurningFamily(SessionLink& link) : link_(link) {}

    std::uint8_t BurningLevel() const { return level_; }
    /// May be called each frame: it asks every two minutes.
    void RequestBurningInfo();
    /// Of a message that begins with the balances.
    void ReadBurning(ByteSpan payload);

private:
    SessionLink& link_;
    std::uint8_t level_ = 0;
    float nextRequest_ = 0;
};

}  // namespace ZoMobile
