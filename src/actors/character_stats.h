#pragma once

#include "actors/targets.h"
#include "base/event.h"

namespace ZoMobile {

/// Life and mana of the own character. Until the server tells them for the first time, damage, healing and
/// spending happen here; from then on only the server changes them.
class CharacterStats final : public Component, public IDamageable {
public:
    void Configure(std::string name, int hp, int mp);
    void SetServerIdentity(std::string name) { name_ = std::move(name); }
    void SetServerVitals(int hp, int maxHp, int mp, int maxMp);
    bool ServerOwned() const { return serverOwned_; }

    bool IsAlive() const override { return hp_ > 0; }
    int CurrentHP() const override { return hp_; }
    int MaxHP() const override { return maxHp_; }
    int CurrentMP() const { return mp_; }
    int MaxMP() const { return maxMp_; }
    const std::string& DisplayName() const override { return name_; }
    SceneObject& DamageOrigin() const override { return Owner(); }

    void ApplyDamage(int amount, SceneObject* source) override;
    /// Whether there is enough; where the server owns it, nothing is taken away here.
    bool TrySpendMP(int amount);
    void Heal(int amount);
    /// Everything full again, without OnRevived.
    void ReviveFull();

    /// What there is now, and the most. Raised with every word of the server, changed or not.
    Event<int, int> OnHPChanged, OnMPChanged;
    /// Who did it, null when that is not known.
    Event<SceneObject*> OnDied;
    /// The server gave a dead character its life back.
    Event<> OnRevived;

private:
    void NotifyHP() const { OnHPChanged(hp_, maxHp_); }
    void NotifyMP() const { OnMPChanged(mp_, maxMp_); }

    std::string name_ = "Unit";
    int maxHp_ = 100, maxMp_ = 0, hp_ = 100, mp_ = 0;
    bool serverOwned_ = false;
};

}  // namespace ZoMobile
