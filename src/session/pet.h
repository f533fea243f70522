#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// The own pet.
class PetFamily {
public:
    explicit PetFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
