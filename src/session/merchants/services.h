#pragma once

#include "base/event.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

/// What traders, smiths and innkeepers offer when they are spoken to, and repairs. What a repair costs is the
/// server's affair: it takes the coins, or refuses.
class ServicesFamily {
public:
    explicit ServicesFamily(SessionLink& link) : link_(link) {}

    /// Whether anybody listens to the warehouse's OnInnMenu.
    bool ShowInnMenu();
    /// The shop of the last menu.
    void OpenPendingMerchant();
    /// The shop that the record of the NPC last spoken to names.
    bool OpenClickedNpcMerchant();
    void OpenWarehouseFromMenu();

    static constexpr std::uint8_t Worn = 1;
    bool RequestItemRepair(std::uint8_t positionKind, std::uint8_t slot, std::uint32_t itemId);
    /// How many were asked for. They look whole at once, and worn again if the server refuses.
    int RepairAllEquipped();
    void ForgetRepairs() { repairs_.Clear(); }

    /// Neither takes the packet where nobody shows a menu.
    bool HandleTradeNpc(ByteSpan payload) { return ShowNpcTradeMenu(payload, false); }
    bool HandleRepairNpc(ByteSpan payload) { return ShowNpcTradeMenu(payload, true); }
    void HandleItemRepairResult(ByteSpan payload);

    /// The NPC, and whether it is a smith.
    Event<std::uint16_t, bool> OnNpcTradeMenu;
    Event<bool> OnItemRepairResult;

private:
    struct Repair {
        int slot = -1;  ///< none where nothing was changed ahead of the answer
        std::uint32_t itemId = 0;
        std::int16_t before = 0, after = 0;
    };

    bool ShowNpcTradeMenu(ByteSpan payload, bool repair);
    bool SendRepair(std::uint8_t positionKind, std::uint8_t slot, std::uint32_t itemId, Repair repair);

    SessionLink& link_;
    std::int32_t group_ = 0;
    std::uint16_t npcId_ = 0;
    OwedAnswers<Repair> repairs_;
};

}  // namespace ZoMobile
