/*
 * Follows a run in a monster stone's room through two messages. The timer starts a fresh record
 * with the mission's deadline, and a completion marks that record and adds the time of the exit.
 * Using a stone only sends a request, whose refusal becomes a chat notice.
 */
#include "session/events/monster_stone.h"

#include "base/clock.h"
#include "session/events/event_basics.h"
#include "session/events/event_sub.h"
#include "session/self/zones.h"
#include "session/session.h"

namespace ZoMobile {

namespace {

constexpr std::uint8_t MissionTimer = 5;

const char* MonsterStoneError(std::uint8_t code) {
    switch (code) {
        case 5:
            return "Monster Stone: taş yok ya da zaten bir etkinlik odasındasın.";
        case 9:
            return "Monster Stone: canın en az yarısı dolu olmalı.";
        default:
            return "Monster Stone: şu an girilemez.";
    }
}

}  // namespace

bool MonsterStoneFamily::RequestMonsterStone(std::uint32_t itemId) {
    return link_.MayPlay(Allow::Suspended) && link_.Send(WizEvent, EventSub::UseStone, itemId);
}

bool MonsterStoneFamily::HandleMonsterStoneEvent(ZoByteBuffer& in) {
    constexpr int UsualExitSeconds = 20;
    if (in.Size() == 0) return false;
    const std::uint8_t sub = in.ReadUInt8();
    if (sub == EventSub::UseStone) {
        if (in.Size() == 2) ShowEventNotice(link_, MonsterStoneError(in.ReadUInt8()));
        return true;
    }
    // StoneFinished shares the value 10 with EventSub::Result, so the zone decides; false leaves
    // the message to other handlers.
    if (sub != EventSub::StoneFinished || !IsMonsterStoneZone(link_.Session().Zones().SelectedZone()))
        return false;
    state_.Completed = true;
    // A message too short to carry the exit time gets the usual 20 seconds.
    state_.ExitUntil = Clock::RealSeconds() + (in.Remaining() >= 4 ? in.View()[4] : UsualExitSeconds);
    OnMonsterStoneChanged();
    return true;
}

void MonsterStoneFamily::HandleMonsterStoneTimer(ZoByteBuffer& in) {
    if (in.Size() < 3 || in.ReadUInt8() != MissionTimer) return;
    // Assigning the whole record also clears Completed and ExitUntil of the previous run.
    state_ = {.MissionUntil = DeadlineIn(in.ReadUInt16())};
    OnMonsterStoneChanged();
}

}  // namespace ZoMobile
