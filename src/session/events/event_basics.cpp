/*
 * Small helpers shared by the event families, where a deadline is an absolute time of the
 * real-time clock and 0 stands for none.
 */
#include "session/events/event_basics.h"

#include <cmath>

#include "base/clock.h"
#include "base/log.h"
#include "base/numbers.h"
#include "session/entry/recovery.h"
#include "session/session.h"
#include "session/social/chat.h"

namespace ZoMobile {

int SecondsLeft(double deadline) {
    // Rounding in the sum can leave a 5 second deadline at 5.0000000001, which ceil would turn
    // into 6.
    constexpr double Noise = 1e-6;  // of the sum that made the deadline
    return deadline <= 0 ? 0 : std::max(0, RoundToInt(std::ceil(deadline - Clock::RealSeconds() - Noise)));
}

double DeadlineIn(double seconds) { return seconds > 0 ? Clock::RealSeconds() + seconds : 0; }

std::string VoskerClock(std::uint32_t seconds) { return fmt::format("{}:{:02}", seconds / 60, seconds % 60); }

void ShowEventNotice(const SessionLink& link, const std::string& text) {
    link.Session().Chat().Tell(text, 0xFFF2AB);
}

bool MayTakePart(const SessionLink& link) {
    return link.MayPlay() && !link.Session().Recovery().IsReconnecting();
}

}  // namespace ZoMobile
