#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Chat lines, private partners and notices.
class ChatFamily {
public:
    explicit ChatFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
