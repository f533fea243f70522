#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Perks, the premium store and the balances.
class PremiumFamily {
public:
    explicit PremiumFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
