#pragma once

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Sorting the bag, and the server's questions about renewing or emptying it.
class MaintenanceFamily {
public:
    explicit MaintenanceFamily(SessionLink& link) : link_(link) {}

    enum Prompt : std::uint8_t { WhatToDo = 5, LastWarning = 6 };
    enum Answer : std::uint8_t { DeleteAll = 5, Renew = 7, ReallyDelete = 8, KeepAll = 9 };

    bool RequestInventoryArrange();
    void AnswerInventoryMaintenance(std::uint8_t answer);

    void HandleInventoryMaintenanceVarlock(ByteSpan payload) { OnInventoryMaintenancePrompt(payload[1]); }

    Event<std::uint8_t> OnInventoryMaintenancePrompt;

private:
    SessionLink& link_;
};

}  // namespace ZoMobile
