#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Mining, fishing and training.
class LabourFamily {
public:
    explicit LabourFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
