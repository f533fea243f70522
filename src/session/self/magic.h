#pragma once

#include <vector>

#include "base/event.h"
#include "session/self/magic_process.h"
#include "session/session_link.h"

namespace ZoMobile {

/// Attacks, skills and the buffs on the own character.
class MagicFamily {
public:
    explicit MagicFamily(SessionLink& link) : link_(link) {}

    const std::vector<MagicBuffSnapshot>& ActiveMagicSnapshots() const { return activeMagicSnapshots_; }
    /// For who learns a buff's type elsewhere.
    void SetMagicSnapshotBuffType(std::uint32_t skillId, int buffType);
    void ForgetSnapshots() { activeMagicSnapshots_.clear(); }

    /// A step of a skill: cast, flight or effect.
    bool RequestSkill(std::uint32_t skillId, std::int16_t targetId, std::uint8_t step, std::int16_t x,
                      std::int16_t y, std::int16_t z, std::int16_t projectileIndex = 0);
    bool RequestCancelSkill(std::uint32_t skillId, std::int16_t targetId, std::int16_t x, std::int16_t y,
                            std::int16_t z, std::int16_t failCode, std::int16_t projectileIndex = 0);
    bool RequestCancelBuff(std::uint32_t skillId);
    bool RequestExtendBuff(std::uint32_t skillId);
    bool RequestBasicAttack(std::uint16_t targetId, std::int16_t delay, std::int16_t distance);
    void RequestTargetHP(std::uint16_t targetId, bool updateImmediately);

    void HandleMagicProcess(ByteSpan payload);
    void HandleTargetHp(ByteSpan payload);

    Event<const MagicProcessInfo&> OnMagicProcess;
    /// Skill, target and step of what was just sent.
    Event<std::uint32_t, std::int16_t, std::uint8_t> OnSkillRequested;
    Event<std::uint8_t> OnBuffTypeExpired;
    Event<> OnMovementSpeedBuffExpired;
    /// Skill and the seconds that it now lasts longer.
    Event<std::uint32_t, int> OnBuffExtended;
    Event<std::uint32_t> OnTransformList;
    /// Target, hit points, their maximum, and whether to show them at once.
    Event<std::uint16_t, int, int, bool> OnTargetHP;
    /// Target, damage, attacker and kind.
    Event<std::uint16_t, std::int16_t, std::uint16_t, std::uint8_t> OnTargetDamage;
    Event<std::uint16_t, std::uint8_t> OnTargetPrototype;

private:
    bool MayUseSkills() const;
    /// What is asked of a buff on the own character.
    bool SendBuffRequest(std::uint8_t step, std::uint32_t skillId);
    void HandleBuffExpired(std::uint8_t buffType);
    void HandleBuffExtended(std::uint32_t skillId);
    void TrackMagicSnapshot(const MagicProcessInfo& magic);
    void ExpireMagicSnapshots(int buffType);
    MagicBuffSnapshot* FindSnapshot(std::uint32_t skillId);

    SessionLink& link_;
    std::vector<MagicBuffSnapshot> activeMagicSnapshots_;  // one for each skill
    std::uint16_t lastHpRequestTarget_ = 0;
    float lastHpRequestAt_ = 0;
};

}  // namespace ZoMobile
