#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// The login server: version, cipher, login, an account still in game, the server list.
class AccountFamily {
public:
    explicit AccountFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
