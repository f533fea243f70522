#pragma once

#include "base/event.h"
#include "session/owed_answers.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Stat and skill points, revival and the way home.
class PointsFamily {
public:
    explicit PointsFamily(SessionLink& link) : link_(link) {}

    /// 1 strength, 2 stamina, 3 dexterity, 4 intelligence, 5 magic attack.
    bool RequestStatPoint(std::uint8_t statType);
    /// A skill category, 5 to 8. The point is shown as spent at once; a refusal gives it back.
    bool RequestSkillPoint(std::uint8_t category);
    bool RequestSkillReset();
    /// Revival of the dead.
    bool RequestRegene();
    bool RequestHome();
    /// Raises of a category, or of all, that are on their way: the server does not count them in what it
    /// tells meanwhile.
    int SkillRaises(std::uint8_t category = 0) const;
    void ForgetRequests() {
        statPoints_.Clear();
        skillRaises_.Clear();
    }

    void HandleStatPoint(ByteSpan payload);
    void HandleSkillPoint(ByteSpan payload);
    void HandleSkillReset(ByteSpan payload);
    void HandleRegene(ByteSpan payload);
    void HandleHomeWarp(ByteSpan payload);

    /// 1 when done, and the coins left.
    Event<std::uint8_t, std::uint32_t> OnSkillResetResult;

private:
    SessionLink& link_;
    OwedAnswers<std::uint8_t> statPoints_, skillRaises_;
};

}  // namespace ZoMobile
