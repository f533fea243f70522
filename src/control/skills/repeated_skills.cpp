/*
 * Casts a chosen skill again and again until it is stopped. Tick goes through the kinds, stops one
 * whose class no longer fits, and passes the skill to SkillCasting as an automated wish, or for
 * Minor sends the request itself. Each kind's number is its index in states_, which tells whether
 * it runs and when it may try next.
 */
#include "control/skills/repeated_skills.h"

#include "actors/network_target.h"
#include "base/clock.h"
#include "control/skills/skill_casting.h"
#include "control/skills/skill_range.h"
#include "control/skills/skill_supplies.h"
#include "control/targets/target_selector.h"
#include "session/self/magic.h"
#include "session/self/self.h"
#include "session/session.h"
#include "ui/taskbar.h"

namespace ZoMobile {

namespace {

namespace Rules = ZoCombatSkillRules;
using Kind = RepeatedSkills::Kind;

// The pause between attempts. For all but Minor, MayCast decides whether an attempt becomes a
// cast.
constexpr float RepeatSeconds = 0.1f;

Rules::ClassLine LineFor(Kind kind) {
    switch (kind) {
        case Kind::Minor:
            return Rules::ClassLine::Rogue;
        case Kind::Sorvel:
            return Rules::ClassLine::Priest;
        case Kind::CryEcho:
            return Rules::ClassLine::Warrior;
        default:
            return Rules::ClassLine::None;
    }
}

}  // namespace

// Minor takes the highest id among the unlocked, the other kinds the first match. The pointer
// leads into the skill list of casting_, so do not keep it beyond a change of that list.
const ZoSkillCatalog::Skill* RepeatedSkills::SkillOf(Kind kind) const {
    const ZoSkillCatalog::Skill* best = nullptr;
    for (const auto& skill : casting_.Skills())
        if (skill.Unlocked && kind != Kind::None && Rules::RepeatedAs(skill.Id) == kind &&
            (!best || (kind == Kind::Minor && skill.Id > best->Id)))
            best = &skill;
    return best;
}

/// Whether the character is there and of the right class.
bool RepeatedSkills::Fits(Kind kind) const {
    const auto& session = casting_.Session();
    return session && session->Self().HasSelfInfo() &&
           Rules::LineOf(session->Self().SelfInfo().ClassId) == LineFor(kind);
}

void RepeatedSkills::Toggle(Kind kind) {
    // Stopping comes before the checks, so it works even when the skill could no longer be
    // started.
    if (Runs(kind)) return Stop(kind);
    if (!Fits(kind) || !SkillOf(kind))
        return ZoTaskbar::Report(kind == Kind::Minor    ? "Minör kullanılamıyor."
                                 : kind == Kind::Sorvel ? "Sorvel kullanılamıyor."
                                                        : "Cry Echo kullanılamıyor.");
    // next starts at 0, so the coming Tick tries at once.
    states_[std::size_t(kind)] = {.runs = true};
    OnChanged();
}

void RepeatedSkills::Stop(Kind kind) {
    if (!Runs(kind)) return;
    states_[std::size_t(kind)] = {};
    OnChanged();
}

void RepeatedSkills::StopAll() {
    for (Kind kind : {Kind::Minor, Kind::Sorvel, Kind::CryEcho}) Stop(kind);
}

void RepeatedSkills::NoteUse(std::uint32_t skillId) {
    // Only Sorvel gives way to another skill; Minor and Cry Echo run on.
    if (Rules::RepeatedAs(skillId) != Kind::Sorvel) Stop(Kind::Sorvel);
}

void RepeatedSkills::Tick() {
    for (Kind kind : {Kind::Minor, Kind::Sorvel, Kind::CryEcho}) {
        State& state = states_[std::size_t(kind)];
        if (!state.runs || Clock::Time() < state.next) continue;
        // Also guarantees the session and self info that the lines below use without asking.
        if (!Fits(kind)) {
            Stop(kind);
            continue;
        }
        const auto& session = casting_.Session();
        // A dead character only pauses the repeating; it goes on after revival.
        if (session->Stage() != SessionStage::InWorld || session->Self().SelfInfo().HP < 1) continue;
        if (kind == Kind::Minor) {
            TickMinor(state);
            continue;
        }
        state.next = Clock::Time() + RepeatSeconds;
        const auto* skill = SkillOf(kind);
        // Asked beforehand because Use reports refusals such as a running cooldown to the user,
        // here up to ten times a second.
        if (skill && MayCast(*skill)) casting_.Use({.skill = *skill, .automated = true});
    }
}

/// Straight to the server, past all that other skills wait for.
void RepeatedSkills::TickMinor(State& state) {
    const auto* skill = SkillOf(Kind::Minor);
    const auto& session = casting_.Session();
    // A request that could not be sent is tried again on the next Tick; success, missing mana or a
    // missing skill waits for RepeatSeconds.
    if (skill && session->Self().SelfInfo().MP >= skill->Mana &&
        !session->Magic().RequestSkill(skill->Id, std::int16_t(session->Self().OwnUserId()),
                                       SkillStep::Effect, 0, 0, 0))
        return;
    state.next = Clock::Time() + RepeatSeconds;
}

bool RepeatedSkills::MayCast(const ZoSkillCatalog::Skill& skill) const {
    const auto& session = casting_.Session();
    const NetworkTarget* target = casting_.Selector().CurrentNetworkTarget();
    return casting_.ActionReady() && !casting_.CoolingDown(skill) &&
           session->Self().SelfInfo().MP >= skill.Mana &&
           SkillSupplies::HasRequiredWeapon(session.Get(), skill) && target && target->IsAlive() &&
           target->IsHostile() &&
           ZoSkillRange::Contains(skill, target, casting_.At(), target->Owner().Position());
}

}  // namespace ZoMobile
