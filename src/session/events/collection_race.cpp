/*
 * Follows one race from the server's packets, and answers what its random rewards can be, from
 * known pools or by asking the server. Read builds or changes the race, and Replace swaps in a
 * whole new one and gives up an awaited preview. The pools arrive on their own and outlast a race.
 * TickCollectionRace ends a race or a preview whose time is up.
 */
#include "session/events/collection_race.h"

#include <algorithm>

#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "session/entry/heartbeat.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

enum Mode : std::uint8_t { NewRace, Snapshot, Kill, Counters, Close, Hide };

// Reads in packet order into a local race, so a packet that breaks off leaves the current one
// untouched. Only a snapshot has counts; a new race starts at 0.
ZoCollectionRaceState ReadRace(ZoByteBuffer& in, bool withCounts) {
    constexpr int LongestName = 1024;
    ZoCollectionRaceState race;
    for (auto& target : race.Targets)
        target = {in.ReadUInt16(), in.ReadUInt16(), withCounts ? in.ReadUInt16() : std::uint16_t{0}};
    for (auto& reward : race.Rewards)
        reward = {in.ReadUInt32(), in.ReadUInt32(), in.ReadUInt8(), in.ReadUInt8()};
    race.Deadline = DeadlineIn(in.ReadUInt32());
    race.Active = race.Deadline > 0;
    race.CompletedPlayers = in.ReadUInt16();
    race.PlayerLimit = in.ReadUInt16();
    race.Nation = in.ReadUInt8();
    race.Name = in.ReadZoText();
    race.Zone = in.ReadUInt8();
    // Bytes left over mean that the layout was not the expected one, so the whole race is refused.
    if (in.Remaining() != 0 || TextLength(race.Name) > LongestName || race.Nation > 2)
        throw DataError("Collection Race snapshot format");
    return race;
}

}  // namespace

// UserHidden is not considered: a race whose window the player has closed still counts as shown
// here.
bool CollectionRaceFamily::IsShown() const {
    return race_.Active && !race_.ServerHidden && race_.Remaining() > 0 && MayTakePart(link_);
}

const ZoCollectionRaceReward* CollectionRaceFamily::Reward(int slot) const {
    return slot >= 0 && slot < std::ssize(race_.Rewards) ? &race_.Rewards[slot] : nullptr;
}

std::uint32_t CollectionRaceFamily::CollectionRewardDisplayItem(int slot, int frame) const {
    const auto* reward = Reward(slot);
    if (!reward) return 0;
    const auto pool = pools_.find(reward->RandomSession);
    // Without a known pool, a random reward shows its own item number.
    if (!reward->IsRandom() || pool == pools_.end()) return reward->ItemId;
    // Pools are never empty, so the remainder is defined. With 3 items, frame 7 shows index 1;
    // negative frames show the first.
    return pool->second[std::max(0, frame) % pool->second.size()];
}

void CollectionRaceFamily::SetCollectionRaceWindow(bool hidden, bool minimized) {
    race_.UserHidden = hidden;
    race_.Minimized = minimized;
    OnCollectionRaceChanged();
}

bool CollectionRaceFamily::RequestCollectionRewardPreview(int slot) {
    constexpr std::uint8_t Drops = 0xAE, OfReward = 4;
    constexpr double ReplySeconds = 8;
    const auto* reward = Reward(slot);
    if (!reward || !IsShown() || !reward->IsRandom()) return false;
    if (const auto pool = pools_.find(reward->RandomSession); pool != pools_.end()) {
        std::vector<TargetDropEntry> items;
        // An item listed several times in the pool is shown once, at its first place.
        for (const std::uint32_t item : pool->second)
            if (std::ranges::count(items, item, &TargetDropEntry::ItemId) == 0) items.push_back({item, 0});
        OnCollectionRaceRewardPreview(items);
        return true;
    }
    // Only one preview is awaited at a time.
    if (Clock::RealSeconds() < previewUntil_) return false;
    previewUntil_ = DeadlineIn(ReplySeconds);
    // The answer brings items but no slot, so what was asked is noted here.
    previews_.Add(slot);
    return link_.Send(Varlock, Drops, OfReward, static_cast<std::uint8_t>(slot));
}

