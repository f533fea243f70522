#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// The automatic hunting that the server grants.
class GenieFamily {
public:
    explicit GenieFamily(SessionLink& link) : link_(link) {}

    /// The own character hunts by itself.
    bool GenieActive() const { return genieActive_; }

private:
    [[maybe_unused]] SessionLink& link_;
    bool genieActive_ = false;
};

}  // namespace ZoMobile
