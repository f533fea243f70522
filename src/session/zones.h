#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Zone changes, gates and warps.
class ZonesFamily {
public:
    explicit ZonesFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
