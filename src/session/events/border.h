#pragma once

#include <string>

#include "base/event.h"
#include "session/events/event_basics.h"

namespace ZoMobile {

/// How an event of nation against nation stands. Times are those of Clock::RealSeconds; 0 is none.
struct BorderDefenceState {
    bool RegistrationOpen = false, Joined = false, UpgradeBonus = false, HasCounts = false;
    bool SupportsMobileRegistration = false;
    std::uint16_t DorvakCount = 0, AurenthCount = 0;
    std::uint8_t PendingRequest = 0;  ///< 8 a join, 9 a cancel
    std::string Message;
    double RegistrationUntil = 0, RequestUntil = 0;

    bool InArena = false, HasScore = false, AltarAlive = false, Finishing = false;
    std::uint32_t DorvakScore = 0, AurenthScore = 0;
    std::string Carrier;  ///< of the flag
    std::uint8_t CarrierNation = 0, WinnerNation = 0;
    double MatchUntil = 0, AltarUntil = 0;

    static int Remaining(double deadline) { return SecondsLeft(deadline); }
};

/// The two events that a player registers for: the border defence war and the bridges of Tolvenn.
class BorderFamily {
public:
    static constexpr std::uint8_t BorderZone = 84, TolvennZone = 87;

    explicit BorderFamily(SessionLink& link) : link_(link) {}

    const BorderDefenceState& BorderDefence() const { return border_; }
    const BorderDefenceState& Tolvenn() const { return tolvenn_; }

    /// A refusal leaves its reason in the record's message.
    bool RequestBorderRegistration(bool join);
    bool RequestTolvennRegistration(bool join);

    void HandleBorderEvent(ZoByteBuffer& in);
    /// Takes the zone's timer in the arena only.
    bool HandleBorderTimer(ZoByteBuffer& in);
    void HandleTolvennCounts(ZoByteBuffer& in);

    void TickBorderDefence();
    void BorderZoneChanged(std::uint16_t zone);
    void ResetBorderDefence();

    Event<> OnBorderDefenceChanged, OnTolvennChanged;

private:
    using State = BorderDefenceState;
    std::uint8_t Zone() const;
    void Changed(const State& state);
    bool MayAsk(const State& state, std::uint8_t ownZone, bool join) const;
    bool Asked(State& state, bool join);
    /// As the record's message and as a notice; false.
    bool Tell(State& state, std::string text);
    void ReadEventTimer(ZoByteBuffer& in);
    void TolvennTempleEvent(int event, int seconds);
    void ReadReply(std::uint8_t sub, ZoByteBuffer& in);
    void ReadArena(std::uint8_t sub, ZoByteBuffer& in);
    void ReadResult(ZoByteBuffer& in);

    SessionLink& link_;
    State border_, tolvenn_;
};

}  // namespace ZoMobile
