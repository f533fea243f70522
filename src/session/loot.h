#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Boxes on the ground, what is taken from them, and what is left lying.
class LootFamily {
public:
    explicit LootFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
