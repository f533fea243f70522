#pragma once

#include <array>

#include "base/event.h"
#include "catalogs/combat_skill_rules.h"

namespace ZoMobile {

class SkillCasting;

/// Skills that the user leaves repeating: each class has one that can. The hotbar has slots for them, and
/// stops a skill whose last slot is gone.
class RepeatedSkills {
public:
    using Kind = ZoCombatSkillRules::Repeated;
    explicit RepeatedSkills(SkillCasting& casting) : casting_(casting) {}

    /// The strongest that is unlocked; null for none, and for another class.
    const ZoSkillCatalog::Skill* SkillOf(Kind kind) const;
    bool Runs(Kind kind) const { return states_[std::size_t(kind)].runs; }
    void Toggle(Kind kind);
    void Stop(Kind kind);
    void StopAll();
    /// One was started or stopped.
    Event<> OnChanged;

    /// The user used another skill.
    void NoteUse(std::uint32_t skillId);
    void Tick();

private:
    struct State {
        bool runs = false;
        float next = 0;
    };
    bool Fits(Kind kind) const;
    bool MayCast(const ZoSkillCatalog::Skill& skill) const;
    void TickMinor(State& state);

    SkillCasting& casting_;
    std::array<State, 4> states_;
};

}  // namespace ZoMobile
