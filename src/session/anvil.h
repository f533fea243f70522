/*
 * Keeps the session link it is given by reference, so the link must outlive it.
 */
#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Item upgrades.
class AnvilFamily {
public:
    explicit AnvilFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
