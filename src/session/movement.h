#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Tells the server where the own character walks and looks.
class MovementFamily {
public:
    explicit MovementFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
