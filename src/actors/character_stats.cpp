/*
 * Keeps life and mana within their limits, and stores new values before raising events, so that
 * listeners find the current state.
 */
#include "actors/character_stats.h"

#include <algorithm>

namespace ZoMobile {

void CharacterStats::Configure(std::string name, int hp, int mp) {
    name_ = std::move(name);
    maxHp_ = hp_ = hp;
    maxMp_ = mp_ = mp;
}

void CharacterStats::SetServerVitals(int hp, int maxHp, int mp, int maxMp) {
    // Counts only a death the server itself reported: its first report never raises OnRevived, and
    // a first report of 0 raises OnDied.
    const bool wasDead = serverOwned_ && hp_ < 1;
    serverOwned_ = true;
    // The maxima come first because the clamps below need them; clamp also requires that the upper
    // bound not lie below 0.
    maxHp_ = std::max(maxHp, 1);
    maxMp_ = std::max(maxMp, 0);
    hp_ = std::clamp(hp, 0, maxHp_);
    mp_ = std::clamp(mp, 0, maxMp_);
    NotifyHP();
    NotifyMP();
    if (wasDead && hp_ > 0) OnRevived();
    if (!wasDead && hp_ == 0) OnDied(nullptr);
}

void CharacterStats::ApplyDamage(int amount, SceneObject* source) {
    if (serverOwned_ || amount < 1 || !IsAlive()) return;
    hp_ = std::max(0, hp_ - amount);
    NotifyHP();
    if (hp_ == 0) OnDied(source);
}

bool CharacterStats::TrySpendMP(int amount) {
    if (mp_ < amount) return false;
    if (!serverOwned_) {
        mp_ -= amount;
        NotifyMP();
    }
    return true;
}

void CharacterStats::Heal(int amount) {
    if (serverOwned_ || !IsAlive()) return;
    hp_ = std::min(maxHp_, hp_ + amount);
    NotifyHP();
}

void CharacterStats::ReviveFull() {
    hp_ = maxHp_;
    mp_ = maxMp_;
    NotifyHP();
    NotifyMP();
}

}  // namespace ZoMobile
