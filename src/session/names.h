#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Name changes and nation transfer.
class NamesFamily {
public:
    explicit NamesFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
