#pragma once

#include "session/session_link.h"

namespace ZoMobile {

/// Quests and what NPCs say.
class QuestsFamily {
public:
    explicit QuestsFamily(SessionLink& link) : link_(link) {}

private:
    [[maybe_unused]] SessionLink& link_;
};

}  // namespace ZoMobile
