#pragma once

#include "net/byte_buffer.h"
#include "realm/world/beings.h"
#include "tools/tables/skill_source.h"

namespace ZoMobile::Realm {

class GameWorld;

/// A step of a skill as it travels, both ways.
struct SkillAct {
    enum Step : std::uint8_t {
        Cast = 1,
        Flight = 2,
        Effect = 3,
        Failure = 4,
        CancelBuff = 6,
        ExtendBuff = 8
    };
    static constexpr std::uint16_t Nobody = 0xFFFF;

    Step step = Cast;
    std::uint32_t skill = 0;
    std::uint16_t caster = 0, target = Nobody;
    std::array<std::int16_t, 7> values{};  ///< a place first, then what each step has to say

    static SkillAct Read(ZoByteBuffer& in);
    ZoByteBuffer Record() const;
    Vec3 Point() const { return {float(values[0]), float(values[1]), float(values[2])}; }
};

/// Lets heroes use their skills, and tells everybody who sees it.
class SkillRules {
public:
    SkillRules(GameWorld& world, Hero& hero) : world_(world), hero_(hero) {}
    void Take(SkillAct act);
    void CancelBuff(std::uint32_t skill);
    /// Once for each buff, and for an item.
    void ExtendBuff(SkillAct act);
    /// To the hero alone.
    void TellBuffs() const;
    /// Ends what has run out.
    static void ExpireBuffs(Hero& hero, double now);

private:
    using Skill = Tools::SkillSource;
    /// Arrows cost when they fly, all else when it works.
    static bool Costs(const Skill& skill, SkillAct::Step step);
    bool CanPay(const Skill& skill, std::uint32_t id) const;
    bool Reaches(const Skill& skill, const Being* target) const;
    void Pay(const Skill& skill, std::uint32_t id);
    void Work(const Skill& skill, const SkillAct& act);
    void WorkOn(const Skill& skill, const SkillAct& act, Being& target);
    void Refuse(SkillAct act) const;

    GameWorld& world_;
    Hero& hero_;
};

}  // namespace ZoMobile::Realm
