#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Sitting, standing, emotes, effects in the world, and clicks on what stands there.
class StatesFamily {
public:
    explicit StatesFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
