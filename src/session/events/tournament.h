#pragma once

#include <string>

#include "base/event.h"
#include "net/byte_buffer.h"

namespace ZoMobile {

/// Somebody was killed with a weapon of +8 or more.
struct WeaponKillNotice {
    std::uint16_t KillerId = 0, VictimId = 0;
    std::string Killer{}, Victim{};
    std::uint32_t WeaponId = 0;
    std::uint8_t KillerNation = 0, VictimNation = 0;
    int Upgrade = 0;
};

/// Scores of a clans' tournament, and kills with great weapons. Nothing of them is kept.
class TournamentFamily {
public:
    void HandleBattleEvent(ByteSpan payload);
    /// Reads the tail of a death notice, whose own fields the caller has put into `notice`. True when the
    /// kill was told here; else it is due as a line of the chat.
    bool TryHandleWeaponDeathNotice(ZoByteBuffer& in, WeaponKillNotice notice);

    Event<const WeaponKillNotice&> OnWeaponKillNotice;
    /// Red's and blue's points, seconds left, and who holds the monument: 0 nobody, 1 the first side.
    Event<std::uint16_t, std::uint16_t, std::uint32_t, std::uint8_t> OnTournamentScore;
    Event<> OnTournamentScoreClosed;
    /// The kind of victory.
    Event<std::uint8_t> OnTournamentVictory;
};

}  // namespace ZoMobile
