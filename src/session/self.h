#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// The own character as the server keeps it.
class SelfFamily {
public:
    explicit SelfFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
