#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Stat and skill points, revival and the way home.
class PointsFamily {
public:
    explicit PointsFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
