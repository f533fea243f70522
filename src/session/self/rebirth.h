#pragma once

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Resetting the own stats for coins, and the rebirth with newly chosen ones.
class RebirthFamily {
public:
    explicit RebirthFamily(SessionLink& link) : link_(link) {}

    /// The price of a stat reset, as the server told it last.
    std::uint32_t StatResetCoins = 0;

    bool CanSendRebirth() const;
    bool RequestStatReset();
    bool RequestLevelRebirthWindow();
    bool SendLevelRebirth(std::uint8_t strength, std::uint8_t stamina, std::uint8_t dexterity,
                          std::uint8_t intelligence, std::uint8_t magicPower);

    bool HandleRebirthVarlock(ZoByteBuffer& in);
    bool HandleRebirthClassChange(ZoByteBuffer& in);

    Event<> OnRebirthWindowRequested;
    /// 1 and the gold that is left, or the server's refusal and its value.
    Event<std::uint8_t, std::uint32_t> OnStatResetResult;
    Event<bool> OnLevelRebirthResult;

private:
    void HandleRebirth(bool success);
    void HandleStatReset(ZoByteBuffer& in);

    SessionLink& link_;
};

}  // namespace ZoMobile
