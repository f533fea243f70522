#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// A hunt that may be done once, again and again, or again after some hours.
struct ZoDailyQuest {
    enum Types : std::uint8_t { Repeatable, Timed, Once };
    enum Statuses : std::uint8_t { Waiting, Finished, Open };

    std::uint8_t Id = 0, Type = Repeatable;
    std::uint8_t KillType = 0;  ///< 0 alone, 1 in a party, 2 either
    std::uint8_t Zone = 0, MinLevel = 0, MaxLevel = 0, Premium = 0, Status = Open;
    std::uint32_t ReplayHours = 0;
    std::string Name;
    std::array<std::uint16_t, 4> Mobs{}, Targets{};
    std::array<std::uint32_t, 4> Rewards{}, Amounts{}, Counts{};
    double Deadline = 0;  ///< of the waiting

    int Remaining() const;
    /// Some zones stand for their whole group, and 0 for all.
    bool InZone(std::uint8_t zone) const;
};

struct DailyRankList {
    std::uint8_t Type = 0;
    std::uint32_t MyRank = 0;
    std::int32_t Diff = 0;
    std::vector<std::string> Names;
};

/// The daily quests, whose kills are counted here as on the server, and the rankings of the day.
class DailyQuestsFamily {
public:
    explicit DailyQuestsFamily(SessionLink& link) : link_(link) {}

    const std::map<std::uint8_t, ZoDailyQuest>& DailyQuests() const { return quests_; }
    const std::map<std::uint8_t, DailyRankList>& DailyRanks() const { return ranks_; }
    bool RequestDailyRank(std::uint8_t type);

    void HandleDailyQuests(ZoByteBuffer& in);
    void HandleDailyRank(ZoByteBuffer& in);
    void ResetDailyQuests();

    Event<> OnDailyQuestsChanged;
    Event<const DailyRankList&> OnDailyRank;

private:
    void ReadDefinitions(ZoByteBuffer& in);
    void ReadProgress(ZoByteBuffer& in);
    void ReadKill(ZoByteBuffer& in);

    SessionLink& link_;
    std::map<std::uint8_t, ZoDailyQuest> quests_;
    std::map<std::uint8_t, DailyRankList> ranks_;
};

}  // namespace ZoMobile
