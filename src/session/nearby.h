#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// The players and NPCs in view.
class NearbyFamily {
public:
    explicit NearbyFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