void CollectionRaceFamily::HandleCollectionRewardPreview(const std::vector<TargetDropEntry>& items) {
    // Comes before the early returns, so that an answer which is no longer wanted is still counted
    // off.
    previews_.Take(link_.Session().Heartbeat().AnsweredBefore());
    if (!race_.Active || race_.ServerHidden || Clock::RealSeconds() >= previewUntil_) return;
    if (previews_.Newest()) return;  // about one that was given up; the awaited one is still to come
    previewUntil_ = 0;
    OnCollectionRaceRewardPreview(items);
}

void CollectionRaceFamily::HandleCollectionRace(ZoByteBuffer& in) {
    try {
        Read(in);
    } catch (const ShortRead& error) {
        Log::Warn("ZOMOBILE_COLLECTION_PACKET: {}", error.what());
    }
}

void CollectionRaceFamily::Read(ZoByteBuffer& in) {
    in.Skip(1);
    const std::uint8_t mode = in.ReadUInt8();
    if (mode == NewRace || mode == Snapshot) {
        ZoCollectionRaceState race = ReadRace(in, mode == Snapshot);
        // A snapshot of a running race keeps the player's window choices; a new race starts with a
        // visible, full window.
        if (mode == Snapshot && race_.Active) {
            race.UserHidden = race_.UserHidden;
            race.Minimized = race_.Minimized;
        }
        Replace(std::move(race));
    } else if (mode == Kill) {
        // The prototype and three counts, 2 bytes each.
        if (in.Remaining() != 8) throw DataError("Collection Race kill size");
        if (!race_.Active) return;
        const std::uint16_t prototype = in.ReadUInt16();
        for (auto& target : race_.Targets)
            if (const std::uint16_t count = in.ReadUInt16(); target.Prototype == prototype)
                target.Count = std::min(count, target.Required);
        OnCollectionRaceChanged();
    } else if (mode == Counters) {
        if (in.Remaining() != 4) throw DataError("Collection Race counter size");
        if (!race_.Active) return;
        race_.CompletedPlayers = in.ReadUInt16();
        race_.PlayerLimit = in.ReadUInt16();
        OnCollectionRaceChanged();
    } else if (mode == Close || mode == Hide) {
        if (in.Remaining() != 0) throw DataError("Collection Race close size");
        race_.ServerHidden = true;
        // Hide keeps the race, merely marked, until a later snapshot shows it again; Close leaves
        // an empty one.
        Replace(mode == Hide ? race_ : ZoCollectionRaceState{});
    }
}

void CollectionRaceFamily::HandleCollectionRandomPools(ZoByteBuffer& in) {
    if (in.Size() < 4) return;
    in.Skip(2);
    // An entry is 1 byte of pool and 4 of item, so 3 entries need exactly 15 bytes. On a mismatch
    // the old pools stay.
    if (const int count = in.ReadUInt16(); in.Remaining() != count * 5) return;
    pools_.clear();
    while (in.Remaining() > 0) {
        const std::uint8_t pool = in.ReadUInt8();
        // A pool comes into being only together with an item, which keeps all of them non-empty.
        if (const std::uint32_t item = in.ReadUInt32(); pool != 0 && item != 0) pools_[pool].push_back(item);
    }
    OnCollectionRaceChanged();
}

void CollectionRaceFamily::Replace(ZoCollectionRaceState race) {
    race_ = std::move(race);
    // previews_ is kept, as the answer may still come; with the deadline at 0 it is then ignored.
    previewUntil_ = 0;
    OnCollectionRaceChanged();
}

void CollectionRaceFamily::TickCollectionRace() {
    // Replace also clears the preview deadline, so a race that ends brings no notice about a
    // missing answer.
    if (race_.Active && race_.Remaining() == 0) Replace({});
    if (previewUntil_ > 0 && Clock::RealSeconds() >= previewUntil_) {
        previewUntil_ = 0;
        ShowEventNotice(link_, "Collection Race ödül listesi için sunucudan yanıt alınamadı.");
    }
}

void CollectionRaceFamily::ResetCollectionRace() {
    pools_.clear();
    ForgetPreviews();
    // Last, so that listeners to the change find the pools and previews already gone.
    Replace({});
}

}  // namespace ZoMobile
