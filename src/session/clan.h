#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// The clan: roster, marks and donations.
class ClanFamily {
public:
    explicit ClanFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
