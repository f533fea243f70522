/*
 * Asks the server for upgrades in a row and turns its answers into events. Both requests send the
 * same code and differ in the List or OneItem byte behind it; HandleAutoUpgradeVarlock uses that
 * byte to tell a list from a single result.
 */
#include "session/items/auto_drop.h"

namespace ZoMobile {

constexpr std::uint8_t VarlockAutoUpgrade = 0xF1, List = 1, OneItem = 2;

static std::uint32_t ValueOf(ByteSpan payload) {
    return payload.size() >= 6 ? ReadAt<std::uint32_t>(payload, 2) : 0;
}

bool AutoDropFamily::RequestAutoUpgradeList(std::uint8_t scroll, bool fast, std::uint8_t support) {
    return link_.MayPlay() && link_.Send(Varlock, VarlockAutoUpgrade, List, scroll, fast, support);
}

bool AutoDropFamily::RequestAutoUpgradeItem(std::uint8_t scroll, std::uint32_t itemId,
                                            std::uint8_t bagPosition) {
    return link_.MayPlay() && link_.Send(Varlock, VarlockAutoUpgrade, OneItem, scroll, itemId, bagPosition);
}

void AutoDropFamily::HandleAutoDropVarlock(ByteSpan payload) {
    constexpr std::uint8_t UpgradeTool = 23;
    // Set before the event is raised, so that listeners already see the new state of the tool.
    if (payload[1] == UpgradeTool) autoUpgradeEquipped_ = ValueOf(payload) != 0;
    OnAutoDrop(payload[1], ValueOf(payload));
}

void AutoDropFamily::HandleAutoUpgradeVarlock(ByteSpan payload) {
    constexpr std::size_t Head = 5, RowSize = 10;
    if (payload[1] != List) return OnAutoUpgradeResult(payload[1], ValueOf(payload));
    if (payload.size() < Head) return;
    std::vector<AutoUpgradeItem> items;
    std::size_t at = Head;
    // A row that does not fit whole is left out: 25 bytes with a count of 3 give the rows at 5 and
    // 15, then 25 + 10 exceeds the size.
    for (int count = ReadAt<std::uint16_t>(payload, 3); count > 0 && at + RowSize <= payload.size();
         --count, at += RowSize)
        if (const auto id = ReadAt<std::uint32_t>(payload, at)) items.push_back({id, payload[at + 4]});
    OnAutoUpgradeList(payload[2], items);
}

}  // namespace ZoMobile
