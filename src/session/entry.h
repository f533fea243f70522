#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Entering a game server: character list, creation, selection and the two-step game start.
class EntryFamily {
public:
    explicit EntryFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
