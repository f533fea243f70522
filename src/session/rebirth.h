#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Stat reset and level rebirth.
class RebirthFamily {
public:
    explicit RebirthFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
