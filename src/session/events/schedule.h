#pragma once

#include <array>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

struct EventShowEntry {
    std::string Name;
    int Hour = 0, Minute = 0;
};

struct EventNote {
    std::string Title, Text;
};

/// What an event gives to those who take part.
struct EventRewardInfo {
    struct Entry {
        bool Winner = false;
        std::uint32_t ItemId = 0, Count = 0;
    };
    enum Total { Experience, NationalPoints, Cash, Gold };
    std::uint16_t LocalId = 0;
    std::vector<Entry> Items;
    std::array<std::uint32_t, 4> WinnerTotals{}, LoserTotals{};
};

/// When the server's events begin, what it notes about them, and their rewards. Nothing of it is ever reset.
class ScheduleFamily {
public:
    explicit ScheduleFamily(SessionLink& link) : link_(link) {}

    /// By the time of day.
    const std::vector<EventShowEntry>& EventShowList() const { return schedule_; }
    /// The second of the server's day; -1 before the first schedule.
    int EventServerSeconds() const;
    const std::vector<EventNote>& EventNotes() const { return notes_; }

    bool RequestEventRewards(std::uint16_t localId);

    void HandleEventShowListVarlock(ZoByteBuffer& in);
    void HandleNoticePacket(ZoByteBuffer& in);
    void HandleEventRewards(ZoByteBuffer& in);

    Event<> OnEventShowListChanged, OnEventNotesChanged;
    Event<const EventRewardInfo&> OnEventRewards;

private:
    SessionLink& link_;
    std::vector<EventShowEntry> schedule_;
    std::vector<EventNote> notes_;
    int serverSeconds_ = -1;
    double heardAt_ = 0;
};

}  // namespace ZoMobile
