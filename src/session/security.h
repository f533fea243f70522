#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Account security and the support report.
class SecurityFamily {
public:
    explicit SecurityFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
