#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// The inventory and every change of it.
class ItemsFamily {
public:
    explicit ItemsFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
