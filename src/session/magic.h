#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Attacks, skills and the buffs on the own character.
class MagicFamily {
public:
    explicit MagicFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
