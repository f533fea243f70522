#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// The party and offers between players.
class PartyFamily {
public:
    explicit PartyFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
