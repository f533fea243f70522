/*
 * Adds up, over about a second of walking, how far the character was asked to go and how far it
 * came, and writes one line at the end. The walker calls Note in each frame with a wish to walk,
 * and Reset drops a second that is only half filled.
 */
#include "control/walking/movement_diary.h"

#include "base/clock.h"
#include "base/log.h"
#include "base/text.h"
#include "base/vector_text.h"
#include "engine/physics/character_controller.h"
#include "engine/scene/space.h"

namespace ZoMobile {

static std::string ContactNames(unsigned contacts) {
    std::string names;
    for (auto [bit, name] :
         {std::pair(SideContact, "Sides"), {AboveContact, "Above"}, {BelowContact, "Below"}})
        if (contacts & bit) names += (names.empty() ? "" : ", ") + std::string(name);
    return names.empty() ? "None" : names;
}

void MovementDiary::NoteMode(bool backwards, std::uint32_t speedSkill) {
    if (runs_ == !backwards) return;
    runs_ = !backwards;
    Reset();
    Log::Info("ZOMOBILE_RUN_MODE: {} skill={}", runs_ ? "RUN" : "WALK", speedSkill);
}

void MovementDiary::Note(const Step& step) {
    if (until_ == 0) {
        until_ = Clock::Time() + 1;
        start_ = step.from;
        requested_ = applied_ = 0;
    }
    requested_ += step.requested;
    applied_ += PlanarDistance(step.from, step.to);
    if (Clock::Time() < until_) return;
    // Only until_ is cleared, so the sums can still be read below.
    Reset();
    const float net = glm::distance(start_, step.to);
    // The first full second is logged whatever it holds. Later ones need a shortfall: 4.5
    // requested with 2 applied is logged, and so is walking in a circle, where net stays under
    // half of applied.
    if (std::exchange(logged_, true) && applied_ >= requested_ / 2 && net >= applied_ / 2) return;
    Log::Info(
        "ZOMOBILE_MOVE_SAMPLE: input={} mode={} speed={} buff={} requested={} applied={} net={} joystick={} "
        "camera={} collision={} position={}",
        VectorText(step.input), step.backwards ? "WALK" : "RUN", Fixed(step.speed, 2), Fixed(step.buff, 2),
        Fixed(requested_, 2), Fixed(applied_, 2), Fixed(net, 2), TrueOrFalse(step.joystick),
        TrueOrFalse(step.camera), ContactNames(step.contacts), VectorText(step.to));
}

}  // namespace ZoMobile
