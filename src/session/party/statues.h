#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/items/item_slot.h"
#include "session/session_link.h"

namespace ZoMobile {

struct HavelmereStatueEntry {
    std::uint8_t Nation = 0;  ///< 1 or 2
    std::uint8_t Rank = 0;    ///< 1 to 3 within the nation
    std::uint8_t Race = 0;
    std::uint16_t ClassId = 0;
    std::string Name;
    std::uint32_t Loyalty = 0;
    AppearanceItems Equipment{};
};

namespace HavelmereStatueProtocol {

constexpr std::uint8_t SubOpcode = 0x90, Ranking = 1;
/// Nothing unless all of it is a ranking: each place and each name once, and no byte too many.
std::optional<std::vector<HavelmereStatueEntry>> TryRead(ByteSpan payload);
bool IsDatabaseFailure(ByteSpan payload);

}  // namespace HavelmereStatueProtocol

/// The three best players of each nation, whose statues stand in the town.
class StatuesFamily {
public:
    explicit StatuesFamily(SessionLink& link) : link_(link) {}

    /// The last valid ranking.
    const std::vector<HavelmereStatueEntry>& HavelmereStatues() const { return entries_; }
    bool HasHavelmereStatueSnapshot() const { return hasSnapshot_; }

    /// Only in the town, and every ten seconds at most.
    bool RequestHavelmereStatues();
    void HandleHavelmereStatues(ByteSpan payload);
    void ResetHavelmereStatues();

    Event<> OnHavelmereStatuesChanged;
    Event<const std::string&> OnHavelmereStatuesError;

private:
    SessionLink& link_;
    std::vector<HavelmereStatueEntry> entries_;
    bool hasSnapshot_ = false;
    double nextRequest_ = 0;
};

}  // namespace ZoMobile
