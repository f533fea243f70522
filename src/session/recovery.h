#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// What happens after the game connection was lost in the world.
class RecoveryFamily {
public:
    explicit RecoveryFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
