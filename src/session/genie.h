#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// The automatic hunting that the server grants.
class GenieFamily {
public:
    explicit GenieFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
