#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// The own pet.
class PetFamily {
public:
    explicit PetFamily(SessionLink& link) : link_(link) {}

    /// Ends a move between bag and pet that waits for its answer; whether there was one.
    bool CompletePetMove(bool) { return false; }

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
