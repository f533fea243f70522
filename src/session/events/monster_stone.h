#pragma once

#include "base/event.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Times are those of Clock::RealSeconds; 0 is none.
struct MonsterStoneState {
    double MissionUntil = 0, ExitUntil = 0;
    bool Completed = false;
};

/// A run in the room that a monster stone opens. Only the next mission replaces its record.
class MonsterStoneFamily {
public:
    explicit MonsterStoneFamily(SessionLink& link) : link_(link) {}

    static constexpr bool IsMonsterStoneZone(int zone) { return zone >= 81 && zone <= 83; }
    static constexpr bool IsMonsterStone(std::uint32_t item) {
        return item == 300144036 || item == 300145037 || item == 300145039 || item == 300146038 ||
               item == 900144023;
    }

    const MonsterStoneState& State() const { return state_; }
    bool RequestMonsterStone(std::uint32_t itemId);

    /// Takes refusals, and completions while the character is in such a room.
    bool HandleMonsterStoneEvent(ZoByteBuffer& in);
    void HandleMonsterStoneTimer(ZoByteBuffer& in);

    Event<> OnMonsterStoneChanged;

private:
    SessionLink& link_;
    MonsterStoneState state_;
};

}  // namespace ZoMobile
