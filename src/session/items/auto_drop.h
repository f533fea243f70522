#pragma once

#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct AutoUpgradeItem {
    std::uint32_t ItemId = 0;
    std::uint8_t BagPos = 0;
    friend bool operator==(const AutoUpgradeItem&, const AutoUpgradeItem&) = default;
};

/// What the server does with items by itself: it reports what it has found, and upgrades many in a row.
class AutoDropFamily {
public:
    explicit AutoDropFamily(SessionLink& link) : link_(link) {}

    /// The character has the tool for upgrading in a row.
    bool AutoUpgradeEquipped() const { return autoUpgradeEquipped_; }
    void ForgetTool() { autoUpgradeEquipped_ = false; }

    /// Support is 0 for none, or one of the three items that better the chance.
    bool RequestAutoUpgradeList(std::uint8_t scroll, bool fast, std::uint8_t support);
    bool RequestAutoUpgradeItem(std::uint8_t scroll, std::uint32_t itemId, std::uint8_t bagPosition);

    void HandleAutoDropVarlock(ByteSpan payload);
    void HandleAutoUpgradeVarlock(ByteSpan payload);

    /// A code and its value.
    Event<std::uint8_t, std::uint32_t> OnAutoDrop, OnAutoUpgradeResult;
    /// The chance, and what can be upgraded.
    Event<std::uint8_t, const std::vector<AutoUpgradeItem>&> OnAutoUpgradeList;

private:
    SessionLink& link_;
    bool autoUpgradeEquipped_ = false;
};

}  // namespace ZoMobile
