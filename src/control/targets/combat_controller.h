#pragma once

#include <optional>

#include "base/event.h"
#include "catalogs/skill_catalog.h"
#include "engine/scene/component.h"

namespace ZoMobile {

class NetworkTarget;
class PlayerController;
class SkillCasting;
class TarrowOnlineSession;
struct IDamageable;

/// Strikes the selected enemy again and again: walks up to it, and asks the server for a blow as often as the
/// weapon allows. Bows shoot a skill instead. It stands on the own character.
class CombatController final : public Component {
public:
    /// That of the current client, or null.
    static CombatController* Current();

    /// Begins, or ends what goes on.
    void TryBasicAttack();
    void StopOnlineAutoAttack();
    bool IsAutoAttacking() const { return target_ != 0; }
    Event<bool> OnAutoAttackChanged;
    /// A blow was asked for or made up; the heavier one was struck; either could not be.
    Event<> OnAttackPerformed, OnSkillPerformed, OnAttackFailed;

    /// A single blow for the automatic hunt, which walks by itself.
    bool TryGenieBasicAttack(NetworkTarget* target);
    /// Of the weapon in hand, in metres; 0 when there can be no attack.
    float OnlineAttackRange() const { return HeldWeapon().reach; }
    /// What the bow in hand shoots; null for all that strikes.
    const ZoSkillCatalog::Skill* BasicShot() const;
    /// Something solid stands between them, and a blow needs a way round it; arrows fly past it.
    bool IsShielded(const NetworkTarget& target) const;
    /// Seconds until the next blow.
    float AttackCooldownRemaining() const;

    /// A heavier blow that costs mana, only where no server counts.
    void TrySkill();
    static constexpr float SkillCooldown = 4;
    float SkillCooldownRemaining() const;

    void OnCreated() override;
    void OnFrame() override;
    void OnDisabled() override { StopOnlineAutoAttack(); }

private:
    struct Weapon {
        float reach = 0;
        int delay = 100;  ///< in hundredths of a second
        bool bow = false;
        float Interval() const;
    };
    Weapon HeldWeapon() const;
    void Advance(NetworkTarget& target);
    bool HasShots();
    bool Request(NetworkTarget& target);
    void StrikeWithoutServer();
    IDamageable* TargetWithin(float reach) const;
    void MakeUpBlow(IDamageable& target, bool skill, int weakest, int strongest);
    bool IsAlive() const;
    /// The selected enemy, if the server knows it.
    NetworkTarget* Enemy() const;
    float DistanceTo(const NetworkTarget& target) const;

    std::uint16_t target_ = 0;  ///< 0 while it does not attack
    bool toldOfMana_ = false;
    float lastAttack_ = -999, lastSkill_ = -999, nextAttempt_ = 0;
};

}  // namespace ZoMobile
