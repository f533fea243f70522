/*
 * Keeps the list of daily quests in step with the server and counts kills locally between its
 * updates. Definitions fill quests_, progress and kill messages then change the entries found
 * there by id, and a clear empties it. Since messages about unknown ids change no quest,
 * definitions have to come first. Rankings are separate: each is asked for by type and replaces
 * the stored list of that type.
 */
#include "session/quests/daily_quests.h"

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "session/events/event_basics.h"

namespace ZoMobile {

namespace {
enum Mode : std::uint8_t { Definitions, Progress, Kill, Clear };
constexpr int MostQuests = 512;
constexpr std::uint8_t RankList = 1;
}  // namespace

int ZoDailyQuest::Remaining() const { return SecondsLeft(Deadline); }

// The groups work one way: a quest with Zone 1 also holds in zones 5 and 6, but one with Zone 5
// holds in 5 alone.
bool ZoDailyQuest::InZone(std::uint8_t zone) const {
    struct Group {
        std::uint8_t zone, first, last;
    };
    constexpr Group Groups[] = {{21, 21, 25}, {1, 5, 6}, {2, 7, 8}, {11, 13, 14}, {12, 15, 16}};
    return Zone == 0 || Zone == zone || std::ranges::any_of(Groups, [&](const Group& group) {
               return group.zone == Zone && zone >= group.first && zone <= group.last;
           });
}

void DailyQuestsFamily::HandleDailyQuests(ZoByteBuffer& in) {
    try {
        in.Skip(1);
        switch (in.ReadUInt8()) {
            case Definitions:
                return ReadDefinitions(in);
            case Progress:
                return ReadProgress(in);
            case Kill:
                return ReadKill(in);
            case Clear:
                return ResetDailyQuests();
        }
    } catch (const ShortRead& error) {
        Log::Warn("ZOMOBILE_DAILY_PACKET: {}", error.what());
    }
}

// Reads the whole list into a local vector first, so a message that is short, too long or out of
// range leaves quests_ as it was.
void DailyQuestsFamily::ReadDefinitions(ZoByteBuffer& in) {
    const int count = in.ReadUInt16();
    // Checked before the vector is made, so the count in the message cannot ask for more than 512
    // entries.
    if (count > MostQuests) throw DataError("Daily list count");
    std::vector<ZoDailyQuest> read(count);
    for (ZoDailyQuest& quest : read) {
        quest.Id = in.ReadUInt8();
        quest.Type = in.ReadUInt8();
        quest.KillType = in.ReadUInt8();
        for (std::size_t slot = 0; slot < quest.Mobs.size(); ++slot) {
            quest.Mobs[slot] = in.ReadUInt16();
            quest.Targets[slot] = in.ReadUInt16();
            quest.Rewards[slot] = in.ReadUInt32();
            quest.Amounts[slot] = in.ReadUInt32();
        }
        quest.Zone = in.ReadUInt8();
        quest.ReplayHours = in.ReadUInt32();
        quest.MinLevel = in.ReadUInt8();
        quest.MaxLevel = in.ReadUInt8();
        quest.Name = in.ReadZoText();
        quest.Premium = in.ReadUInt8();
        if (TextLength(quest.Name) > 255 || quest.Type > 2 || quest.KillType > 2)
            throw DataError("Daily entry");
    }
    if (in.Remaining() != 0) throw DataError("Daily trailing data");
    // A known id is overwritten whole: its status is Open and its counts are zero again until
    // progress arrives. Quests the message does not name stay.
    for (const ZoDailyQuest& quest : read) quests_[quest.Id] = quest;
    OnDailyQuestsChanged();
}

void DailyQuestsFamily::ReadProgress(ZoByteBuffer& in) {
    // One byte of id, one of status, four counts of two bytes and four bytes of seconds: 1 + 1 + 8
    // + 4 = 14.
    constexpr int EntrySize = 14;
    const int count = in.ReadUInt16();
    // The exact size lets the loop below read whole entries without checks of its own; three
    // quests must leave 42 bytes.
    if (count > MostQuests || in.Remaining() != count * EntrySize) throw DataError("Daily progress size");
    while (in.Remaining() > 0) {
        const auto known = quests_.find(in.ReadUInt8());
        if (known == quests_.end()) {
            // The id is already read, so 13 bytes lead to the next entry.
            in.Skip(EntrySize - 1);
            continue;
        }
        ZoDailyQuest& quest = known->second;
        quest.Status = in.ReadUInt8();
        for (auto& kills : quest.Counts) kills = in.ReadUInt16();
        // The server sends seconds from now. Kept as a point in time, the deadline runs down by
        // itself in Remaining().
        quest.Deadline = Clock::RealSeconds() + in.ReadUInt32();
    }
    OnDailyQuestsChanged();
}

// Applies one kill to one quest, going through the same states as a progress message would set:
// open, then waiting, finished or open again once all targets are met.
void DailyQuestsFamily::ReadKill(ZoByteBuffer& in) {
    if (in.Remaining() != 3) throw DataError("Daily kill size");
    const auto known = quests_.find(in.ReadUInt8());
    const std::uint16_t prototype = in.ReadUInt16();
    if (known == quests_.end()) return OnDailyQuestsChanged();
    ZoDailyQuest& quest = known->second;
    if (quest.Status == ZoDailyQuest::Finished) return;
    // A kill during the wait does not count. The first one after it opens the quest with empty
    // counts and is then counted itself below.
    if (quest.Status == ZoDailyQuest::Waiting) {
        if (quest.Remaining() > 0) return;
        quest.Status = ZoDailyQuest::Open;
        quest.Counts = {};
    }
    // Slots without a target are met from the start, as 0 >= 0. With targets {5, 0, 0, 0} and a
    // first count of 4, one matching kill gives 5 and the quest is done.
    bool done = true;
    for (std::size_t slot = 0; slot < quest.Mobs.size(); ++slot) {
        if (quest.Mobs[slot] == prototype)
            quest.Counts[slot] = std::min<std::uint32_t>(quest.Counts[slot] + 1, quest.Targets[slot]);
        done &= quest.Counts[slot] >= quest.Targets[slot];
    }
    if (done) {
        const bool timed = quest.Type == ZoDailyQuest::Timed, once = quest.Type == ZoDailyQuest::Once;
        quest.Status = once ? ZoDailyQuest::Finished : timed ? ZoDailyQuest::Waiting : ZoDailyQuest::Open;
        // A timed quest with 24 replay hours waits 86400 seconds from this kill.
        quest.Deadline = timed ? Clock::RealSeconds() + quest.ReplayHours * 3600.0 : 0;
        // A quest done once keeps its full counts, while the others start the next round from
        // zero.
        if (!once) quest.Counts = {};
    }
    OnDailyQuestsChanged();
}

void DailyQuestsFamily::ResetDailyQuests() {
    quests_.clear();
    OnDailyQuestsChanged();
}

bool DailyQuestsFamily::RequestDailyRank(std::uint8_t type) {
    return link_.MayPlay() && link_.Send(WizDailyrank, RankList, type);
}

void DailyQuestsFamily::HandleDailyRank(ZoByteBuffer& in) {
    constexpr std::uint8_t WithoutDifference = 5;
    // A ranking that is too short or of another kind is dropped without touching ranks_ or raising
    // the event.
    if (in.Size() <= 3 || in.ReadUInt8() != RankList) return;
    DailyRankList list;
    list.Type = in.ReadUInt8();
    if (in.Remaining() < 6) return;
    list.MyRank = in.ReadUInt32();
    // This one type has no difference in its message, so Diff stays 0 and the next bytes already
    // belong to the names.
    if (list.Type != WithoutDifference) {
        if (in.Remaining() < 6) return;
        list.Diff = in.ReadInt32();
    }
    in.SByte();
    // The length byte is compared with what remains, itself included: a name of 5 needs 6 bytes.
    // The first name that does not fit ends the list, and those before it are kept.
    for (int left = in.ReadUInt16(); left > 0 && in.Remaining() > 0 && in.PeekRemaining()[0] < in.Remaining();
         --left)
        list.Names.push_back(in.ReadZoString());
    OnDailyRank(ranks_[list.Type] = list);
}

}  // namespace ZoMobile
