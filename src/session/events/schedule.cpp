/*
 * Keeps the server's timetable of events and its notes, and passes on reward details without
 * storing them. A timetable message also carries the server's time of day, from which
 * EventServerSeconds runs on with the local real-time clock. Notes arrive separately and are
 * merged by title, while a new timetable replaces the old one whole.
 */
#include "session/events/schedule.h"

#include <algorithm>

#include "base/clock.h"
#include "base/text.h"
#include "session/read_message.h"

namespace ZoMobile {

constexpr int MostEvents = 512;

int ScheduleFamily::EventServerSeconds() const {
    constexpr int Day = 86400;
    if (serverSeconds_ < 0) return -1;
    // Wraps at midnight: 86390 heard 25 seconds ago gives 86415, which becomes 15.
    return (serverSeconds_ + static_cast<int>(Clock::RealSeconds() - heardAt_)) % Day;
}

bool ScheduleFamily::RequestEventRewards(std::uint16_t localId) {
    constexpr std::uint8_t VarlockEventRewards = 0x92;
    return link_.MayPlay() && link_.Send(Varlock, VarlockEventRewards, localId);
}

void ScheduleFamily::HandleEventShowListVarlock(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_EVENTLIST", [&] {
        in.Skip(1);
        const std::uint32_t hour = in.ReadUInt32(), minute = in.ReadUInt32(), second = in.ReadUInt32();
        const int count = in.ReadUInt16();
        // A bad header drops the whole message and keeps the old timetable, whereas a bad entry
        // below is left out alone.
        if (hour > 23 || minute > 59 || second > 59 || count > MostEvents) return;
        std::vector<EventShowEntry> schedule;
        for (int i = 0; i < count; ++i) {
            std::string name = in.ReadZoText();
            // Both numbers are read before the entry is judged, so that a rejected one still uses
            // up its bytes and the next starts in the right place.
            const std::uint32_t h = in.ReadUInt32(), m = in.ReadUInt32();
            if (!name.empty() && h <= 23 && m <= 59) schedule.push_back({std::move(name), int(h), int(m)});
        }
        // Sorted by minute of the day, 9:30 being 570; a stable sort keeps the server's order
        // among events of the same minute.
        std::ranges::stable_sort(schedule, {},
                                 [](const EventShowEntry& entry) { return entry.Hour * 60 + entry.Minute; });
        schedule_ = std::move(schedule);
        serverSeconds_ = static_cast<int>(hour * 3600 + minute * 60 + second);
        heardAt_ = Clock::RealSeconds();
        OnEventShowListChanged();
    });
}

void ScheduleFamily::HandleNoticePacket(ZoByteBuffer& in) {
    constexpr std::uint8_t Notes = 4, Remove = 2;
    if (in.Size() < 2 || in.ReadUInt8() != Notes) return;
    ReadMessage("ZOMOBILE_NOTICE: paket okunamadı", [&] {
        const bool removes = in.ReadUInt8() == Remove;
        bool changed = false;
        while (in.Remaining() >= 4) {
            const std::string title = in.ReadZoText(), text = in.ReadZoText();
            if (IsBlank(title)) continue;
            // The title is the key of a note. An empty text removes it just as a Remove message
            // does, and removing an unknown title changes nothing.
            const auto known = std::ranges::find(notes_, title, &EventNote::Title);
            if (removes || text.empty()) {
                if (known == notes_.end()) continue;
                notes_.erase(known);
            } else if (known != notes_.end()) {
                known->Text = text;
            } else if (notes_.size() < MostEvents) {
                notes_.push_back({title, text});
            }
            changed = true;
        }
        if (changed) OnEventNotesChanged();
    });
}

void ScheduleFamily::HandleEventRewards(ZoByteBuffer& in) {
    ReadMessage("ZOMOBILE_EVENT_REWARDS", [&] {
        in.Skip(1);
        EventRewardInfo info;
        info.LocalId = in.ReadUInt16();
        for (int left = in.ReadUInt8(); left > 0; --left)
            info.Items.push_back({in.ReadUInt8() == 1, in.ReadUInt32(), in.ReadUInt32()});
        // Four totals for the winners come first, then four for the losers, each in the order of
        // EventRewardInfo::Total.
        for (auto& total : info.WinnerTotals) total = in.ReadUInt32();
        for (auto& total : info.LoserTotals) total = in.ReadUInt32();
        OnEventRewards(info);
    });
}

}  // namespace ZoMobile
