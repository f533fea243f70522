#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "base/event.h"
#include "session/events/event_basics.h"
#include "session/items/loot.h"
#include "session/owed_answers.h"

namespace ZoMobile {

struct ZoCollectionRaceTarget {
    std::uint16_t Prototype = 0;  ///< 0 none, 1 the enemy's players
    std::uint16_t Required = 0, Count = 0;
};

struct ZoCollectionRaceReward {
    std::uint32_t ItemId = 0, Count = 0;
    std::uint8_t Rate = 0;           ///< in percent
    std::uint8_t RandomSession = 0;  ///< the pool that a random one is drawn from
    bool IsRandom() const { return ItemId == 900004000; }
};

struct ZoCollectionRaceState {
    bool Active = false, ServerHidden = false, UserHidden = false, Minimized = false;
    std::string Name;
    std::uint8_t Zone = 0, Nation = 0;
    std::uint16_t CompletedPlayers = 0, PlayerLimit = 0;
    double Deadline = 0;
    std::array<ZoCollectionRaceTarget, 3> Targets{};
    std::array<ZoCollectionRaceReward, 10> Rewards{};

    int Remaining() const { return SecondsLeft(Deadline); }
};

/// A race to kill so many monsters before the time, or the places for winners, have run out.
class CollectionRaceFamily {
public:
    explicit CollectionRaceFamily(SessionLink& link) : link_(link) {}

    const ZoCollectionRaceState& State() const { return race_; }
    /// A race runs that is to be shown, and the server can be asked about it.
    bool IsShown() const;
    /// The item to show for a reward: random ones go through their pool, frame by frame.
    std::uint32_t CollectionRewardDisplayItem(int slot, int frame) const;
    void SetCollectionRaceWindow(bool hidden, bool minimized);
    /// What a random reward can be: told at once where its pool is known.
    bool RequestCollectionRewardPreview(int slot);

    void HandleCollectionRace(ZoByteBuffer& in);
    void HandleCollectionRandomPools(ZoByteBuffer& in);
    void HandleCollectionRewardPreview(const std::vector<TargetDropEntry>& items);

    void TickCollectionRace();
    void ResetCollectionRace();
    /// Their answers went with the connection.
    void ForgetPreviews() { previews_.Clear(); }

    Event<> OnCollectionRaceChanged;
    Event<const std::vector<TargetDropEntry>&> OnCollectionRaceRewardPreview;

private:
    void Read(ZoByteBuffer& in);
    void Replace(ZoCollectionRaceState race);
    const ZoCollectionRaceReward* Reward(int slot) const;

    SessionLink& link_;
    ZoCollectionRaceState race_;
    std::map<std::uint8_t, std::vector<std::uint32_t>> pools_;  ///< none is empty
    OwedAnswers<int> previews_;                                 ///< the rewards that were asked about
    double previewUntil_ = 0;                                   ///< 0 while none is awaited
};

}  // namespace ZoMobile
