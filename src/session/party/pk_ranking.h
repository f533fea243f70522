#pragma once

#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct PkRankEntry {
    std::string Name, Clan;
    std::uint8_t Nation = 0;
    std::uint16_t ClanId = 0, MarkVersion = 0;
    std::uint8_t SymbolId = 0;  ///< comes after the ranking, in a message of its own
    std::uint32_t Loyalty = 0;
    std::uint16_t Bonus = 0;
    std::int8_t Symbol = 0;
};

/// The best fighters of both nations, the own rank, and what ranks earn.
class PkRankingFamily {
public:
    explicit PkRankingFamily(SessionLink& link) : link_(link) {}

    struct Reward {
        std::uint32_t ItemId = 0;
        std::uint16_t Count = 0;
    };

    std::vector<PkRankEntry> PkRankDorvak, PkRankAurenth;
    std::vector<Reward> PkRankRewards;
    std::uint16_t PkMyRank = 0, PkMyBonus = 0;
    std::uint32_t PkMyLoyalty = 0;

    bool RequestPkRank();

    void HandlePkRank(ZoByteBuffer& in);
    void HandlePkRankVarlock(ZoByteBuffer& in);

    Event<> OnPkRank;

private:
    void ReadBlock(ZoByteBuffer& in);

    SessionLink& link_;
};

}  // namespace ZoMobile
